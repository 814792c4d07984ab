#pragma once

#include <QQmlPropertyMap>
#include <QQuickItem>
#include <QtQml/qqmlregistration.h>

namespace Code {

// Every value of the game's look, by the names of theme.json: `Theme.colour.lamp`, `Theme.surface.panel`,
// `Theme.type.title`, `Theme.motion.press.ms`.
class Theme : public QQmlPropertyMap
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    explicit Theme(QObject* parent = nullptr);

    // A number as the player reads it: 1 990, −5.
    Q_INVOKABLE static QString figure(double number);
    // The same colour, less visible.
    Q_INVOKABLE static QColor faded(QColor colour, double alpha);
    // Of a screen, or what fills one.
    Q_INVOKABLE static bool isWide(double width, double height);
    // Of the screen, for one unit of the item: no picture drawn aside needs more.
    Q_INVOKABLE static double pixelsPerUnit(const QQuickItem* item);
};

} // namespace Code
