#pragma once

#include "platform/FrameLoop.h"

#include <QFile>

#include <memory>

namespace Code {

// Between copies of the tool that work in the same folder. Throws when another holds it longer than that.
std::unique_ptr<QFile> TakeLock(const QString& path, Seconds patience);

} // namespace Code
