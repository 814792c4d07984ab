#pragma once

#include "platform/FrameLoop.h"
#include "platform/Scenes.h"
#include "platform/Templates.h"
#include "core/ServerAddresses.h"

#include <QQuickWindow>

namespace Code {

// The whole game: its composition, its window, its scenes. Lives on the frame loop that is there.
class Game
{
public:
    Game();
    explicit Game(const ServerAddresses& addresses);
    ~Game();

    // Opens the window and enters the first scene.
    void Start();

    QQuickWindow& Window() { return _window; }
    Container& Application() { return *_application; }

private:
    Task<> Enter();

    QQmlEngine _engine;
    Templates _templates{_engine};
    QQuickWindow _window;
    std::shared_ptr<Container> _application = Container::Create();
};

} // namespace Code
