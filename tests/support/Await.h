#pragma once

#include "platform/HttpRequest.h"
#include "platform/Preferences.h"
#include "platform/WaitUntilIdle.h"

#include <QCoreApplication>
#include <QThread>
#include <QTimer>

#include <cstdlib>
#include <unistd.h>

namespace Code {

// The longest that the machine may keep an answer from whoever waits for it: the busier it is, the longer.
inline std::chrono::milliseconds PatienceForAnswers()
{
    double busy = 0;
    getloadavg(&busy, 1);
    return std::chrono::milliseconds(int(2000 * std::max(1., busy / double(sysconf(_SC_NPROCESSORS_ONLN)))));
}

// Waits for events, never for time, until workers and sockets have brought all that they can: every request on the wire
// is answered or withheld on purpose. Only then may the clock move on. A server that withholds answers must be given.
template <class... Server>
void Settle(const Server&... servers)
{
    struct Missing
    {
        int answers;
        qint64 bytes;
    };
    const auto missing = [&] {
        const auto traffic = HttpTraffic::Now();
        const qint64 bytes = (servers.Written() + ... + 0) - traffic.Received;
        return Missing{traffic.Waiting + traffic.GivenUp - (servers.Withheld() + ... + 0), traffic.Waiting ? bytes : 0};
    };
    // Of answers that broke off, or were called off in the very moment of their coming, a part never comes.
    auto& loop = FrameLoop::Current();
    const auto isOnItsWay = [&] {
        const auto [answers, bytes] = missing();
        if (answers < loop.property("lostAnswers").toInt())
            loop.setProperty("lostAnswers", answers); // one has come after all, and the next is waited for
        return answers > loop.property("lostAnswers").toInt() || bytes > loop.property("lostBytes").toLongLong();
    };

    WaitUntilIdle();
    Preferences::FinishWriting();
    QCoreApplication::processEvents();
    QTimer wakeUp;
    wakeUp.start(500);
    for (QDeadlineTimer deadline(PatienceForAnswers()); isOnItsWay() && !deadline.hasExpired();)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    if (isOnItsWay()) {
        loop.setProperty("lostAnswers", missing().answers);
        loop.setProperty("lostBytes", missing().bytes);
    }
}

// Runs a task to its end on the stepped clock, with real sockets: hours pass in no time, and nothing is ever late.
//
//     EXPECT_EQ(Await(account.Load(), server).coins, 5);
template <class T, class... Server>
T Await(const Task<T>& task, const Server&... servers)
{
    const QDeadlineTimer deadline(4min); // CTest gives a whole test five, and doesn't tell where it waits
    for (auto& loop = FrameLoop::Current(); !task.IsDone(); loop.Step()) {
        if (deadline.hasExpired())
            throw std::runtime_error("the task doesn't end");
        Settle(servers...);
    }
    if constexpr (std::is_void_v<T>)
        task.Result();
    else
        return task.Result();
}

} // namespace Code
