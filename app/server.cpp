/*
 * Runs the game server as a program of its own. It reads the options, refuses a content folder
 * without stories or a port that isn't one, then starts GameServer, prints where it can be reached
 * and stays in the event loop. Failures end with a message and the exit code 1.
 */
#include "devserver/GameServer.h"
#include "platform/Files.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QDir>
#include <QStandardPaths>

#include <cstdio>

using namespace Code;

int main(int argc, char** argv)
{
    QCoreApplication app(argc, argv);
    QCommandLineParser parser;
    parser.setApplicationDescription("The local game server.");
    parser.addHelpOption();
    parser.addPositionalArgument("PORT", "8080 by default; the mirrors take the next ones.", "[PORT]");
    const auto usual = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/players";
    parser.addOption({"players", "The folder of the players' files.", "FOLDER", usual});
    parser.addOption({"content", "The stories that it serves; by default the sample ones.", "FOLDER"});
    const auto bundles = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/lamplight/bundles";
    parser.addOption({"bundles", "Where the content builder publishes.", "FOLDER", bundles});
    parser.process(app);

    // Without the option the path is empty, and QDir takes that for the current folder; isSet
    // keeps that folder from being judged.
    if (const QDir content(parser.value("content")); parser.isSet("content") && !content.exists("api/Data")) {
        std::fprintf(
            stderr, "There are no stories in %s: api/Data is missing\n", qUtf8Printable(content.absolutePath()));
        return 1;
    }
    bool isPort = true;
    // toUShort clears the flag for words and for numbers above 65535, such as 70000. showHelp then
    // prints the usage and exits, so the code below has a valid number.
    const auto port = parser.positionalArguments().value(0, "8080").toUShort(&isPort);
    if (!isPort)
        parser.showHelp(1);

    KeepPrivate({QStandardPaths::writableLocation(QStandardPaths::AppDataLocation)}); // players' files hold their keys
    FrameLoop loop;
    loop.Run();
    try {
        const GameServer server({.port = port,
            .players = parser.value("players"),
            .content = parser.value("content"),
            .bundles = parser.value("bundles")});
        std::printf("The game server:   %s\n", qUtf8Printable(server.Url()));
        // Starts from 1 because Url() has been printed above.
        for (int i = 1; i < GameServer::Addresses; ++i)
            std::printf("  also at          %s\n", qUtf8Printable(server.Url(i)));
        std::printf("Players' files in  %s\n", qUtf8Printable(QDir(parser.value("players")).absolutePath()));
        std::printf("What it can be told:  curl -d help %s\n", qUtf8Printable(server.ControlUrl()));
        // Into a pipe or a file the output is buffered, and exec may not return for hours, so the
        // addresses would stay unseen without this.
        std::fflush(stdout);
        return app.exec();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
