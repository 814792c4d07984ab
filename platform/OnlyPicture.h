#pragma once

#include <QByteArray>
#include <QColorTransform>
#include <QRect>

#include <optional>

namespace Code {

// What is left of a WebP, a PNG or a JPEG for its decoder, which would unpack or compare whatever else stands in the
// file, and what the file says of it.
struct OnlyPicture
{
    const char* format = "";
    QByteArray bytes = {};
    QByteArray profile = {}; // tells what its colours are, where that isn't sRGB
    int bytesOfPixel = 8;    // which each takes at most while a PNG or a JPEG is decoded and turned
    // How it is to be turned, from 1 (it stands) to 8, as cameras count: they write it as they were held.
    int turn = 1;
    // Some encoders leave out what is transparent all around. Then the picture belongs there, on a sheet of that size.
    QRect place = {};
    QSize sheet = {};
};

// From any thread; throws ImageError.
OnlyPicture OnlyPictureOf(const QByteArray& file);

// Makes sRGB of the colours that a profile tells of. Null when it can't be read, such as those of printers.
std::optional<QColorTransform> ToScreen(const QByteArray& profile);

// Behind its last row a PNG may go on for a gigabyte, which would be unpacked, too: then this throws ImageError.
void CheckRows(QByteArrayView png, QSize whole);

} // namespace Code
