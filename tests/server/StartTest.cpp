/*
 * Plays the whole game, from its launch to the menu, against a local server. Play runs a script
 * with one command a line: it looks for texts and items, taps, restarts or kills the game and sets
 * the server's faults. Pieces such as ComeIn, InMenu and Refused are joined into longer scripts,
 * so each has to end its last line. A test mostly compares the player's id before and after, and
 * the state that one script leaves is where the next begins. Some close the game and open it again
 * to change its files in between.
 */
#include "menu/login/LoginSceneBindings.h"
#include "platform/Files.h"
#include "platform/Json.h"
#include "server/AuthUserPrefs.h"
#include "server/IAccountService.h"
#include "server/IAuthService.h"
#include "start/Composition.h"
#include "tests/platform/Tap.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"
#include "tests/support/OpenedPage.h"

#include <QStandardPaths>

using namespace Code;
using testing::ElementsAre;

namespace {

// From the launch to the menu.
struct StartTest : GameTest
{
    int CountRequests(const QString& path) { return game->Server().CountRequests(path); }
};

// A row that gives only the fault expects the menu everywhere, which means that the game mends it
// without a word. The row of 403 leaves out the last field: a refused login is told to the player,
// a refused account request is not.
struct LoginFault
{
    // What follows it in a request of auth/…, the first time and later, and in that of the account.
    QString Fault, FirstLogin = InMenu, Login = InMenu, Account = InMenu;

    // GoogleTest finds this by the type of its argument and names the fault when a case fails.
    friend void PrintTo(const LoginFault& one, std::ostream* to) { *to << one.Fault.toStdString(); }
};
struct LoginFaultTest : StartTest, testing::WithParamInterface<LoginFault>
{
};

// The message has to appear and to go again without a tap. Again goes on from there by the button
// that leads back to the player's profile.
const QString Refused = "see Войти не получилось. Попробуйте ещё раз.\n"
                        "gone Войти не получилось. Попробуйте ещё раз.\n",
              Again = Refused + "tap Вернуться в свой профиль\n" + InMenu, Banned = "see Обратите внимание\n";

} // namespace

// In every language, and by a finger that lands a little above or below the word.
TEST_F(StartTest, WhatOneAgreesToCanBeReadBefore)
{
    ASSERT_TRUE(Play("see guest\nwait 1\n"));
    OpenedPage page;
    QDesktopServices::setUrlHandler("https", &page, "Open");
    auto& window = game->Running().Window();
    for (const QString language : {"ru", "en", "es", "tr"}) {
        SCOPED_TRACE(language.toStdString());
        ASSERT_TRUE(Play("language " + language + "\nwait 1\n"));
        auto* const text = FindItem(*window.contentItem(), "terms");
        ASSERT_TRUE(text);
        std::set<QString> opened;
        // One row of taps runs 12 below the upper edge of the text and one 12 below its lower
        // edge. They go across in steps of 20, so the links are found wherever a language puts
        // them.
        for (const double y : {12., text->height() + 12})
            for (double x = 0; x < text->width(); x += 20) {
                Tap(window, text->mapToScene({x, y}));
                opened.insert(page.Address.fileName());
            }
        // Taps before the first link leave the address empty.
        opened.erase("");
        EXPECT_THAT(opened, ElementsAre("policy.html", "terms_and_conditions.html"));
        // Otherwise the first taps in the next language, which meet no link, would count the page
        // opened in this one.
        page.Address.clear();
    }
    // The page lives only as long as this test, so the handler must not outlast it.
    QDesktopServices::unsetUrlHandler("https");
}

TEST_F(StartTest, AGuestComesInAndTheNextTimeByThemselves)
{
    ASSERT_TRUE(Play(ComeIn));
    const auto player = Get<IAccountService>().GetUId();
    EXPECT_FALSE(player.isEmpty());
    ASSERT_TRUE(Play("restart\n" + InMenu));
    EXPECT_EQ(Get<IAccountService>().GetUId(), player);
    // Two logins but a single check of the device, that of the restart. A new guest comes in
    // without one.
    EXPECT_EQ(CountRequests("auth/check_deviceid"), 1);
    EXPECT_EQ(CountRequests("auth/login"), 2);
}

