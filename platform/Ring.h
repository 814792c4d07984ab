#pragma once

#include "platform/Drawing.h"

#include <QColor>

namespace Code {

// A ring that is filled in part. It shows how much of something is done; when it turns it is a waiting sign, when it is
// full a mark.
class Ring : public Drawing
{
    Q_OBJECT
    Q_PROPERTY(double value READ Value WRITE SetValue NOTIFY valueChanged)
    Q_PROPERTY(double thickness READ Thickness WRITE SetThickness NOTIFY thicknessChanged)
    Q_PROPERTY(QColor color READ Color WRITE SetColor NOTIFY colorChanged)
    Q_PROPERTY(QColor track READ Track WRITE SetTrack NOTIFY trackChanged)
    QML_ELEMENT
public:
    using Drawing::Drawing;

    double Value() const { return _value; }
    void SetValue(double value) { Set(_value, std::clamp(value, 0., 1.), &Ring::valueChanged); }
    // As a part of the diameter.
    double Thickness() const { return _thickness; }
    void SetThickness(double thickness) { Set(_thickness, thickness, &Ring::thicknessChanged); }
    QColor Color() const { return _color; }
    void SetColor(QColor color) { Set(_color, color, &Ring::colorChanged); }
    QColor Track() const { return _track; }
    void SetTrack(QColor track) { Set(_track, track, &Ring::trackChanged); }

signals:
    void valueChanged();
    void thicknessChanged();
    void colorChanged();
    void trackChanged();

protected:
    void Draw(QPainter& painter) const override;

private:
    double _value = 1;
    double _thickness = 0.22;
    QColor _color = Qt::white;
    QColor _track = Qt::transparent;
};

} // namespace Code
