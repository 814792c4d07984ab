#pragma once

#include "core/StringTables.h"
#include "platform/Log.h"
#include "tests/support/Await.h"
#include "tests/support/PlayedGame.h"
#include "tests/support/SteppedAnimations.h"
#include "tests/support/TemplateMistakes.h"

#include <QTemporaryFile>

#include <gmock/gmock.h>

namespace Code {

// The whole game on the stepped clock, just opened by a player whom nobody knows yet.
//
//     ASSERT_TRUE(Play(ComeIn + "tap settings\nsee SettingsScreen"));
struct GameTest : testing::Test
{
    GameTest()
    {
        Log::SetPrinting(qEnvironmentVariableIsSet("LAMPLIGHT_LOG"));
        // At noon: else who skips an hour late in the evening is greeted with the next day's gift.
        loop.MoveClock(Seconds(loop.Now().time().secsTo(QTime(12, 0))));
        BeginAnew();
    }
    ~GameTest() override
    {
        game.reset();
        StringTables::Shared().Select("ru");
        Log::SetPrinting(true);
        Log::SetFilter(LogLevel::Info);
    }
    // Another player on another device, with another server.
    void BeginAnew()
    {
        game.reset();
        game.emplace().Journey().SetPatience(3min);
        game->Journey().SavePicturesTo(qEnvironmentVariable("LAMPLIGHT_PICTURES"));
        game->Open();
    }
    // With a build of other settings.
    void BeginAnew(const QByteArray& settings)
    {
        QTemporaryFile file;
        ASSERT_TRUE(file.open() && file.write(settings) > 0 && file.flush());
        qputenv("LAMPLIGHT_SETTINGS", file.fileName().toUtf8());
        BeginAnew();
        qunsetenv("LAMPLIGHT_SETTINGS");
    }
    template <class T>
    T& Get()
    {
        return game->Running().Application().Get<T>();
    }
    template <class T>
    T Wait(const Task<T>& task)
    {
        return Await(task, game->Server());
    }
    // False when a step failed, which is a failure of the test too.
    bool Play(const QString& steps)
    {
        const auto played = game->Journey().Play(steps);
        EXPECT_NO_THROW(Wait(played));
        return !played.IsFailed();
    }

    TemplateMistakes mistakes{[](const char* mistake) { ADD_FAILURE() << mistake; }};
    FrameLoop loop;
    SteppedAnimations animations{loop};
    std::optional<PlayedGame> game;
};

inline const QString InMenu = "menu\n";
inline const QString ComeIn = "tap Войти как гость\n" + InMenu;

} // namespace Code
