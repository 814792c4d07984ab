/*
 * Saves preferences into temporary folders with one object and reads them back with another on the
 * same path, also after the file was damaged or while the disk is full. Beside the file there may
 * be a ".copy", from which lost values return, and an ".unreadable", where a damaged file goes.
 * Tests that damage a saved file or fill the disk call FinishWriting first, so that no earlier
 * write is still under way.
 */
#include "platform/Preferences.h"
#include "platform/Files.h"
#include "tests/support/FullDisk.h"

#include <gmock/gmock.h>

#include <QTemporaryDir>

using namespace Code;

TEST(PreferencesTest, AreReadAgainByTheirOwnerOnly)
{
    QTemporaryDir folder;
    // The folder "deep" doesn't exist yet; saving has to make it.
    const auto path = folder.filePath("deep/preferences.json");
    {
        Preferences preferences(path);
        preferences.SetString("name", u"Вера \"V\"\n"_qs);
        preferences.SetInt("count", -3);
        preferences.SetString("empty", "");
        preferences.SetInt("gone", 1);
        preferences.DeleteKey("gone");
        preferences.Save();
    }
    // Of these four bits none may be set, so neither the group nor others can read or write the
    // file.
    EXPECT_EQ(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther | QFile::WriteGroup | QFile::WriteOther),
        QFile::Permissions());
    const Preferences preferences(path);
    EXPECT_EQ(preferences.GetString("name"), u"Вера \"V\"\n"_qs);
    EXPECT_EQ(preferences.GetInt("count"), -3);
    // An empty text is a value like others: the key is there, and the fallback isn't used.
    EXPECT_TRUE(preferences.HasKey("empty"));
    EXPECT_EQ(preferences.GetString("empty", "fallback"), "");
    EXPECT_EQ(preferences.GetInt("gone", 7), 7);
}

TEST(PreferencesTest, ALargeTextIsMadeOnceByWhoeverNeedsItFirst)
{
    QTemporaryDir folder;
    const auto path = folder.filePath("preferences.json");
    Preferences preferences(path);
    std::atomic<int> timesMade = 0;
    // A deferred future runs its function when somebody first asks for the value, and keeps the
    // result for later ones. So the counter tells how many texts were really made.
    const auto text = [&](const QString& value) {
        return std::async(std::launch::deferred, [&timesMade, value] { return ++timesMade, value; }).share();
    };
    preferences.SetString("saves", text("first"), Preferences::Kind::Players);
    preferences.SetString("replaced", text("never needed"), Preferences::Kind::Players);
    // A newer value or a deletion drops the waiting text before anybody has needed it.
    preferences.SetString("replaced", "usual");
    preferences.SetString("deleted", text("never needed"), Preferences::Kind::Players);
    preferences.DeleteKey("deleted");
    EXPECT_EQ(timesMade, 0);
    preferences.Save();
    EXPECT_EQ(Preferences(path).GetString("saves"), "first");
    EXPECT_EQ(Preferences(path).GetString("replaced"), "usual");
    EXPECT_FALSE(Preferences(path).HasKey("deleted"));
    EXPECT_EQ(preferences.GetString("saves"), "first");
    // Both the writing and GetString needed "saves", yet it was made once; the two others weren't
    // made at all.
    EXPECT_EQ(timesMade, 1);
}

TEST(PreferencesTest, ADamagedFileIsSetAsideAndTheGameStartsAnew)
{
    // JSON that breaks off, JSON that isn't an object, and no JSON. There is no copy to go back
    // to, and the 3 isn't salvaged from the first one.
    for (const auto* text : {"{\"count\": 3", "[1, 2]", "\x7f\x01\x02"}) {
        QTemporaryDir folder;
        const auto path = folder.filePath("preferences.json");
        QFile file(path);
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(text);
        file.close();

        Preferences preferences(path);
        EXPECT_FALSE(preferences.HasKey("count"));
        EXPECT_TRUE(QFile::exists(path + ".unreadable"));
        preferences.SetInt("count", 1);
        preferences.Save();
        EXPECT_EQ(Preferences(path).GetInt("count"), 1);
    }
}

