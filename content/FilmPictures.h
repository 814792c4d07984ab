#pragma once

#include <QByteArray>

namespace Code {

// How many pixels a film's picture has by its own word, whatever the film says. 0 where it says nothing of it: it is as
// large as one before it.
qint64 PixelsOfVp8(QByteArrayView picture);
// One that is shown may bring others along; the largest counts.
qint64 PixelsOfVp9(QByteArrayView pictures);

// Of H.264 the head ("avcC") says it, or a piece among the pictures. Each piece has its size in front.
class H264Film
{
public:
    explicit H264Film(QByteArrayView head);
    qint64 PixelsOfHead() const { return _pixels; }
    qint64 PixelsOf(QByteArrayView picture) const;

private:
    int _bytesOfSize = 4;
    qint64 _pixels = 0;
};

} // namespace Code
