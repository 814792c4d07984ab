#pragma once

#include "platform/FrameLoop.h"

#include <QLockFile>

#include <memory>

namespace Code {

// Between copies of the tool that work in the same folder. What a killed one has left behind doesn't count. Throws when
// another holds it longer than that.
std::unique_ptr<QLockFile> TakeLock(const QString& path, Seconds patience);

} // namespace Code
