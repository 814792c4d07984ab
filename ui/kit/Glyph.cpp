#include "ui/kit/Glyph.h"

#include <QFile>
#include <QPainter>
#include <QSvgRenderer>

namespace Code {

void Glyph::Draw(QPainter& painter) const
{
    QFile file(":/Game/" + _name + ".svg");
    if (_name.isEmpty() || !file.open(QIODevice::ReadOnly))
        return;
    QByteArray drawing = file.readAll();
    if (_color.isValid())
        drawing.replace("#FBEFDD", _color.name().toLatin1());
    QSvgRenderer picture(drawing);
    picture.setAspectRatioMode(Qt::KeepAspectRatio);
    picture.render(&painter, boundingRect());
}

} // namespace Code