// The first answer to each request of the login goes wrong: at the player's first login and, without a tap, at the
// next.
TEST_P(LoginFaultTest, IsToldOrMended)
{
    const auto& [fault, firstLogin, login, account] = GetParam();
    ASSERT_TRUE(Play("see Войти как гость\nserver fault auth/login " + fault + "\ntap Войти как гость\n" + firstLogin));
    // A ban leaves the first login without a player, and the starts below need one who is known.
    // The fault is used up by then, so the guest can come in.
    if (login == Banned)
        ASSERT_TRUE(Play("restart\n" + ComeIn));
    for (const QString path : {"auth/check_deviceid", "auth/login", "account/get"}) {
        SCOPED_TRACE(path.toStdString());
        ASSERT_TRUE(
            Play("server fault " + path + " " + fault + "\nrestart\n" + (path == "account/get" ? account : login)));
    }
}

// The last argument makes the test names. Braces aren't allowed in them, so "{}" gets a word of
// its own.
INSTANTIATE_TEST_SUITE_P(All, LoginFaultTest,
    testing::Values(LoginFault{"403", Refused + ComeIn, Again}, LoginFault{"423", Banned, Banned, Banned},
        LoginFault{"429"}, LoginFault{"502"}, LoginFault{"badjson"}, LoginFault{"{}"}, LoginFault{"page"},
        LoginFault{"silence"}, LoginFault{"half"}, LoginFault{"hangup"}),
    [](const auto& one) { return one.param.Fault == "{}" ? "Fault_empty" : "Fault_" + one.param.Fault.toStdString(); });

TEST_F(StartTest, AnExpiredLoginIsRenewedOrLeadsToTheLoginScreen)
{
    ASSERT_TRUE(Play(ComeIn));
    const auto player = Get<IAccountService>().GetUId();
    // The token is made invalid and the renewal refused before the menu is loaded, so that the
    // requests of the menu meet both. A count of 0 refuses until the faults are switched off.
    const auto expire = [this](const QString& refusals) {
        game->Server().Control("expire");
        game->Server().Control("fault auth/ 403 times " + refusals);
        Forget(Get<IScenes>().Load("Scenes/MainMenuScene"));
    };
    // Two refusals are borne unseen: the third attempt succeeds, and the new balance reaches the
    // menu.
    expire("2");
    ASSERT_TRUE(Play(InMenu + "server balance donuts 777\naway 1\nsee 777")); // nobody else is told
    expire("0");
    ASSERT_TRUE(Play("see Сервер вас не узнаёт\ntap Войти заново\ngone LoadingScreen\nserver faults off\n"
                     "tap Вернуться в свой профиль\n" +
                     InMenu));
    EXPECT_EQ(Get<IAccountService>().GetUId(), player);
}

// Whatever was open, nothing of it lies over the login screen, and the story goes on where it was.
TEST_F(StartTest, WhoHasToLogInAgainCanAndLosesNoPlace)
{
    const QString toStory = "tap Все истории\ntap Фонарщица\ntap play\n", line = "see Ну? Чего застыла?\n";
    // Each pair holds the way to a place and the line that proves it closed: a preview, a story
    // still loading because its slides never come, and a story in the middle of a chapter.
    const std::pair<QString, QString> places[] = {
        {"tap tileOutfits\ntap outfit0_0\nsee PreviewScreen\n", "gone PreviewScreen\n"},
        {"server fault Data/Slides silence times 0\n" + toStory + "see LoadingScreen\n", "gone LoadingScreen\n"},
        {toStory + "tap beginChapter\nsee phrase\nslide 101024\n" + line, "gone StoryScreen\n"},
    };
    ASSERT_TRUE(Play(ComeIn));
    // Logins are refused before the token expires, so no renewal can slip through. Switching the
    // faults off also ends the silence of the slides.
    for (const auto& [open, gone] : places)
        ASSERT_TRUE(Play(open + "server fault auth/ 403 times 0\nserver expire\naway 1\ntap Войти заново\n" + gone +
                         "server faults off\ntap Вернуться в свой профиль\n" + InMenu));
    // No slide is named this time, so the line can only come up if the place in the story was
    // kept.
    EXPECT_TRUE(Play(toStory + line));
}

