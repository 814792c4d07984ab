#pragma once

#include "platform/Log.h"
#include "tests/support/Await.h"
#include "tests/support/FindItem.h"
#include "tests/support/PlayedGame.h"
#include "tests/support/SteppedAnimations.h"
#include "tests/support/TemplateMistakes.h"

#include <gmock/gmock.h>

namespace Code {

// The whole game on the stepped clock, just opened by a player whom nobody knows yet.
//
//     ASSERT_TRUE(Play(ComeIn + "tap settings\nsee SettingsScreen"));
struct GameTest : testing::Test
{
    GameTest();
    ~GameTest() override;
    // Another player on another device, with another server.
    void BeginAnew();
    // With a build of other settings.
    void BeginAnew(const QByteArray& settings);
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
    bool Play(const QString& steps);
    // In bytes, without what waits to be thrown away: for tests that something leaves nothing behind.
    size_t Memory();

    TemplateMistakes mistakes{[](const char* mistake) { ADD_FAILURE() << mistake; }};
    FrameLoop loop;
    SteppedAnimations animations{loop};
    std::optional<PlayedGame> game;
};

inline const QString InMenu = "menu\n";
inline const QString ComeIn = "tap Войти как гость\n" + InMenu;

} // namespace Code
