// Shows every piece of the game's look on one page, and popups and screens with sample contents. With --pictures FOLDER
// it saves a picture of each, in Russian and in English, and ends.

#include "ui/GalleryWindow.h"
#include "ui/kit/Fonts.h"

#include <QCommandLineParser>
#include <QGuiApplication>

void qml_register_types_Platform();
void qml_register_types_Game();

int main(int argc, char** argv)
{
    QGuiApplication app(argc, argv);
    QCommandLineParser arguments;
    arguments.addHelpOption();
    arguments.addOption({"pictures", "Save a picture of each piece and screen there, and end.", "FOLDER"});
    arguments.addOption({"art", "Where the sample stories keep their pictures.", "FOLDER",
        app.applicationDirPath() + "/../../devserver/content/media/img"});
    arguments.process(app);

    qml_register_types_Platform();
    qml_register_types_Game();
    Code::RegisterFonts();
    Code::GalleryWindow gallery(arguments.value("art"));
    if (arguments.isSet("pictures"))
        return gallery.SavePictures({1080, 1920}, arguments.value("pictures")) ? 0 : 1;
    gallery.Run();
    return app.exec();
}