TEST_F(StartTest, AServerThatHidesTheNewestVersionHoldsNobodyUpForLong)
{
    BeginAnew(R"({"ReleaseStoreName": "RuStore"})");
    game->Server().Control("fault ReleasePlatforms silence times 0");
    // Taken from the loop, whose time the test moves itself, so a slow machine doesn't count.
    const auto start = loop.RealTime();
    ASSERT_TRUE(Play(ComeIn));
    EXPECT_LT(loop.RealTime() - start, 90s);
}

// Several players of one device, one after the other, each in the way that they have chosen.
TEST_F(StartTest, WhoeverIsKnownComesHomeWhateverTheyTapInATunnel)
{
    game->Journey().Handle("apple", [this](const QString&) { // has a button on its own phones only
        Get<IAuthService>().LoginByApple();
        return NextFrame();
    });
    // The same name stands behind two of the ways, yet each way has to give a player of its own,
    // which the set below checks.
    const QString ways[] = {"tap guest\n", "tap vk\nfollow Log in as Vera\n", "tap telegram\nfollow Log in as Lev\n",
        "tap google\n", "see guest\napple\nfollow Log in as Vera\n"};
    const QString later =
        "see Без связи другой профиль не открыть. Как только она вернётся, откроется ваш, а сменить его "
        "можно в настройках.\n";
    std::set<QString> players;
    for (const auto& way : ways) {
        SCOPED_TRACE(way.toStdString());
        ASSERT_TRUE(Play(way + InMenu));
        const auto player = Get<IAccountService>().GetUId();
        EXPECT_TRUE(players.insert(player).second);
        // Without a connection, the wish for another profile is only answered with a message. When
        // the server returns, the remembered player comes in and not a new one.
        ASSERT_TRUE(Play("server stop\nrestart\nsee Связь прервалась\ntap close\ngone Связь прервалась\ngone guest\n"
                         "tap another\n" +
                         later + "server return\n" + InMenu));
        EXPECT_EQ(Get<IAccountService>().GetUId(), player);
        Get<IAuthService>().Logout();
        Wait(Get<IScenes>().Load("Scenes/LoginScene"));
        // Who wants to come back does, also if the game ends in between.
        ASSERT_TRUE(Play("server fault auth/ silence times 0\ntap Вернуться в свой профиль\nsee LoadingScreen\nkill\n"
                         "server faults off\n" +
                         InMenu));
        EXPECT_EQ(Get<IAccountService>().GetUId(), player);
        // Leaves the login screen open, where the next way begins.
        Get<IAuthService>().Logout();
        Wait(Get<IScenes>().Load("Scenes/LoginScene"));
    }
}

// Phones with little memory end whatever isn't in front.
TEST_F(StartTest, WhoeverLogsInOnAPageWhileTheSystemEndsTheGameIsIn)
{
    // The server stays silent about the login, so the game is sure to be killed before it hears
    // how the page ended.
    const QString openPage = "tap vk\nsee backToGame\nserver fault auth/login/vk silence times 0\n",
                  next = "kill\nserver faults off\n";
    ASSERT_TRUE(Play(openPage + "follow Log in as Vera\n" + next + InMenu));
    const auto vera = Get<IAccountService>().GetUId();
    const auto leave = [this] {
        Get<IAuthService>().Logout();
        Wait(Get<IScenes>().Load("Scenes/LoginScene"));
    };
    leave();
    ASSERT_TRUE(Play("tap guest\n" + InMenu));
    const auto guest = Get<IAccountService>().GetUId();
    EXPECT_NE(guest, vera);
    leave();
    // Here nobody logged in on the page. The three seconds give it the chance to bring somebody
    // in, and the restart shows that it doesn't take the guest's place later either.
    ASSERT_TRUE(Play(openPage + next + "wait 3\ntap guest\n" + InMenu + "restart\n" + InMenu));
    EXPECT_EQ(Get<IAccountService>().GetUId(), guest);
    leave();
    // The login screen is looked for twice, three seconds apart, because a login that came after
    // all would replace it only after a while.
    ASSERT_TRUE(Play(openPage + "follow Log in as Vera\ntap backToGame\n" + next + "see guest\nwait 3\nsee guest\n"))
        << "a page that the player has closed";
}

