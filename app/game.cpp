#include "core/Game.h"
#include "platform/Log.h"
#include "platform/Mixer.h"
#include "platform/SoundOutput.h"

#include <QGuiApplication>

using namespace Code;

int main(int argc, char** argv)
{
    QGuiApplication app(argc, argv);
    app.setApplicationName("lamplight");
    Log::CaptureQt();
    FrameLoop loop;
    Game game;
    const SoundOutput sound(game.Application().Get<Mixer>());
    game.Start();
    loop.Run();
    return app.exec();
}