TEST(PreferencesTest, ADamagedFileCostsNothingAndBringsNothingBack)
{
    for (const QByteArray damage : {"", "{\"guest\": "}) {
        QTemporaryDir folder;
        const auto path = folder.filePath("preferences.json");
        Preferences preferences(path);
        preferences.SetString("deleted", "profile");
        preferences.SetString("guest", "key");
        preferences.Save();
        // Saved a second time without this key. If the copy were still the one from the first
        // save, the key would come back with it.
        preferences.DeleteKey("deleted");
        preferences.Save();
        Preferences::FinishWriting();
        WriteFile(path, damage);
        {
            Preferences next(path);
            EXPECT_EQ(next.GetString("guest"), "key");
            EXPECT_FALSE(next.HasKey("deleted"));
            // Writes the file whole again, so that the next reader finds the guest as well.
            next.Save();
        }
        EXPECT_EQ(Preferences(path).GetString("guest"), "key");
    }
}

// The copy is all that is left then, until the file can be written again.
TEST(PreferencesTest, ADamagedFileOnAFullDiskCostsNothingEither)
{
    QTemporaryDir folder;
    const auto path = folder.filePath("preferences.json");
    Preferences preferences(path);
    preferences.SetString("guest", "key");
    preferences.Save();
    Preferences::FinishWriting();
    WriteFile(path, "{\"guest\": ");
    // Each start finds the same broken file and fails to write. The copy has to outlast all three,
    // or the guest would be lost from the second start on.
    for (int start = 0; start < 3; ++start) {
        const FullDisk disk;
        Preferences next(path);
        EXPECT_EQ(next.GetString("guest"), "key");
        next.SetInt("start", start);
        next.Save();
        Preferences::FinishWriting();
        EXPECT_TRUE(next.HasFailed());
    }
    // With room on the disk again, what was read from the copy goes back into the file. The copy
    // is removed next, to show that the file stands on its own.
    Preferences(path).Save();
    QFile::remove(path + ".copy");
    EXPECT_EQ(Preferences(path).GetString("guest"), "key");
}

TEST(PreferencesTest, AreWrittenWhenTheGameGoesToTheBackgroundAndWhenItEndsAndSomeSecondsAfterEachChange)
{
    QTemporaryDir folder;
    const auto path = folder.filePath("preferences.json");
    FrameLoop loop;
    AppLife life;
    Preferences preferences(path);
    preferences.Construct(life);
    preferences.SetInt("count", 1);
    // Nobody calls Save in this test: the pause, the end and the passing of time each have to
    // write the latest number.
    life.PauseChanged(true);
    EXPECT_EQ(Preferences(path).GetInt("count"), 1);
    preferences.SetInt("count", 2);
    life.Quitting();
    EXPECT_EQ(Preferences(path).GetInt("count"), 2);
    preferences.SetInt("count", 3);
    loop.Step(6s);
    EXPECT_EQ(Preferences(path).GetInt("count"), 3);
}

TEST(PreferencesTest, AFullDiskLeavesWhatWasWrittenBefore)
{
    QTemporaryDir folder;
    const auto path = folder.filePath("preferences.json"), other = folder.filePath("other");
    Preferences preferences(path);
    preferences.SetInt("count", 1);
    preferences.Save();
    WriteFile(other, "old");
    {
        // Otherwise the first save could still be running when the disk becomes full, and the 1
        // might not get there.
        Preferences::FinishWriting();
        const FullDisk disk;
        preferences.SetInt("count", 2);
        preferences.Save();
        Preferences::FinishWriting();
        EXPECT_THROW(WriteFile(other, "new"), std::runtime_error);
    }
    EXPECT_EQ(Preferences(path).GetInt("count"), 1);
    EXPECT_EQ(ReadFile(other), "old");
    // Nothing has changed since the failed attempt, but the 2 must still count as unsaved.
    preferences.Save();
    EXPECT_EQ(Preferences(path).GetInt("count"), 2);
}
