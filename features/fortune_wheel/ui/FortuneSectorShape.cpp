/*
 * Draws one slice of the wheel as a piece of a ring around the tip, filled with light that spreads
 * from there and outlined by the edge.
 */
#include "features/fortune_wheel/ui/FortuneSectorShape.h"

#include <QPainter>
#include <QPainterPath>

namespace Code {

namespace {

QRectF Square(QPointF middle, double radius)
{
    return {middle - QPointF(radius, radius), QSizeF(radius, radius) * 2};
}

} // namespace

void FortuneSectorShape::Draw(QPainter& painter) const
{
    const QPointF tip(width() / 2, height());
    // With 8 sectors the angle is 45 and the first 67.5, so the slice reaches from 67.5 to 112.5
    // degrees, upright. Half the edge's width is left free for the outline.
    const double radius = height() - _edgeWidth / 2, angle = 360. / _sectors, first = 90 - angle / 2;
    QPainterPath slice;
    slice.arcMoveTo(Square(tip, _hub), first + angle);
    slice.arcTo(Square(tip, _hub), first + angle, -angle);
    slice.arcTo(Square(tip, radius), first, angle);
    slice.closeSubpath();

    QRadialGradient light(tip, radius);
    light.setColorAt(0.25, _color.darker(180));
    light.setColorAt(0.68, _color);
    light.setColorAt(1, _color.darker(130));
    painter.setBrush(light);
    painter.setPen(QPen(_edge, _edgeWidth, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPath(slice);
}

} // namespace Code
