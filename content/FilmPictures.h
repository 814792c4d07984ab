#pragma once

#include <QByteArray>
#include <QSize>

#include <functional>

namespace Code {

// One picture of a film, as players get it.
struct FilmPicture
{
    QByteArray bytes = {};
    qint64 pixels = 0;    // 0 when it is as large as a former one
    bool isWhole = false; // else it only changes former ones
    int hidden = 0;       // how many more it has that are never shown, than shown ones
};

// What a player needs before the first picture, and how to read each. Only what the pictures say themselves counts: the
// film's tables may say something else.
struct FilmReader
{
    QByteArray head = {};
    std::function<FilmPicture(QByteArrayView)> read = {};
    QSize pixel{1, 1}; // the shape of each
    // Brightness takes all values of a byte. Players forget that where nothing else is told of the colours.
    bool isFullRange = false;
};

// For VP8, VP9 and H.264, by the names that Matroska has for them. Empty for all others, and for H.264 without its head
// ("avcC").
FilmReader ReaderOfPictures(QByteArrayView kind, QByteArrayView head);

} // namespace Code
