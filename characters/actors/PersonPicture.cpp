/*
 * Cuts a layer down to the rectangle in which something is visible, and paints such cuttings over
 * each other into one picture. Trim keeps the cutting's place and the size of the whole, and
 * ComposePerson needs both to put it back at any target size.
 */
#include "characters/actors/PersonPicture.h"

#include "platform/Images.h"

#include <QPainter>

namespace Code {

namespace {

// Takes a pixel as seen when its 32-bit value isn't 0, so Trim checks the format first. In a blank
// picture right and bottom stay -1, which makes the rectangle invalid.
QRect FindOpaquePart(const QImage& image)
{
    int left = image.width(), right = -1, top = image.height(), bottom = -1;
    for (int y = 0; y < image.height(); ++y) {
        const auto* line = reinterpret_cast<const quint32*>(image.constScanLine(y));
        const auto* end = line + image.width();
        const auto isSeen = [](quint32 pixel) { return pixel != 0; };
        const auto* first = std::find_if(line, end, isSeen);
        if (first == end)
            continue;
        top = std::min(top, y);
        bottom = y;
        left = std::min(left, int(first - line));
        const auto last = std::find_if(std::reverse_iterator(end), std::reverse_iterator(first), isSeen);
        // base() is one past the last seen pixel: with pixels 2 to 5 seen it is at 6, and right
        // becomes 5.
        right = std::max(right, int(last.base() - line) - 1);
    }
    return {QPoint(left, top), QPoint(right, bottom)};
}

} // namespace

PersonLayer Trim(const QImage& whole)
{
    if (whole.format() != QuickestToDraw(true))
        return {whole, {}, whole.size()};
    const QRect part = FindOpaquePart(whole);
    const QRect kept = part.isValid() ? part : QRect(0, 0, 1, 1); // an empty one is there all the same
    const QImage copy = kept == whole.rect() ? QImage() : CopyPart(whole, kept);
    return copy.isNull() ? PersonLayer{whole, {}, whole.size()} : PersonLayer{copy, kept.topLeft(), whole.size()};
}

QImage ComposePerson(const std::vector<PersonLayer>& layers, QSize size)
{
    QImage person(size, QuickestToDraw(true));
    person.fill(Qt::transparent);
    QPainter painter(&person);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    for (const auto& [image, place, whole] : layers) {
        const double across = double(size.width()) / whole.width(), down = double(size.height()) / whole.height();
        painter.drawImage(
            QRectF(place.x() * across, place.y() * down, image.width() * across, image.height() * down), image);
    }
    return person;
}

} // namespace Code
