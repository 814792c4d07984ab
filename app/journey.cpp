// lamplight-journey FILE [FOLDER]: plays the steps of a file through the game's window, with a server and a player of
// its own; pictures go to the folder. Exits 1 at the first step that fails, and says which.

#include "platform/Journey.h"
#include "core/Game.h"
#include "devserver/GameServer.h"
#include "platform/Log.h"

#include <QFile>
#include <QGuiApplication>
#include <QTemporaryDir>

#include <cstdio>

using namespace Code;

namespace {

ServerAddresses AddressesOf(const GameServer& server)
{
    return {server.Url(0), server.Url(1), server.Url(2), server.Url(3), {server.ContentUrl(0), server.ContentUrl(1)}};
}

} // namespace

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
    const QTemporaryDir home;
    qputenv("XDG_DATA_HOME", home.path().toUtf8());
    FrameLoop loop;
    GameServer server;
    Game game(AddressesOf(server));
    Journey journey(game.Window());
    journey.SavePicturesTo(arguments.value(2));
    journey.Handle("server", [&](const QString& command) {
        server.Control(command);
        return Finished();
    });

    game.Start();
    loop.Run();
    const auto played = journey.Play(steps.readAll());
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
