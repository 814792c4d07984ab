#pragma once

#include <QByteArray>

#include <functional>
#include <vector>

namespace Code {

// How many pixels a film's pictures have. Only the pictures themselves are asked: the film's tables may say something
// else.
class FilmPictures
{
public:
    // Says how the pictures are packed, by the name that an MP4 or a WebM gives it. False for anything but VP8, VP9 and
    // H.264, which needs its head ("avcC"). An MP4 may mix several kinds.
    bool AddKind(QByteArrayView name, QByteArrayView head);
    bool IsEmpty() const { return _kinds.empty(); }
    void Look(QByteArrayView picture);
    qint64 Pixels() const { return _pixels; } // of the largest one

private:
    std::vector<std::function<qint64(QByteArrayView)>> _kinds;
    qint64 _pixels = 0;
};

} // namespace Code
