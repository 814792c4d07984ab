#include "platform/Log.h"

#include <QGuiApplication>

#include <gmock/gmock.h>

void qml_register_types_Platform();
void qml_register_types_Game();

int main(int argc, char** argv)
{
    testing::InitGoogleMock(&argc, argv);
    QGuiApplication app(argc, argv);
    qml_register_types_Platform();
    qml_register_types_Game();
    return RUN_ALL_TESTS();
}
