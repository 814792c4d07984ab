/*
 * Finds an icon's SVG in the resources by name, recolours its text if a colour is set, and renders
 * it to fit the item. The file is read anew at each draw.
 */
#include "ui/kit/Glyph.h"

#include <QFile>
#include <QPainter>
#include <QQmlInfo>
#include <QSvgRenderer>

namespace Code {

namespace {
QString FileOf(const QString& icon)
{
    return ":/Game/" + icon + ".svg";
}
} // namespace

void Glyph::SetName(const QString& name)
{
    Set(_name, name, &Glyph::nameChanged);
    if (!name.isEmpty() && !QFile::exists(FileOf(name)))
        qmlWarning(this) << "There is no icon \"" << name << '"';
}

void Glyph::Draw(QPainter& painter) const
{
    QFile file(FileOf(_name));
    // Draws nothing without a complaint, since SetName has already warned of a missing file.
    if (_name.isEmpty() || !file.open(QIODevice::ReadOnly))
        return;
    QByteArray drawing = file.readAll();
    // An unset colour is invalid and leaves the drawing as stored. The match is exact, including
    // upper case, so any other colour in the file stays.
    if (_color.isValid())
        drawing.replace("#FBEFDD", _color.name().toLatin1());
    QSvgRenderer picture(drawing);
    picture.setAspectRatioMode(Qt::KeepAspectRatio);
    picture.render(&painter, boundingRect());
}

} // namespace Code
