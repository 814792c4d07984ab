// Shows every piece of the game's look on one page, and popups and screens with sample contents. With --pictures FOLDER
// it saves a picture of each, in Russian and in English, and ends. A game server runs along for those that need a
// player.

#include "devserver/GameServer.h"
#include "gallery/GalleryPlayer.h"
#include "platform/TemplateCache.h"
#include "ui/kit/Fonts.h"
#include "ui/screens/SafeAreaView.h"

#include <QCommandLineParser>
#include <QGuiApplication>
#include <QStandardPaths>

// Sets up the gallery's window with its QML types and fonts, starts a local game server and a
// player connected to it, and then either saves pictures and exits or stays open for browsing. The
// server comes before the player, who needs its addresses, and being declared first it is also
// destroyed after the player.
void qml_register_types_Platform();
void qml_register_types_Game();
void qml_register_types_Gallery();

int main(int argc, char** argv)
{
    QGuiApplication app(argc, argv);
    QCommandLineParser arguments;
    arguments.addHelpOption();
    arguments.addOption({"pictures", "Save a picture of each piece and screen there, and end.", "FOLDER"});
    arguments.addOption({"only", "Save only what is called so, or begins so.", "NAME"});
    arguments.addOption({"art", "Where the sample stories keep their pictures.", "FOLDER",
        app.applicationDirPath() + "/../../devserver/content/media/img"});
    arguments.addOption({"size", "The pictures' size.", "WIDTHxHEIGHT", "1080x1920"});
    arguments.addOption({"notch", "As on a device that covers so much of the window above and below.", "ABOVExBELOW"});
    // Ends the program itself after `--help` or an unknown option, so the code below sees only
    // options declared above.
    arguments.process(app);

    Code::KeepTemplatesOfBuild(QCoreApplication::applicationFilePath());
    // QML finds these types only once they are registered, so this precedes the gallery.
    qml_register_types_Platform();
    qml_register_types_Game();
    qml_register_types_Gallery();
    Code::RegisterFonts();
    Code::GalleryWindow gallery(arguments.value("art"));
    if (arguments.isSet("notch")) {
        // `80x40` covers 80 above and 40 below, and nothing at the sides. A lone `60` is both
        // first and last, so it counts for both.
        const auto covered = arguments.value("notch").split('x');
        Code::SafeAreaView::Pretend(gallery.Window(), {0, covered.first().toDouble(), 0, covered.last().toDouble()});
    }
    gallery.AddStage();
    // No application name is set here, so Qt names this folder after the executable.
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation));
    folder.mkpath(".");
    const Code::GameServer server({.players = folder.filePath("players")});
    Code::GalleryPlayer player(
        gallery, {.addresses = {server.Url(), server.Url(1), server.Url(2), server.Url(3), {server.ContentUrl()}},
                     .preferences = folder.filePath("player.json")});
    if (arguments.isSet("pictures")) {
        // The default gives 1080 wide and 1920 high; a single number gives a square. `only` is
        // empty when it isn't given, and is read just for saving pictures. This way returns
        // without entering the event loop below, with 1 if saving reports failure.
        const auto size = arguments.value("size").split('x');
        return gallery.SavePictures(
                   {size.first().toInt(), size.last().toInt()}, arguments.value("pictures"), arguments.value("only"))
                   ? 0
                   : 1;
    }
    gallery.Run();
    return app.exec();
}