TEST_F(StartTest, WhoLeftFindsTheWayBack)
{
    ASSERT_TRUE(Play(ComeIn));
    const auto player = Get<IAccountService>().GetUId();
    Get<IAuthService>().Logout();
    // Logging out empties the id, but what is needed to find the player again stays on the device,
    // as the last line shows.
    EXPECT_EQ(Get<IAccountService>().GetUId(), "");
    Forget(Get<IScenes>().Load("LoginScene"));
    // The notice of the search has to be gone before the second tap, or the button might not be
    // reached.
    ASSERT_TRUE(Play("server fault auth/check_deviceid 403\ntap Вернуться в свой профиль\n" + Refused +
                     "gone Ищем вашу закладку\ntap Вернуться в свой профиль\n" + InMenu));
    EXPECT_EQ(Get<IAccountService>().GetUId(), player);
}

TEST_F(StartTest, WhomTheServerHasLostCanAskOnceMoreOrBeginAnew)
{
    ASSERT_TRUE(Play(ComeIn));
    const auto player = Get<IAccountService>().GetUId();
    auto& device = Get<AuthUserPrefs>();
    // Both ids are replaced by ones that the server doesn't know, so neither can lead it to the
    // player.
    device.SaveDeviceIdInPrefs("unknown");
    device.SaveUserIdInPrefs("nobody");
    const QString isLost = Refused + "see Мы больше не находим ваш профиль. Поищите ещё раз или начните заново.\n";
    // Asking again and restarting both end in the same message, so the lost ids aren't dropped
    // without the player's doing. After a new guest has come in, the last restart has to find that
    // guest.
    ASSERT_TRUE(Play("restart\n" + isLost + "tap Вернуться в свой профиль\n" + isLost + "restart\n" + isLost + ComeIn +
                     "restart\n" + InMenu));
    EXPECT_NE(Get<IAccountService>().GetUId(), player);
}

TEST_F(StartTest, AFailedStartCanBeTriedAgain)
{
    // The counter belongs to the lambda and lasts from one load to the next: with 2 and then 1
    // left it throws, with 0 it binds the real scene. That makes two messages and one login
    // screen.
    Get<Scenes>().Add("Scenes/LoginScene", [failures = 2](Container& scene) mutable {
        if (failures-- > 0)
            throw std::runtime_error("a scene that doesn't load");
        BindLoginScene(scene);
    });
    const QString tryAgain = "see Фонари не зажглись. Это бывает.\ntap Попробовать ещё раз\n";
    EXPECT_TRUE(Play(tryAgain + tryAgain + ComeIn));
}

TEST_F(StartTest, AMessageThatNobodyClosedHidesNoLaterOne)
{
    // The message about the connection is left open on purpose. The progress then fails without
    // end, so the start can't go on until the player has seen the later message and tapped its
    // button.
    EXPECT_TRUE(Play("see guest\nserver stop\ntap guest\nsee Связь прервалась\n"
                     "server fault stories_progress badjson times 0\nserver return\nsee LoadingScreen\n"
                     "see Попробовать ещё раз\nserver faults off\ntap Попробовать ещё раз\n" +
                     InMenu));
}

