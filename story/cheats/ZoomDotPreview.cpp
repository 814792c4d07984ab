/*
 * Holds the picture and the dot's place for QML, and hides itself when there is no picture.
 */
#include "story/cheats/ZoomDotPreview.h"

#include "platform/Log.h"

namespace Code {

void ZoomDotPreview::Init(const QImage& picture)
{
    _picture = picture;
    _point = {};
    SetActive(!picture.isNull());
    emit changed();
}

void ZoomDotPreview::place(const QString& horizontal, const QString& vertical)
{
    // Both texts are parsed before anything is stored, so "5" with "abc" changes nothing, while
    // "5" with "-250" gives (5, -100).
    bool isRight = false, isUp = false;
    const QPoint point(horizontal.toInt(&isRight), vertical.toInt(&isUp));
    if (!isRight || !isUp)
        return Log::Error("A place consists of two whole numbers");
    _point = {std::clamp(point.x(), -100, 100), std::clamp(point.y(), -100, 100)};
    emit changed();
}

} // namespace Code
