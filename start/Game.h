#pragma once

#include "core/ServerAddresses.h"
#include "platform/BackKey.h"
#include "platform/FrameLoop.h"
#include "platform/Scenes.h"
#include "platform/Templates.h"

#include <QQuickWindow>

namespace Code {

struct AppSettingsConfig;

// The whole game: its composition, its window, its scenes. Lives on the frame loop that is there.
class Game
{
public:
    Game();
    explicit Game(const ServerAddresses& addresses);
    Game(const ServerAddresses& addresses, const AppSettingsConfig& settings);
    ~Game();

    // Opens the window and enters the first scene.
    void Start(const QString& scene = "Scenes/EntryScene");
    // For a game whose window was closed: ends when the server knows how the player has left it, or at the latest after
    // this time.
    Task<> FinishSaving();
    static constexpr Seconds LongestFarewell = 2s;

    QQuickWindow& Window() { return _window; }
    Container& Application() { return *_application; }

private:
    Task<> Enter(QString scene);

    QQmlEngine _engine;
    Templates _templates{_engine};
    QQuickWindow _window;
    BackKey _backKey{_window};
    std::shared_ptr<Container> _application = Container::Create();
};

} // namespace Code
