/*
 * Plays the game on a device without free room and checks that players are told what can't be
 * kept, and that profiles, cache and logins survive or go as they should. A FullDisk in the
 * fixture's optional takes the room away while it exists, so tests switch between full and roomy
 * with emplace and reset. Most steps are scripts for Play, and restarts among them show what was
 * really kept. Moving a profile gets its own cases, which differ in how the server's answer
 * arrives.
 */
#include "content/FileCacheService.h"
#include "save/ISettingsSaverService.h"
#include "tests/support/GameTest.h"
#include "tests/support/SmallDevice.h"

#include <QStandardPaths>

using namespace Code;

namespace {

const QString NoRoom = "Память устройства заполнена, и истории потерялись бы в пути. Освободите немного места и "
                       "попробуйте снова: пока ничего не перенесено.";
const QString NotKept = "see Профиль пока не сохранён\ntap Понятно\ngone Профиль пока не сохранён\n";

// The earlier profile has 77 donuts and the number 1001; the new device's own has 100.
struct FullDeviceTest : GameTest
{
    // Asks for the profile with the number 1001 and confirms it. What the player sees next depends
    // on the room and the server.
    const QString Bring = "tap settings\ntap transfer\ntap transferUid\ntype 1001\ntap transferConfirm\n";
    // Empty while the device has room.
    std::optional<FullDisk> full;

    void PlayOnNewDevice()
    {
        // The server gives the first profile 77 donuts. Damaging the preferences then makes the
        // device forget it, so coming in again creates a new profile with 100.
        BeginAnew();
        ASSERT_TRUE(Play("enter\nserver balance donuts 77\ndamage preferences\nrestart\nenter\nsee 100\nwait 6\n"));
    }
    // Counts how often the server was asked to mark a profile as moved; none means that nothing
    // has changed there.
    int Marks() { return game->Server().CountRequests("set_moved"); }
};

// Server is how the answer to the move goes wrong, and Next is what the player does or sees before
// the restart.
struct Move
{
    const char* Name;
    QString Server, Next;
};
struct MoveOnFullDeviceTest : FullDeviceTest, testing::WithParamInterface<Move>
{
};

// A deleted file keeps its room as long as somebody has it open.
QStringList OpenDownloads()
{
    QStringList open;
    // Each entry here is a link to an open file. QDir::System is needed because the link of a
    // deleted file leads nowhere, and such links would be left out without it.
    for (const auto& file : QDir("/proc/self/fd").entryInfoList(QDir::Files | QDir::System))
        if (const auto path = file.symLinkTarget(); path.contains("/ZorvaneCache/"))
            open += path;
    return open;
}

} // namespace

TEST_F(FullDeviceTest, ClearingTheCacheGivesAllOfItBackAtOnce)
{
    const QString read = "enter\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 8\n";
    // The same way is gone twice, the second time after other bundles were published.
    for (const char* published : {"", "bundles 101\n"}) {
        SCOPED_TRACE(published);
        ASSERT_TRUE(Play(published + read));
        // Makes sure that reading does hold downloads open; without this the check after clearing
        // would prove nothing.
        EXPECT_FALSE(OpenDownloads().isEmpty());
        ASSERT_TRUE(Play("tap topPanel\ntap exit\n" + InMenu + "tap settings\ntap clearCache\nwait 3\n"));
        // Comparing the joined paths makes a failure name the files that are still open.
        EXPECT_EQ(OpenDownloads().join('\n'), "");
    }
}

TEST_F(FullDeviceTest, WhatLiesBehindAReaderGoesBeforeWhatTheyComeToNext)
{
    ASSERT_TRUE(Play("enter\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 30\n"
                     "slide 101024\nsee Мира\ntap topPanel\ntap exit\nmenu\nwait 1\n"));
    auto& files = Get<FileCacheService>();
    const auto isHere = [&](const char* picture) { return files.GetOfStorage(picture).has_value(); };
    const auto folder = files.GetCacheFolderPath();
    SmallDevice device(folder, 100 << 20);
    // Each round fills the device and then writes a small save, for which room has to be made from
    // the cache. It ends when the picture behind the reader is gone, or after 200 rounds, so that
    // it can't run forever.
    for (int save = 0; save < 200 && isHere("/img/bg/ballroom.webp"); ++save) {
        device.Fill();
        DeviceRoom::Shared().Write(folder + "/../save", "x");
        ASSERT_TRUE(Play("wait 0.1"));
    }
    EXPECT_FALSE(isHere("/img/bg/ballroom.webp"));
    EXPECT_TRUE(isHere("/img/bg/last_bridge.webp")) << "they stand there";
    // This picture comes next in the story, so it has to outlast the one that was passed.
    EXPECT_TRUE(isHere("/img/bg/archive_hall.webp"));
}

