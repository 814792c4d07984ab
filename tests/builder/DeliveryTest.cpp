/*
 * Delivers bundles into a temporary folder, stops the work at chosen points and checks what
 * players would then find there. Deliver opens a Delivery on the folder, takes back a halfway one,
 * adds the bundles that are absent and hands the writing of the list to Finish. Kill runs such
 * work in a forked process and ends it before a numbered file change, so a loop over rising
 * numbers visits one point of interruption after another. The folder on disk is the state that
 * parent and child share.
 */
#include "builder/manifests/Delivery.h"
#include "platform/Files.h"

#include <QDirIterator>
#include <QTemporaryDir>
#include <QThread>

#include <gmock/gmock.h>

#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Code;
using namespace testing;

namespace {

// Of a story whose list names one bundle, "TL/a".
struct Players
{
    Players()
    {
        folder.Write("TL/list", "TL/a");
        folder.Write("TL/a", "first");
    }
    QStringList All() const
    {
        QStringList all;
        for (QDirIterator files(place.path(), QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
            all += files.next().mid(place.path().size() + 1);
        all.sort();
        return all;
    }
    bool Deliver(const QStringList& names, const std::function<void()>& meanwhile = [] {}) const
    {
        Delivery delivery(folder, folder, "TL/list");
        if (delivery.IsHalfway())
            delivery.TakeBack();
        delivery.ReadLists();
        for (const auto& name : names)
            if (!folder.Has(name))
                delivery.Add(name, "mine");
        // Runs after the lists are read and the bundles added, so what it writes is a change that
        // this delivery hasn't seen.
        meanwhile();
        return delivery.Finish(
            {names.begin(), names.end()}, {"TL/a"}, [&] { delivery.Write("TL/list", names.join(' ').toUtf8()); });
    }
    void ExpectAllIsThere() const
    {
        for (const auto& name : QString(folder.Read("TL/list")).split(' '))
            EXPECT_TRUE(folder.Has(name)) << name.toStdString();
    }

    QTemporaryDir place;
    SharedFolder folder{place.path()};
};

// Ends the work just before it changes a file for the given time. False when it is done by then.
bool Kill(int change, const std::function<void()>& work)
{
    const int worker = fork();
    if (worker == 0) {
        ptrace(PTRACE_TRACEME);
        raise(SIGSTOP);
        work();
        // _exit runs no destructors, so the child doesn't remove the temporary folder that the
        // parent still uses.
        _exit(0);
    }
    const std::set<long> changes{SYS_rename, SYS_unlink, SYS_unlinkat, SYS_fdatasync};
    int status = 0;
    waitpid(worker, &status, 0);
    // Marks stops at system calls, so that the info below can tell them from stops for signals.
    ptrace(PTRACE_SETOPTIONS, worker, 0, PTRACE_O_TRACESYSGOOD);
    while (ptrace(PTRACE_SYSCALL, worker, 0, 0), waitpid(worker, &status, 0), WIFSTOPPED(status)) {
        __ptrace_syscall_info call = {};
        ptrace(PTRACE_GET_SYSCALL_INFO, worker, sizeof(call), &call);
        // A call stops twice, at entry and at exit; looking at entries counts a change once. With
        // change 2, two of the listed calls pass and the third is killed before it takes effect.
        if (call.op == PTRACE_SYSCALL_INFO_ENTRY && changes.contains(long(call.entry.nr)) && change-- == 0)
            kill(worker, SIGKILL);
    }
    return WIFSIGNALED(status);
}

TEST(DeliveryTest, WhoeverIsKilledLeavesNothingButWhatPlayersHave)
{
    int change = 0;
    for (bool wasKilled = true; wasKilled; ++change) {
        SCOPED_TRACE(change);
        const Players players;
        bool isOut = false;
        wasKilled = Kill(change, [&] { players.Deliver({"TL/a", "TL/b", "TL/c"}); });
        // Two more deliveries are cut short at points of their own: after change 12, at 2 and 5.
        for (const int again : {change % 5, change % 7}) { // also whoever clears up
            players.ExpectAllIsThere();
            isOut = isOut || players.folder.Read("TL/list").contains("TL/b");
            Kill(again, [&] { players.Deliver({"TL/a", "TL/d"}); });
        }
        EXPECT_TRUE(players.Deliver({"TL/a", "TL/d"}));
        players.ExpectAllIsThere();
        const QStringList rest{"TL/d", "TL/list"};
        // Once a list with TL/b has been out, players may still go by it, so TL/b and TL/c stay
        // although the last list names neither.
        EXPECT_EQ(players.All(), (isOut ? QStringList{"TL/a", "TL/b", "TL/c"} : QStringList{"TL/a"}) + rest);
    }
    // The last round ran to its end, so this asks for at least ten points of interruption.
    EXPECT_GT(change, 10);
}

// It takes what it finds at an address for its own, and its list may have gone by the time when somebody clears up.
TEST(DeliveryTest, WhatAnOlderVersionOfTheToolHasPublishedSinceStays)
{
    const Players players;
    const auto& folder = players.folder;
    bool wasMoved = false;
    for (int change = 0; Kill(change, [&] { players.Deliver({"TL/a", "TL/b"}); }); ++change) {
        const bool isThere = folder.Has("TL/b");
        wasMoved |= isThere;
        QThread::msleep(10); // the clock of files is slow
        // TL/b is listed for a moment and then dropped, as if another tool had published it; the
        // next delivery has to leave it alone.
        if (isThere)
            folder.Write("TL/list", "TL/a TL/b");
        folder.Write("TL/list", "TL/a");
        EXPECT_TRUE(players.Deliver({"TL/a"}));
        EXPECT_EQ(folder.Has("TL/b"), isThere) << change;
        folder.Remove("TL/b");
    }
    EXPECT_TRUE(wasMoved);
}

TEST(DeliveryTest, WhoeverHasPublishedMeanwhileKeepsTheirs)
{
    const Players players;
    const auto& folder = players.folder;
    EXPECT_FALSE(players.Deliver({"TL/a", "TL/b"}, [&] { folder.Write("TL/b", "theirs"); }));
    EXPECT_FALSE(players.Deliver({"TL/a", "TL/c"}, [&] { folder.Write("TL/list", "TL/a TL/b"); }));
    EXPECT_EQ(folder.Read("TL/b"), "theirs");
    EXPECT_EQ(players.All(), QStringList({"TL/a", "TL/b", "TL/list"}));
}

TEST(DeliveryTest, WhatCantBePublishedGoes)
{
    const Players players;
    const auto& folder = players.folder;
    Delivery delivery(folder, folder, "TL/list");
    delivery.ReadLists();
    delivery.Add("TL/b", "mine");
    const auto fail = [] { throw std::runtime_error("the disk is full"); };
    EXPECT_THROW(delivery.Finish({"TL/b"}, {}, fail), std::runtime_error);
    EXPECT_FALSE(folder.Has("TL/b"));
    EXPECT_TRUE(delivery.Finish({"TL/b"}, {}, [] {})) << "it is still ready";
    EXPECT_TRUE(folder.Has("TL/b"));
}

} // namespace
