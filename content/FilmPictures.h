#pragma once

#include <QByteArray>

#include <functional>
#include <vector>

namespace Code {

// How many pixels a film's pictures have by their own word, whatever the film says.
class FilmPictures
{
public:
    // By the name that an MP4 or a WebM gives it. False when it is none of VP8, VP9 and H.264, which needs its head
    // ("avcC"). An MP4 may mix several.
    bool AddKind(QByteArrayView name, QByteArrayView head);
    bool IsEmpty() const { return _kinds.empty(); }
    void Look(QByteArrayView picture);
    qint64 Pixels() const { return _pixels; } // of the largest one

private:
    std::vector<std::function<qint64(QByteArrayView)>> _kinds;
    qint64 _pixels = 0;
};

} // namespace Code