TEST_F(FullDeviceTest, AProfileMovesOnlyWhereItIsFoundAgain)
{
    PlayOnNewDevice();
    full.emplace();
    ASSERT_TRUE(Play(Bring + "see " + NoRoom + "\ntap transferClose\n"));
    // The refusal has to come before the server is asked. Otherwise the profile would be marked as
    // moved while this device couldn't keep it.
    EXPECT_EQ(Marks(), 0);
    full.reset();
    // The restart first shows that the device's own profile with 100 is untouched. With room the
    // same steps succeed, and 77 is found after another restart.
    ASSERT_TRUE(
        Play("restart\nenter\nsee 100\n" + Bring + "tap guest\n" + InMenu + "see 77\nrestart\nenter\nsee 77\n"));
}

// From the moment in which the server is asked nothing more can be written.
TEST_P(MoveOnFullDeviceTest, IsFoundAfterEachRestart)
{
    PlayOnNewDevice();
    // The fault holds the answer back, so after 1 s the request has been sent but not settled.
    ASSERT_TRUE(Play("server fault set_moved " + GetParam().Server + "\n" + Bring + "wait 1\n"));
    ASSERT_EQ(Marks(), 1);
    // The disk fills only now: what is needed to find the profile again must have been written
    // before the request.
    full.emplace();
    ASSERT_TRUE(Play(GetParam().Next + "restart\nenter\nsee 77\nrestart\nenter\nsee 77\n"));
    full.reset();
    // Room that comes back mustn't bring the older state back either, hence two more restarts.
    ASSERT_TRUE(Play("restart\nenter\nsee 77\nrestart\nenter\nsee 77\n"));
    ASSERT_TRUE(Play("tap settings\nsee SettingsScreen\ngone transfer\n")) << "it has been done";
}
// An answer 5 s late still arrives while the player waits, and the cases differ in what they do
// meanwhile. One 15 s late makes the game say that it takes longer, and a hangup brings the player
// back to the door.
INSTANTIATE_TEST_SUITE_P(All, MoveOnFullDeviceTest,
    testing::Values(Move{"WhoHasComeIn", "late lasts 5", "tap guest\n" + InMenu + "see 77\n"},
        Move{"WhoIsAtTheDoor", "late lasts 5", "see guest\n"},
        Move{"WhoEndsTheGameBeforeTheAnswer", "late lasts 5", ""},
        Move{"WhoseAnswerComesTooLate", "late lasts 15", "see Это займёт чуть больше времени\n"},
        Move{"WhoseAnswerIsLost", "hangup", "see guest\n"}),
    [](const auto& move) { return move.param.Name; });

TEST_F(FullDeviceTest, WhoStartsWithoutRoomIsToldAndIsFoundOnceThereIsSome)
{
    const QString begin = "tap Войти как гость\n" + NotKept + InMenu;
    full.emplace();
    // The restart leads back to the door, so the guest has to come in and be told a second time.
    // The 55 donuts come from the server during the second stay.
    ASSERT_TRUE(Play(begin + "restart\n" + begin + "server balance donuts 55\naway 1\nsee 55\n"));
    full.reset();
    // Once there is room, 20 s of play are enough to keep the profile: even a killed game opens
    // with 55 and without a login.
    ASSERT_TRUE(Play("wait 20\nkill\n" + InMenu + "see 55\n"));
}

TEST_F(FullDeviceTest, WhoHasToLogInAgainIsToldSoAndFindsAll)
{
    const QString logIn = "tap vk\nfollow Log in as Vera\n", close = "tap Понятно\ngone Понятно\n",
                  told = "see Устройство вас не запомнит\n" + close;
    full.emplace();
    // Logging in again finds the same profile with its 55, so a full device costs the player the
    // login but not the progress.
    ASSERT_TRUE(
        Play(logIn + told + InMenu + "server balance donuts 55\nrestart\n" + logIn + told + InMenu + "see 55\n"));
    full.reset();
    ASSERT_TRUE(Play("restart\n" + InMenu));
    full.emplace();
    // The login was kept while there was room, so a full disk alone gives no reason for the
    // message.
    ASSERT_TRUE(Play("restart\n" + InMenu + "see 55\nwait 12\ngone Понятно\n")) << "it knows them by now";
}

