#include "platform/Log.h"

#include <QGuiApplication>
#include <QTemporaryDir>

#include <gmock/gmock.h>

void qml_register_types_Platform();
void qml_register_types_Game();

int main(int argc, char** argv)
{
    testing::InitGoogleMock(&argc, argv);
    QGuiApplication app(argc, argv);
    app.setQuitOnLastWindowClosed(false); // tests close many
    const QTemporaryDir data; // the developer's own game stays as it is
    qputenv("XDG_DATA_HOME", data.path().toUtf8());
    qml_register_types_Platform();
    qml_register_types_Game();
    return RUN_ALL_TESTS();
}
