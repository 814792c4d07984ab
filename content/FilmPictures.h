#pragma once

#include <QByteArray>

#include <functional>

namespace Code {

// What one picture of a film says of itself. The film's tables may say something else.
struct FilmPicture
{
    qint64 pixels = 0;    // 0 when it is as large as a former one
    bool isWhole = false; // else it only changes former ones
    QByteArray end = {};  // belongs behind it, so that a player doesn't look there for further pictures
};

// Reads pictures of VP8, VP9 or H.264, by the names that Matroska has for them. Empty for all others, and for H.264
// without its head ("avcC").
std::function<FilmPicture(QByteArrayView)> ReaderOfPictures(QByteArrayView kind, QByteArrayView head);

} // namespace Code
