#pragma once

#include "platform/FrameLoop.h"

#include <QFile>

#include <memory>

namespace Code {

// Keeps other copies of the tool from working on `path` as long as the result lives. Throws when another copy does.
std::unique_ptr<QFile> TakeLock(const QString& path, const QString& refusal = {});
// The same, but first waits until another copy is done. Throws when that takes longer than `patience`.
Task<std::shared_ptr<QFile>> WaitForLock(QString path, Seconds patience, std::stop_token token);

// The same for a worker.
std::unique_ptr<QFile> WaitForLockOnWorker(const QString& path, std::chrono::seconds patience);

} // namespace Code
