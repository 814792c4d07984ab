#pragma once

#include <QFile>

#include <memory>

namespace Code {

// The path at which an open file or folder really lies, even if something else has taken its name meanwhile.
QString PlaceOf(const QFile& entry);

// Opens a file below `root` for reading, in folders into which others write: they may make links there at any moment.
// Null for what isn't there, for what is no file, and for what lies outside `root`, which itself may be a link.
std::unique_ptr<QFile> OpenInside(const QString& root, const QString& path);

} // namespace Code
