#pragma once

#include "platform/SoundHeaders.h"

namespace Code {

// The pages of the first sound. A few bytes may announce more than any sound needs, and take minutes, or end the
// program. Empty when there is no such sound, or a part of it is missing.
SoundParts FindOggSound(const FileBytes& file, qint64 from);

} // namespace Code
