#include "core/Composition.h"
#include "menu/LoginSceneBindings.h"
#include "platform/Log.h"
#include "server/IAccountService.h"
#include "server/IAuthService.h"
#include "tests/support/Await.h"
#include "tests/support/PlayedGame.h"

#include <gmock/gmock.h>

using namespace Code;

namespace {

// The whole game from its launch to the menu, on the stepped clock.
struct StartTest : testing::Test
{
    FrameLoop loop;
    std::optional<PlayedGame> game{std::in_place};

    StartTest() { Log::SetPrinting(qEnvironmentVariableIsSet("LAMPLIGHT_LOG")); }
    ~StartTest() override
    {
        game.reset();
        Log::SetPrinting(true);
        Log::SetFilter(LogLevel::Info);
    }
    template <class T>
    T& Get()
    {
        return game->Running().Application().Get<T>();
    }
    // Another player on another device.
    void BeginAnew()
    {
        game.reset();
        game.emplace().Open();
    }
    bool Play(const QString& steps)
    {
        game->Journey().SetPatience(1h);
        const auto played = game->Journey().Play(steps);
        EXPECT_NO_THROW(Await(played, game->Server()));
        return !played.IsFailed();
    }
    int CountRequests(const QString& path) { return game->Server().CountRequests(path); }
};

const QString InMenu = "see MainMenuScreen\ngone LoadingScreen\n";
const QString ComeIn = "tap Войти как гость\n" + InMenu;
const QString Refused = "see Войти не получилось. Попробуйте ещё раз.\n"
                        "gone Войти не получилось. Попробуйте ещё раз.\n";
const QString NoServer = "see Связь прервалась\n";

} // namespace

TEST_F(StartTest, AGuestComesInAndTheNextTimeByThemselves)
{
    game->Open();
    ASSERT_TRUE(Play(ComeIn));
    const auto player = Get<IAccountService>().GetUId();
    EXPECT_FALSE(player.isEmpty());
    ASSERT_TRUE(Play("restart\n" + InMenu));
    EXPECT_EQ(Get<IAccountService>().GetUId(), player);
    EXPECT_EQ(CountRequests("auth/check_deviceid"), 1);
    EXPECT_EQ(CountRequests("auth/login"), 2);
}

TEST_F(StartTest, WithoutAServerThePlayerIsToldAndTheGameGoesOnWhenItReturns)
{
    game->Server().Stop();
    game->Open();
    ASSERT_TRUE(Play(NoServer + "see Войти как гость\nserver return\n" + ComeIn));
    // One who is known needs no tap.
    ASSERT_TRUE(Play("server stop\nrestart\n" + NoServer + "server return\n" + InMenu));
    // In the middle of it.
    BeginAnew();
    ASSERT_TRUE(
        Play("see Войти как гость\nserver stop\ntap Войти как гость\n" + NoServer + "server return\n" + InMenu));
}

// The first answer to each request of the login goes wrong: at the player's first login and, without a tap, at the
// next.
TEST_F(StartTest, EveryFaultOfTheLoginIsToldOrMended)
{
    const QString in = InMenu, again = Refused + ComeIn, banned = "see Минутку\n";
    const std::tuple<QString, QString, QString> cases[] = {
        // fault, of auth/…, of the account
        {"403", again, in},
        {"423", banned, banned},
        {"429", in, in},
        {"502", in, in},
        {"badjson", again, in},
        {"silence", in, in},
        {"half", in, in},
        {"hangup", in, in},
    };
    for (const auto& [fault, login, account] : cases) {
        SCOPED_TRACE(fault.toStdString());
        BeginAnew();
        ASSERT_TRUE(Play("see Войти как гость\nserver fault auth/login " + fault + "\ntap Войти как гость\n" + login));
        if (login == banned)
            ASSERT_TRUE(Play("restart\n" + ComeIn));
        for (const QString path : {"auth/check_deviceid", "auth/login", "account/get"}) {
            SCOPED_TRACE(path.toStdString());
            ASSERT_TRUE(
                Play("server fault " + path + " " + fault + "\nrestart\n" + (path == "account/get" ? account : login)));
        }
    }
}

TEST_F(StartTest, WhoLeftFindsTheWayBack)
{
    game->Open();
    ASSERT_TRUE(Play(ComeIn));
    const auto player = Get<IAccountService>().GetUId();
    Get<IAuthService>().Logout();
    EXPECT_EQ(Get<IAccountService>().GetUId(), "");
    Forget(Get<IScenes>().Load("LoginScene"), "StartTest");
    ASSERT_TRUE(Play("server fault auth/check_deviceid 403\ntap Вернуться в свой профиль\n" + Refused +
                     "gone Ищем вашу закладку\ntap Вернуться в свой профиль\n" + InMenu));
    EXPECT_EQ(Get<IAccountService>().GetUId(), player);
}

TEST_F(StartTest, AFailedStartCanBeTriedAgain)
{
    game->Open();
    Get<Scenes>().Add("Scenes/LoginScene", [failures = 2](Container& scene) mutable {
        if (failures-- > 0)
            throw std::runtime_error("a scene that doesn't load");
        BindLoginScene(scene);
    });
    const QString tryAgain = "see Фонари не зажглись. Это бывает.\ntap Попробовать ещё раз\n";
    EXPECT_TRUE(Play(tryAgain + tryAgain + ComeIn));
}

TEST_F(StartTest, DamagedFilesDontStopTheGame)
{
    game->Open();
    ASSERT_TRUE(Play(ComeIn + "damage AssetsStorage\ndamage .webp\nrestart\n" + InMenu));
    EXPECT_TRUE(Play("damage preferences\nrestart\n" + ComeIn));
}

// AddressSanitizer watches.
TEST_F(StartTest, EndsCleanlyInTheMiddleOfAnything)
{
    for (const bool isKnown : {false, true}) {
        for (int frames = 0; frames < 60; frames += 4) {
            game->Open();
            for (int i = 0; i < frames; ++i) {
                Settle(game->Server());
                loop.Step();
            }
            game->Close();
        }
        game->Open();
        Play(isKnown ? InMenu : ComeIn);
        game->Close();
    }
}
