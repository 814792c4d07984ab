// A window with one button: what any Qt Quick program needs before its first picture.

#include <QGuiApplication>
#include <QQmlApplicationEngine>

int main(int argc, char** argv)
{
    QGuiApplication app(argc, argv);
    QQmlApplicationEngine engine;
    engine.loadData(R"(
        import QtQuick
        import QtQuick.Controls
        Window { visible: true; width: 540; height: 960; Button { anchors.centerIn: parent; text: "Start" } })");
    return app.exec();
}
