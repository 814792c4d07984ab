#pragma once

#include "platform/Drawing.h"

#include <QColor>

namespace Code {

// A slice of the wheel's disc, brightest in its middle. Its tip, the disc's middle, lies at the lower edge.
class FortuneSectorShape : public Drawing
{
    Q_OBJECT
    Q_PROPERTY(int sectors MEMBER _sectors) // on the whole disc
    Q_PROPERTY(QColor color READ Color WRITE SetColor NOTIFY colorChanged)
    Q_PROPERTY(QColor edge MEMBER _edge)
    Q_PROPERTY(double edgeWidth MEMBER _edgeWidth)
    Q_PROPERTY(double hub MEMBER _hub) // the radius at which it begins
    QML_ELEMENT
public:
    using Drawing::Drawing;

    QColor Color() const { return _color; }
    void SetColor(const QColor& color) { Set(_color, color, &FortuneSectorShape::colorChanged); }

signals:
    void colorChanged();

protected:
    void Draw(QPainter& painter) const override;

private:
    int _sectors = 8;
    QColor _color;
    QColor _edge;
    double _edgeWidth = 0;
    double _hub = 0;
};

} // namespace Code
