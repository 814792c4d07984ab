/*
 * Reads theme.json once, in the constructor, and turns it into a tree of property maps that QML
 * can bind to. Value picks the type of each entry by its shape and calls Group for nested objects,
 * which calls Value again for their members. The static helpers format numbers and colours and
 * answer questions about the screen; they don't use the loaded values.
 */
#include "ui/kit/Theme.h"

#include "platform/Label.h"
#include "platform/Layout.h"
#include "platform/Surface.h"
#include "ui/screens/UIScreenService.h"

#include <QEasingCurve>
#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QMetaEnum>

namespace Code {

namespace {

QVariant Surface(const QJsonObject& look)
{
    // A missing name or end yields an invalid QColor, not an error.
    const auto colour = [&](const char* name, int end) { return QColor(look[QLatin1String(name)][end].toString()); };
    return QVariant::fromValue(SurfaceLook{colour("fill", 0), colour("fill", 1), colour("edge", 0), colour("edge", 1),
        QColor(look["shadow"].toString()), look["blur"].toDouble(), look["drop"].toDouble()});
}

QVariant Text(const QJsonObject& look)
{
    return QVariant::fromValue(
        TextLook{look["family"].toString(), look["weight"].toInt(), look["size"].toInt(), look["line"].toDouble()});
}

QVariant Value(const QString& name, const QJsonValue& value, QObject* owner);

QVariant Group(const QJsonObject& members, QObject* owner)
{
    // Each map is owned by the one above it, so the whole tree goes with the Theme.
    auto* group = new QQmlPropertyMap(owner);
    for (auto member = members.begin(); member != members.end(); ++member)
        group->insert(member.key(), Value(member.key(), member.value(), group));
    return QVariant::fromValue(group);
}

QVariant Value(const QString& name, const QJsonValue& value, QObject* owner)
{
    // Anything but an object turns into an empty one here, so both key checks fail and it falls
    // through to the plain values below.
    if (const auto object = value.toObject(); object.contains("fill"))
        return Surface(object);
    else if (object.contains("family"))
        return Text(object);
    else if (value.isObject())
        return Group(object, owner);
    const QString text = value.toString();
    // Easings are written as enum keys, such as "OutCubic", and become the enum's number; an
    // unknown key gives -1.
    if (name == "easing")
        return QMetaEnum::fromType<QEasingCurve::Type>().keyToValue(text.toLatin1());
    if (text.startsWith('#'))
        return QColor(text);
    return value.toVariant();
}

} // namespace

// Passing `this` lets the map use Theme's own meta-object; without it QML wouldn't see the
// invokable methods.
Theme::Theme(QObject* parent) : QQmlPropertyMap(this, parent)
{
    QFile file(":/Game/theme.json");
    file.open(QIODevice::ReadOnly);
    const auto values = QJsonDocument::fromJson(file.readAll()).object();
    for (auto value = values.begin(); value != values.end(); ++value)
        insert(value.key(), Value(value.key(), value.value(), this));
}

QString Theme::figure(double number)
{
    constexpr QChar minus(0x2212), thinSpace(0x2009);
    QString digits = QString::number(qRound64(std::abs(number)));
    // Goes from the right so that positions still to come don't shift: 1234567 gets a space at 4,
    // then at 1, and reads 1 234 567.
    for (auto at = digits.size() - 3; at > 0; at -= 3)
        digits.insert(at, thinSpace);
    // The limit matches the rounding: -0.5 becomes −1, while -0.4 is a plain 0 without a minus.
    return number <= -0.5 ? minus + digits : digits;
}

QColor Theme::faded(QColor colour, double alpha)
{
    // Multiplies with the alpha already there: 0.8 faded by 0.5 gives 0.4.
    colour.setAlphaF(float(alpha * colour.alphaF()));
    return colour;
}

bool Theme::isWide(double width, double height)
{
    return UIScreenService::IsWideScreen({width, height});
}

double Theme::pixelsPerUnit(const QQuickItem* item)
{
    // An item outside a window has no screen to measure, so it counts one pixel per unit.
    return item->window() ? PixelsPerUnit(*item) : 1;
}

} // namespace Code
