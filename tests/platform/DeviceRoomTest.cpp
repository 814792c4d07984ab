/*
 * Checks which downloads DeviceRoom gives up when the disk gets full, and which it keeps. Each
 * test works on a small pretended disk in a temporary home, adds files by Download or Arrive, and
 * compares the names that are left. Downloads may only push out other downloads and leave a
 * reserve free, while the player's own data may push out even what is open. The room is shared by
 * all tests, so the fixture sets it up anew each time. What counts as old comes from file times,
 * from opened chapters and from versions that replace each other.
 */
#include "platform/DeviceRoom.h"
#include "platform/Files.h"
#include "platform/Preferences.h"
#include "tests/support/SmallDevice.h"

#include <QDateTime>
#include <QDir>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <gmock/gmock.h>

#include <future>
#include <thread>

using namespace Code;
using namespace testing;

namespace {

constexpr qint64 Kilobyte = 1 << 10;

// A disk of 1000 KB, of which downloads leave 100 KB free. Three of them are there.
struct DeviceRoomTest : Test
{
    DeviceRoomTest()
    {
        DeviceRoom::Shared().SetDownloads("downloads", {"lists"});
        QDir().mkpath(folder + "stories");
        Put("stories/old.1", 300, 3);
        // With this the downloads take 800 KB, so 100 more fit before the reserve is touched. The
        // sums in the tests start from here.
        Put("middle.webp", 300, 2);
        Put("new.webp", 200, 1);
        // The oldest of all, but named in SetDownloads as something to keep, so it never makes
        // room.
        Put("lists", 0, 9);
        DeviceRoom::Shared().OpenMenu();
    }
    void Put(const QString& name, int size, int daysAgo) const
    {
        WriteFile(folder + name, QByteArray(size * Kilobyte, 'x'));
        QFile file(folder + name);
        file.open(QFile::ReadWrite);
        // The age is set through the file's modification time, since the files have never been
        // opened through the room.
        file.setFileTime(QDateTime::currentDateTime().addDays(-daysAgo), QFile::FileModificationTime);
    }
    bool Download(const QString& name, int size) const
    {
        try {
            DeviceRoom::Shared().WriteDownload(folder + name, QByteArray(size * Kilobyte, 'y'));
            return true;
        } catch (const WriteError&) {
            return false;
        }
    }
    void Arrive(const QString& name, int size) const
    {
        WriteFile(folder + "arrived", QByteArray(size * Kilobyte, 'y'));
        // The file has been written beside its place already and is then handed over. If that is
        // refused, it may still lie there, and the test has to remove it.
        DeviceRoom::Shared().KeepDownload(folder + "arrived", folder + "stories/" + name);
    }
    // The names of all files below the folder, sorted and without "lists", so that one string
    // shows what went and what stayed.
    QString Left() const
    {
        QStringList names;
        for (QDirIterator files(folder, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
            names += files.nextFileInfo().fileName();
        names.removeAll("lists");
        names.sort();
        return names.join(' ');
    }

    QTemporaryDir home;
    // Members are made in this order, so the variable is set before the next line asks for the
    // data folder. Moved below it, the tests would work in the user's real one.
    const bool isHere = qputenv("XDG_DATA_HOME", home.path().toUtf8());
    const QString data = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + '/';
    const QString folder = data + "downloads/";
    SmallDevice device{home.path(), 1000 * Kilobyte};
};

TEST_F(DeviceRoomTest, ADownloadTakesThePlaceOfWhatWasOpenedLongestAgo)
{
    struct
    {
        int size;
        QString left;
        int takenByOthers = 0;
    } const cases[] = {
        {100, "middle.webp new.webp next.webp old.1"},
        {150, "middle.webp new.webp next.webp"},
        {500, "new.webp next.webp"},
        {950, "middle.webp new.webp old.1"},
        {300, "middle.webp new.webp next.webp", 190},
        {400, "new.webp next.webp", 190},
    };
    for (const auto& [size, left, taken] : cases) {
        SCOPED_TRACE(size);
        QDir(folder).removeRecursively();
        QDir().mkpath(folder + "stories");
        Put("stories/old.1", 300, 3);
        Put("middle.webp", 300, 2);
        Put("new.webp", 200, 1);
        DeviceRoom::Shared().OpenMenu();
        device.LetOthersTake(taken * Kilobyte);
        Download("next.webp", size);
        EXPECT_EQ(Left(), left);
    }
}

// Else many small ones would push out as many large ones.
TEST_F(DeviceRoomTest, WhereOthersHaveTakenTheFreePartOneGoesForOne)
{
    Put("card.webp", 40, 9);
    // Now the disk is full to the last of its 1000 KB. Giving up the card's 40 KB is enough for
    // all three downloads of 10, so no younger file goes.
    device.LetOthersTake(160 * Kilobyte);
    for (const char* name : {"1", "2", "3"})
        EXPECT_TRUE(Download(name, 10));
    EXPECT_EQ(Left(), "1 2 3 middle.webp new.webp old.1");
}

TEST_F(DeviceRoomTest, ANewVersionTakesThePlaceOfNothingThatWasOpenedLater)
{
    // 390 in place of 300 make 890 in all, just within the 900.
    EXPECT_TRUE(Download("middle.webp", 390));
    EXPECT_EQ(Left(), "middle.webp new.webp old.1");
    EXPECT_TRUE(Download("middle.webp", 290));
    Put("stories/card.1", 10, 9);
    DeviceRoom::Shared().OpenMenu();
    DeviceRoom::Shared().Expect(folder + "stories/card.2", folder + "stories/card.1");
    // The files take 800 KB again, and 150 more would be too many. The card counts as nine days
    // old, and everything larger was opened later, so the new version is refused; 80 still fit.
    EXPECT_THROW(Arrive("card.2", 150), WriteError);
    QFile::remove(folder + "arrived");
    Arrive("card.2", 80);
    EXPECT_EQ(Left(), "card.1 card.2 middle.webp new.webp old.1");
    DeviceRoom::Shared().OpenMenu();
    // 880 and 200 are 180 too many. The new card with its 80 isn't enough, so old.1 goes as well.
    EXPECT_TRUE(Download("next.webp", 200));
    EXPECT_EQ(Left(), "card.1 middle.webp new.webp next.webp") << "it counts as old as the version before";
}

// Until all that belongs to the new one has come.
TEST_F(DeviceRoomTest, AVersionThatIsStillReadStays)
{
    auto& room = DeviceRoom::Shared();
    room.Expect(folder + "middle.2", folder + "middle.webp");
    // Without old.1 there would still be 1000 KB, and new.webp was opened later than the version
    // to be replaced, so it doesn't go. For 300 the room left by old.1 is enough.
    EXPECT_FALSE(Download("middle.2", 500));
    EXPECT_TRUE(Download("middle.2", 300));
    EXPECT_EQ(Left(), "middle.2 middle.webp new.webp");
    room.OpenChapter({folder + "middle.2"});
    // The two versions take 600 KB, so 400 more would be too many even without new.webp. 200 fit
    // once that is gone.
    EXPECT_FALSE(Download("next.webp", 400)) << "both are open";
    EXPECT_TRUE(Download("next.webp", 200));
}

// Else it would be fetched at each opening.
TEST_F(DeviceRoomTest, WhereNothingElseIsLeftAnOpenVersionMakesWayForTheNewerOne)
{
    auto& room = DeviceRoom::Shared();
    room.Expect(folder + "middle.2", folder + "middle.webp");
    room.OpenChapter({folder + "middle.2"});
    EXPECT_FALSE(Download("middle.2", 950));
    EXPECT_EQ(Left(), "middle.webp new.webp old.1");
    // 700 KB don't even fit beside the old version alone, so it goes too. At 950 the new one could
    // not fit in any case, and nothing was touched.
    EXPECT_TRUE(Download("middle.2", 700));
    EXPECT_EQ(Left(), "middle.2");
}

TEST_F(DeviceRoomTest, WhatStillComesOfAChapterThatWasLeftPushesOutNoneOfItsPages)
{
    auto& room = DeviceRoom::Shared();
    room.OpenChapter({folder + "middle.webp", folder + "1", folder + "2", folder + "3"});
    EXPECT_TRUE(Download("1", 100));
    room.OpenMenu();
    // The chapter counts as opened just now, so old.1 and new.webp go, and 800 KB are left, all of
    // them pages of this chapter.
    EXPECT_TRUE(Download("2", 400));
    EXPECT_EQ(Left(), "1 2 middle.webp");
    // 100 KB too many, and only pages of the same chapter could make room. A page doesn't push out
    // its fellows; a card from elsewhere does, and takes the place of page 2.
    EXPECT_FALSE(Download("3", 200));
    EXPECT_TRUE(Download("card.webp", 200)) << "but others do";
    EXPECT_EQ(Left(), "1 card.webp middle.webp") << "what the reader would come to last goes first";
}

TEST_F(DeviceRoomTest, WhatTheReaderOfAChapterComesToNextGoesLastAlsoAfterAStart)
{
    auto& room = DeviceRoom::Shared();
    room.OpenChapter({folder + "new.webp", folder + "middle.webp", folder + "stories/old.1"});
    // The first in the list is kept longest. After the new start below, 100 KB are missing and
    // middle.webp goes, being last here, though by its date old.1 would be first to go.
    room.KeepLongest({folder + "stories/old.1", folder + "new.webp", folder + "middle.webp"});
    room.SetDownloads("downloads", {"lists"});
    room.OpenMenu();
    EXPECT_TRUE(Download("card.webp", 200));
    EXPECT_EQ(Left(), "card.webp new.webp old.1");
}

TEST_F(DeviceRoomTest, ANewVersionOfWhatIsOpenCountsAsOpenedNow)
{
    DeviceRoom::Shared().OpenChapter({folder + "stories/old.2"});
    Arrive("old.2", 50);
    DeviceRoom::Shared().OpenMenu();
    // 450 KB too many: old.1 and middle.webp go. The 50 KB of old.2 stay, because it arrived while
    // its chapter was open.
    EXPECT_TRUE(Download("next.webp", 500));
    EXPECT_EQ(Left(), "new.webp next.webp old.2");
}

TEST_F(DeviceRoomTest, WhatHasJustArrivedBesideItsPlaceStays)
{
    Put("1.part", 50, 0);
    Put("2.part", 50, 4);
    DeviceRoom::Shared().OpenMenu();
    // It fits only if everything but one part goes: 850 and 50 are exactly the 900 allowed. The
    // part from today stays, the one from four days ago doesn't.
    EXPECT_TRUE(Download("next.webp", 850));
    EXPECT_EQ(Left(), "1.part next.webp");
}

TEST_F(DeviceRoomTest, WhatIsGoneAlreadyMakesNoRoom)
{
    EXPECT_TRUE(Download("1", 150));
    EXPECT_EQ(Left(), "1 middle.webp new.webp");
    QFile::remove(folder + "middle.webp");
    // 250 KB are missing once middle.webp is deleted from outside. Had its 300 been counted as
    // room made, new.webp would have stayed and the disk got too full.
    EXPECT_TRUE(Download("2", 600));
    EXPECT_EQ(Left(), "1 2");
}

TEST_F(DeviceRoomTest, WhatIsOpenNeverGoesForADownload)
{
    auto& room = DeviceRoom::Shared();
    room.Open(folder + "stories/old.1"); // the menu's first screen
    room.OpenChapter({folder + "middle.webp"});
    // The two open files take 600 KB, which leaves 300 at most.
    EXPECT_FALSE(Download("next.webp", 400));
    EXPECT_TRUE(Download("next.webp", 200));
    EXPECT_EQ(Left(), "middle.webp next.webp old.1");
    // While this lives the file is in use, although its chapter is closed in the next line. So
    // next.webp has to go, the youngest of all.
    const auto read = OpenFile(folder + "middle.webp");
    room.OpenChapter({});
    EXPECT_TRUE(Download("later.webp", 200));
    EXPECT_EQ(Left(), "later.webp middle.webp old.1") << "to delete what somebody reads frees nothing";
}

TEST_F(DeviceRoomTest, WhatThePlayerDoesIsKeptWhateverGoesForIt)
{
    auto& room = DeviceRoom::Shared();
    size_t known = 0;
    // Moves the mark past whatever earlier tests have given up, so that the list below starts with
    // this one.
    room.GivenUpSince(known);
    room.OpenChapter({folder + "stories/old.1"});
    Preferences preferences(data + "preferences.json");
    // The disk is filled before each save, and each save costs just one more file, the oldest
    // first. The open chapter goes last, but it does go.
    for (const auto* left : {"new.webp old.1", "old.1", ""}) {
        device.Fill();
        preferences.SetString("place", QString(left) + QString(100 * Kilobyte, 'x'));
        preferences.Save();
        // Saving goes on in the background, so the result can only be looked at after this.
        Preferences::FinishWriting();
        EXPECT_FALSE(preferences.HasFailed());
        EXPECT_EQ(Left(), left);
    }
    EXPECT_THAT(
        room.GivenUpSince(known), ElementsAre(folder + "middle.webp", folder + "new.webp", folder + "stories/old.1"));
    EXPECT_TRUE(QFile::exists(folder + "lists"));
    device.Fill();
    EXPECT_THROW(room.Write(data + "saves", "x"), WriteError) << "nothing is left to give up";
}

TEST_F(DeviceRoomTest, RoomThatOneThreadMakesIsThereForAnotherThatFoundNone)
{
    auto& room = DeviceRoom::Shared();
    device.Fill();
    std::future<void> other;
    // Steps in at the moment the first write asks for room and starts a second writer, once only.
    // Both find the disk full, but the 300 KB of old.1 are enough for the two, so the second must
    // try again before it gives up another file.
    room.Ask = [&, ask = room.Ask](const QString& path) {
        if (!other.valid()) {
            other = std::async(std::launch::async, [&] { room.Write(data + "settings", "x"); });
            std::this_thread::sleep_for(std::chrono::milliseconds(200)); // it can't write either, and waits to ask
        }
        return ask(path);
    };
    room.Write(data + "saves", "x");
    EXPECT_NO_THROW(other.get());
    EXPECT_EQ(Left(), "middle.webp new.webp");
}

TEST_F(DeviceRoomTest, NothingGoesWhereMoreRoomWouldntHelp)
{
    // While this exists writing fails whatever is deleted, so giving up downloads would gain
    // nothing.
    const FullDisk closed;
    EXPECT_THROW(DeviceRoom::Shared().Write(data + "saves", "x"), WriteError);
    EXPECT_EQ(Left(), "middle.webp new.webp old.1");
}

} // namespace
