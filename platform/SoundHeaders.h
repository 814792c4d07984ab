#pragma once

#include <QByteArray>

namespace Code {

// What libraries are given of a file: one sound in MP3, WAV, FLAC, Vorbis or Opus, as encoders write it, without tags,
// covers and whatever else stands around it. Empty when there is no such sound, or a part of it is missing.
QByteArray FindSound(const QByteArray& file);

} // namespace Code
