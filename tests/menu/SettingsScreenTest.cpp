#include "menu/SettingsScreen.h"
#include "content/IMainAudioSource.h"
#include "core/Game.h"
#include "core/StringTables.h"
#include "devserver/GameServer.h"
#include "platform/Journey.h"
#include "save/ISettingsSaverService.h"
#include "server/IAccountService.h"
#include "server/IAuthService.h"
#include "tests/support/Await.h"
#include "tests/support/FakeServer.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QTemporaryDir>

#include <gmock/gmock.h>

using namespace testing;

namespace Code {

// The whole game with a player of its own, who has come in as a guest and opened the settings.
struct SettingsScreenTest : Test
{
    SettingsScreenTest()
    {
        qputenv("XDG_DATA_HOME", home.path().toUtf8());
        game.emplace(ServerAddresses{
            server.Url(0), server.Url(1), server.Url(2), server.Url(3), {server.ContentUrl(0), server.ContentUrl(1)}});
        journey.emplace(game->Window());
        game->Start();
        Play("tap guest\nsee MainMenuScreen\nwait 3\ntap settings\nsee SettingsScreen");
    }
    ~SettingsScreenTest() override
    {
        journey.reset();
        game.reset();
        StringTables::Shared().Select("ru");
        qunsetenv("XDG_DATA_HOME");
    }
    void Play(const QByteArray& steps) { Await(journey->Play(steps), server); }
    template <class T>
    T& Get()
    {
        return game->Application().Get<T>();
    }

    QTemporaryDir home;
    FrameLoop loop;
    GameServer server;
    std::optional<Game> game;
    std::optional<Journey> journey;
};

TEST_F(SettingsScreenTest, WhatIsSetIsHeardReadAndKept)
{
    Play("tap sound");
    EXPECT_FALSE(Get<IMainAudioSource>().IsOnSound());
    EXPECT_FALSE(Get<ISettingsSaverService>().GetSavedSoundState());

    Play("tap size0");
    EXPECT_EQ(Get<ISettingsSaverService>().GetSavedReplicaFontSize(), 35);

    Play("tap language\ntap Español\nsee Ajustes\nwait 3");
    EXPECT_EQ(Get<ILocalizationManager>().CurrentLocaleCode(), "es");

    Play("tap uid\nsee Copiado");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), Get<IAccountService>().GetUId());
}

TEST_F(SettingsScreenTest, LeavingTheProfileLeadsToTheLoginScreenAndBack)
{
    const auto uid = Get<IAccountService>().GetUId();
    Play("tap link\nsee guest\ngone SettingsScreen\ngone MainMenuScreen");
    EXPECT_EQ(Get<IAuthService>().GetAuthStatus(), AuthStatus::None);
    Play("tap guest\nsee MainMenuScreen");
    EXPECT_EQ(Get<IAccountService>().GetUId(), uid);
}

TEST_F(SettingsScreenTest, ADeletedProfileIsGone)
{
    const auto uid = Get<IAccountService>().GetUId();
    Play("tap delete\ntap secondary\ngone popup"); // not now
    EXPECT_EQ(Get<IAccountService>().GetUId(), uid);
    Play("tap delete\ntap primary\nsee guest\ngone SettingsScreen\nwait 2\ntap guest\nsee MainMenuScreen");
    EXPECT_NE(Get<IAccountService>().GetUId(), uid);
}

} // namespace Code
