#pragma once

#include "platform/SoundHeaders.h"

namespace Code {

// The frames of an MP3, without the tags between them, each of which may cost as much as the sound. The first one tells
// how many follow: else libraries guess it by how large they are. Empty when there are none, or fewer than that.
SoundParts FindMp3Sound(const FileBytes& file, qint64 from);

} // namespace Code
