#pragma once

#include <QQuickItem>
#include <QtQml/qqml.h>

namespace Code {

// What is typed into, and the button that sends it, stay above a phone's keyboard: the whole screen is lifted as far as
// it takes. Templates only name the button:
//
//     TextField { AboveKeyboard.button: save }
class AboveKeyboard : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* button MEMBER Button)
    QML_ELEMENT
    QML_UNCREATABLE("")
    QML_ATTACHED(AboveKeyboard)
public:
    using QObject::QObject;
    static AboveKeyboard* qmlAttachedProperties(QObject* field) { return new AboveKeyboard(field); }

    // How far a screen has to stand above its place, where it is lifted by so much now. In its own units.
    static double Lift(const QQuickItem& screen, double now);

    QPointer<QQuickItem> Button;
};

} // namespace Code