// Neither for themselves nor for whoever has come after them.
TEST_F(FullDeviceTest, WhoHasLoggedOutDoesntComeInByThemselves)
{
    const QString vera = "tap vk\nfollow Log in as Vera\n", notKept = "see Устройство вас не запомнит\ntap Понятно\n";
    struct
    {
        const char* what;
        QString comesIn, leaves, next{};
        bool isOfOldVersion = false;
    } const cases[] = {
        {"a guest", ComeIn, "Войти в другой профиль"},
        {"who has come in with an older version", vera + InMenu, "logOut", "", true},
        {"before another player", ComeIn, "Войти в другой профиль", vera + notKept + InMenu},
    };
    for (const auto& [what, comesIn, leaves, next, isOfOldVersion] : cases) {
        SCOPED_TRACE(what);
        BeginAnew();
        ASSERT_TRUE(Play(comesIn));
        // The older version left no login marks, so they are removed to get a device as it would
        // have left it.
        if (isOfOldVersion) {
            QDir device(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation));
            for (const auto& mark : device.entryList({"login.*"}))
                device.remove(mark);
        }
        // Shows that the player does come in by themselves before logging out; otherwise finding
        // the door later would prove nothing.
        ASSERT_TRUE(Play("restart\n" + InMenu));
        full.emplace();
        // The logout has to last although the disk is full. In the last case Vera comes in before
        // the restart, and neither she nor the guest may be let in after it.
        ASSERT_TRUE(
            Play("tap settings\ntap " + leaves + "\nsee guest\n" + next + "restart\nsee guest\nwait 5\nsee guest\n"));
        full.reset();
        // With room again the next guest is remembered, so the logout doesn't block later logins.
        ASSERT_TRUE(Play("tap guest\n" + InMenu + "restart\n" + InMenu));
    }
}

TEST_F(FullDeviceTest, WhoIsNewHereIsToldAlsoAfterSomebodyElse)
{
    ASSERT_TRUE(Play(ComeIn));
    full.emplace();
    // The message about settings comes first on purpose: having been told of it mustn't keep the
    // new guest from hearing that their profile isn't saved.
    ASSERT_TRUE(Play("tap settings\ntap sound\nsee На устройстве нет места\ntap Понятно\ngone Понятно\n"));
    ASSERT_TRUE(Play("tap delete\nsee Вернуть их не сможем даже мы.\ntap Удалить профиль\ntap guest\n" + NotKept));
}

// Once, and not over the page that moves a profile.
TEST_F(FullDeviceTest, WhoseSettingsCantBeKeptIsToldSo)
{
    const QString told = "see На устройстве нет места\ntap Понятно\ngone Понятно\n";
    ASSERT_TRUE(Play(ComeIn + "wait 6\n"));
    full.emplace();
    // Starting on a full disk says nothing for 12 s, since no setting has been changed yet.
    const QString start = "restart\n" + InMenu + "wait 12\ngone Понятно\ntap settings\n";
    // The second tap on the sound fails to be kept as well, but the player has already been told
    // in this run.
    ASSERT_TRUE(Play(start + "tap sound\n" + told + "tap sound\nwait 12\ngone Понятно\n"));
    ASSERT_TRUE(Play(start + "tap transfer\nsee transferUid\n"));
    // Saves directly, because the switch for the sound can't be reached under the transfer page.
    // The message has to wait until that page is closed.
    Get<ISettingsSaverService>().SaveSoundState(false);
    ASSERT_TRUE(Play("wait 12\ngone Понятно\ntap transferClose\n" + told));
    // The message is expected in the language just chosen, even though that choice can't be kept.
    ASSERT_TRUE(Play(start + "tap language\ntap Türkçe\nsee Bu cihazda yer kalmadı\n"));
}

// It keeps nothing of what they read.
TEST_F(FullDeviceTest, WhoReadsOnWithoutANetworkIsntPromisedThatAllIsKept)
{
    // Ends without a newline, so that the first run can add the promise to the same line.
    const QString offline = "server stop\naway 1\nsee Нет связи", online = "\nserver return\nwait 20\n";
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n" +
                     offline + ", но читать можно: всё сохранится" + online));
    // The disk fills after the first outage is over, so the same player meets the second one
    // without room and gets the short text.
    full.emplace();
    ASSERT_TRUE(Play("tap story\nsee На устройстве нет места\ntap Понятно\nwait 3\n" + offline));
}
