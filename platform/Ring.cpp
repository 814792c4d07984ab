/*
 * Draws the track as a full circle and the value as an arc over it.
 */
#include "platform/Ring.h"

#include <QPainter>

namespace Code {

void Ring::Draw(QPainter& painter) const
{
    const double diameter = std::min(width(), height()) - 2, stroke = diameter * _thickness;
    QRectF middle(0, 0, diameter - stroke, diameter - stroke);
    middle.moveCenter(boundingRect().center());
    painter.setPen(QPen(_track, stroke));
    painter.drawEllipse(middle);
    // Round caps would leave a dot even at zero.
    if (_value <= 0)
        return;
    painter.setPen(QPen(_color, stroke, Qt::SolidLine, Qt::RoundCap));
    // Qt counts sixteenths of a degree, counter-clockwise from three o'clock; a value of 0.25
    // spans -1440.
    constexpr int fromTheTop = 90 * 16, clockwise = -360 * 16;
    painter.drawArc(middle, fromTheTop, int(clockwise * _value));
}

} // namespace Code