TEST_F(StartTest, NobodyReadsTheTokenInTheLogOrOnTheDevice)
{
    QString written;
    // Listens before the game begins anew, so the lines of the launch are caught too.
    const auto listening = Log::Listen([&](const Log::Line& line) { written += line.text + '\n'; });
    BeginAnew(R"({"EnableLogMessages": true})");
    // Three faults for the same request, as a failed answer may be logged in another way than a
    // sound one.
    for (const auto* fault : {"half", "slow", "badjson"})
        game->Server().Control(QString("fault auth/login ") + fault);
    ASSERT_TRUE(Play(ComeIn + "restart\n" + InMenu));
    // This and the look for device_id below prove that the log was heard and the files were read.
    // Without them, an empty text would pass the last check.
    EXPECT_TRUE(written.contains("[LOGIN] SUCC"));
    const auto device = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
    for (QDirIterator files(device, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
        written += ReadFile(files.next());
    EXPECT_TRUE(written.contains("device_id"));
    EXPECT_FALSE(written.contains("token-"));
}

// Each value by itself is sound JSON, but none is what was written there.
TEST_F(StartTest, NoRememberedValueStopsTheGame)
{
    const auto stored = [](const QString& name) {
        return QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + name;
    };
    // The first is a string whose text is broken JSON, the second a number where mostly something
    // else is expected.
    for (const Json::Value& nonsense : {Json::Value("{"), Json::Value(-1)}) {
        SCOPED_TRACE(Json::Write(nonsense).toStdString());
        BeginAnew();
        const auto preferences = stored("/preferences.json");
        ASSERT_TRUE(Play(ComeIn));
        const auto savesFile = stored("/saves/" + Get<IAccountService>().GetUId() + ".json");
        // The files are changed only while the game is closed, so it can't write its own values
        // over them.
        game->Close();
        auto values = Json::Read<std::map<QString, Json::Value>>(ReadFile(preferences)).value();
        const auto player = values;
        for (const auto* later : {"CurrentLocalize", "current_localization_send", "User_Settings", "UserLastStoryIdKey",
                 "UserStoryViewTypeKey"})
            values[later];
        for (auto& value : values | std::views::values)
            value = nonsense;
        // Two rounds are needed. With the login intact, the game gets as far as the player's
        // saves, which are spoilt too. With the login spoilt as well, it has to offer the login
        // screen.
        auto withPlayer = values;
        for (const auto* key : {"login_status", "device_id", "user_id"})
            withPlayer[key] = player.at(key);
        std::map<QString, Json::Value> saves;
        for (const auto* key :
            {"unsaved_game_data", "unsent_chapter_saves", "local_save_story_progress", "local_save_server_slides"})
            saves[key] = nonsense;

        WriteFile(preferences, Json::Write(withPlayer));
        QDir().mkpath(stored("/saves"));
        WriteFile(savesFile, Json::Write(saves));
        game->Open();
        EXPECT_TRUE(Play(InMenu));
        game->Close();
        WriteFile(preferences, Json::Write(values));
        game->Open();
        EXPECT_TRUE(Play("tap guest\n" + InMenu));
    }
}

// AddressSanitizer watches.
TEST_F(StartTest, EndsCleanlyInTheMiddleOfAnything)
{
    // Lets the server settle before each frame, so that the same number of frames ends the game at
    // about the same point. With 0 it closes before a single step.
    const auto endAfter = [this](int frames) {
        for (int i = 0; i < frames; ++i) {
            Settle(game->Server());
            loop.Step();
        }
        game->Close();
    };
    for (int frames = 0; frames < 60; frames += 5) {
        BeginAnew();
        endAfter(frames); // up to the login screen
        game->Open();
        // The result doesn't matter here: what counts is that the login has begun when the game is
        // closed.
        Play("tap guest");
        endAfter(frames); // under the login, and while the menu loads
    }
    game->Open();
    Play("see MainMenuScreen");
    // Twelve moments again, from 0 to 55 frames. The first closes the open menu, the others a
    // start that logs in by itself.
    for (int frames = 0; frames < 60; frames += 5) {
        endAfter(frames); // one who is known
        game->Open();
    }
}
