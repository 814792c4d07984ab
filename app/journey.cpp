// lamplight-journey FILE [FOLDER]: plays the steps of a file through the game's window, with a server and a player of
// its own; pictures go to the folder. Exits 1 at the first step that fails, and says which.

#include "platform/Log.h"
#include "tests/support/PlayedGame.h"

#include <QFile>
#include <QGuiApplication>

#include <cstdio>

using namespace Code;

int main(int argc, char** argv)
{
    QGuiApplication app(argc, argv);
    app.setApplicationName("lamplight-journey");
    const auto arguments = app.arguments();
    QFile steps(arguments.value(1));
    if (!steps.open(QFile::ReadOnly)) {
        std::fprintf(stderr, "usage: lamplight-journey FILE [FOLDER]\n");
        return 2;
    }

    Log::CaptureQt();
    FrameLoop loop;
    PlayedGame game;
    game.Journey().SavePicturesTo(arguments.value(2));
    game.Open();
    loop.Run();
    const auto played = game.Journey().Play(steps.readAll());
    played.WhenDone([&] { loop.Post([&] { app.quit(); }); });
    app.exec();
    loop.Stop();
    try {
        played.Result();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s, %s\n", qUtf8Printable(steps.fileName()), error.what());
        return 1;
    }
}
