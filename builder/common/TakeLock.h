#pragma once

#include "platform/FrameLoop.h"

#include <QFile>

#include <memory>

namespace Code {

// Between copies of the tool that work in the same folder. Throws when another holds it.
std::unique_ptr<QFile> TakeLock(const QString& path);
// Throws when another holds it longer than that.
Task<std::shared_ptr<QFile>> WaitForLock(QString path, Seconds patience, std::stop_token token);

} // namespace Code
