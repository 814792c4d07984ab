#pragma once

#include <QFile>

#include <memory>

namespace Code {

// Locks a file for whoever keeps the result; null while somebody else has it. The lock of a process that was killed
// ends at once. Where the file can't be written there is no lock, and everybody gets a result.
std::unique_ptr<QFile> TryLock(const QString& path);

} // namespace Code
