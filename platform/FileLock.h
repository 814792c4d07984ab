#pragma once

#include <QFile>

#include <memory>

namespace Code {

// Holds a file for its owner alone; a process that was killed lets go of it at once. Null while another one has it.
// Where no file can be written nobody holds it.
std::unique_ptr<QFile> TryLock(const QString& path);

} // namespace Code
