// Shows every piece of the game's look on one page. With --pictures FOLDER it saves a picture of each part, in Russian
// and in English, and ends.

#include "ui/kit/Fonts.h"

#include <QCommandLineParser>
#include <QDir>
#include <QGuiApplication>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickView>

void qml_register_types_Platform();
void qml_register_types_Game();

namespace {

bool SavePictures(QQuickView& view, const QDir& folder)
{
    auto& page = *view.rootObject();
    bool allSaved = folder.mkpath(".");
    for (const QString language : {"ru", "en"}) {
        page.setProperty("russian", language == "ru");
        for (auto* part : page.property("parts").value<QQuickItem*>()->childItems()) {
            QMetaObject::invokeMethod(&page, "scrollTo", Q_ARG(QVariant, QVariant::fromValue(part)));
            QCoreApplication::processEvents();
            const int margin = 24, height = int(part->height()) + 2 * margin;
            const QImage picture = view.grabWindow().copy(0, 0, view.width(), height);
            allSaved &= picture.save(folder.filePath(part->objectName() + "_" + language + ".png"));
        }
    }
    return allSaved;
}

} // namespace

int main(int argc, char** argv)
{
    QGuiApplication app(argc, argv);
    QCommandLineParser arguments;
    arguments.addHelpOption();
    arguments.addOption({"pictures", "Save a picture of each part there, and end.", "folder"});
    arguments.process(app);

    qml_register_types_Platform();
    qml_register_types_Game();
    Code::RegisterFonts();
    QQuickView view;
    view.engine()->addImportPath("qrc:/");
    view.setResizeMode(QQuickView::SizeRootObjectToView);
    view.setSource(QUrl("qrc:/Game/Gallery.qml"));
    if (view.status() != QQuickView::Ready)
        return 1;
    if (arguments.isSet("pictures")) {
        view.resize(1080, 1920);
        view.show();
        return SavePictures(view, QDir(arguments.value("pictures"))) ? 0 : 1;
    }
    view.resize(540, 960);
    view.show();
    return app.exec();
}
