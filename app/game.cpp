#include "core/Game.h"
#include "platform/Log.h"

#include <QGuiApplication>

using namespace Code;

int main(int argc, char** argv)
{
    QGuiApplication app(argc, argv);
    app.setApplicationName("lamplight");
    Log::CaptureQt();
    FrameLoop loop;
    Game game;
    game.Start();
    loop.Run();
    return app.exec();
}
