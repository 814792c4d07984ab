/*
 * Reads and writes through SharedFolder in a temporary tree where links, a pipe and a second
 * thread get in the way. The tree has two halves: "real", reached by the link "root", and
 * "elsewhere", which must end each test that looks at it with its one file unchanged in name.
 * Refusal shows in two ways: Read gives null, Write throws.
 */
#include "builder/common/SharedFolder.h"
#include "platform/Files.h"
#include "platform/Task.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <fcntl.h>
#include <sys/stat.h>

#include <atomic>
#include <thread>

using namespace Code;

namespace {

// The folder itself is a link; beside it lies what is nobody's business.
struct SharedFolderTest : testing::Test
{
    SharedFolderTest()
    {
        QDir(place.path()).mkpath("real/a");
        QDir(place.path()).mkpath("elsewhere");
        QFile::link(place.filePath("real"), place.filePath("root"));
        WriteFile(place.filePath("elsewhere/secret"), "secret");
    }
    void Link(const QString& target, const QString& name) const
    {
        QFile::link(place.filePath(target), place.filePath("root/" + name));
    }
    QStringList Elsewhere() const
    {
        return QDir(place.filePath("elsewhere")).entryList(QDir::AllEntries | QDir::NoDotAndDotDot);
    }

    QTemporaryDir place;
    // Declared after place, whose path it needs. Both exist before the constructor's body runs, so
    // the folder is named here before the link "root" is there.
    SharedFolder folder{place.filePath("root")};
};

TEST_F(SharedFolderTest, NoLinkLeadsOutOfIt)
{
    Link("elsewhere", "out");
    Link("elsewhere/secret", "secret");
    Link("elsewhere/planted", "planted");
    Link("root/a", "inner");
    // The first two go through plain folders, "inner" is a link that stays inside and is followed,
    // and the last two are links in the place of the file itself. Writing replaces such a link
    // instead of going through it, so the text is read back while "elsewhere/secret" keeps its
    // content and "planted" never appears there.
    for (const char* path : {"new/b/c", "a/c", "inner/d", "secret", "planted"}) {
        EXPECT_TRUE(folder.Read(path).isNull()) << path;
        folder.Write(path, "text");
        EXPECT_EQ(folder.Read(path), "text") << path;
    }
    // Written above as "inner/d".
    EXPECT_EQ(folder.Read("a/d"), "text");
    for (const char* path : {"out/secret", "out/new/b", "../elsewhere/secret", "a/../../elsewhere/new"}) {
        EXPECT_TRUE(folder.Read(path).isNull()) << path;
        EXPECT_THROW(folder.Write(path, "text"), std::runtime_error) << path;
    }
    EXPECT_EQ(Elsewhere(), QStringList("secret"));
    EXPECT_EQ(ReadFile(place.filePath("elsewhere/secret")), "secret");
}

TEST_F(SharedFolderTest, NoPartOfItIsALinkThatLeadsOut)
{
    Link("elsewhere", "Prod");
    // Here the link is in the part's own path, "Prod", and not in the path given to Write, so both
    // have to be checked.
    const SharedFolder part(place.filePath("root"), "Prod/Android");
    EXPECT_THROW(part.Make(), std::runtime_error);
    EXPECT_THROW(part.Write("list", "text"), std::runtime_error);
    EXPECT_TRUE(SharedFolder(place.filePath("root"), "Prod").Read("secret").isNull());
    EXPECT_EQ(Elsewhere(), QStringList("secret"));
}

TEST_F(SharedFolderTest, APipeIsNoFile)
{
    // Opening a pipe for reading normally waits for a writer, and there is none: a Read that took
    // it for a file would hang the test.
    ASSERT_EQ(mkfifo(QFile::encodeName(place.filePath("root/pipe")), 0600), 0);
    EXPECT_TRUE(folder.Read("pipe").isNull());
    folder.Write("pipe", "text");
    EXPECT_EQ(folder.Read("pipe"), "text");
}

TEST_F(SharedFolderTest, AFileIsBrokenOffHalfwayAndLeavesNothing)
{
    std::stop_source breaking;
    std::thread other([&] {
        // A folder that isn't there counts as empty too, so this waits for the first trace of the
        // file. The 256 MiB give the stop time to arrive before the writing is over.
        while (QDir(place.filePath("real/large")).isEmpty())
            std::this_thread::yield();
        breaking.request_stop();
    });
    EXPECT_THROW(folder.Write("large/file", QByteArray(256 << 20, 'x'), breaking.get_token()), Cancelled);
    other.join();
    EXPECT_TRUE(QDir(place.filePath("real/large")).isEmpty());
    folder.Write("small", "text");
    // The token is already stopped, so even a file of four bytes isn't read.
    EXPECT_THROW(folder.Read("small", breaking.get_token()), Cancelled);
}

TEST_F(SharedFolderTest, ALinkThatAppearsMeanwhileDoesNeither)
{
    WriteFile(place.filePath("root/a/secret"), "known");
    Link("elsewhere", "link");
    std::atomic isOver = false;
    std::thread other(
        [&, a = QFile::encodeName(place.filePath("root/a")), link = QFile::encodeName(place.filePath("root/link"))] {
            // The exchange is atomic: "a" is at each moment either the real folder or the link to
            // "elsewhere", and never missing. A check of the path followed by a separate opening
            // of it could therefore meet one first and the other after.
            while (!isOver)
                ASSERT_EQ(renameat2(AT_FDCWD, a, AT_FDCWD, link, RENAME_EXCHANGE), 0);
        });
    for (int i = 0; i < 300; ++i) {
        EXPECT_NE(folder.Read("a/secret"), "secret");
        try {
            folder.Write("a/b", "text");
        } catch (const std::runtime_error&) { // it was a link
        }
    }
    // Has to come before join, as the thread runs until it sees this.
    isOver = true;
    other.join();
    EXPECT_EQ(Elsewhere(), QStringList("secret"));
}

} // namespace
