#pragma once

#include "platform/Drawing.h"

#include <QColor>

namespace Code {

// One of the game's icons by its name (`donut`, `back`). It is drawn in cream and may take another colour; what has
// colours of its own, such as the currencies, keeps them.
class Glyph : public Drawing
{
    Q_OBJECT
    Q_PROPERTY(QString name READ Name WRITE SetName NOTIFY nameChanged)
    Q_PROPERTY(QColor color READ Color WRITE SetColor NOTIFY colorChanged)
    QML_ELEMENT
public:
    using Drawing::Drawing;

    QString Name() const { return _name; }
    void SetName(const QString& name);
    QColor Color() const { return _color; }
    void SetColor(const QColor& color) { Set(_color, color, &Glyph::colorChanged); }

signals:
    void nameChanged();
    void colorChanged();

protected:
    void Draw(QPainter& painter) const override;

private:
    QString _name;
    QColor _color;
};

} // namespace Code
