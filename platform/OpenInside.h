#pragma once

#include <QFile>

#include <memory>

namespace Code {

// Where the file or folder lies that is open, whatever takes its name meanwhile.
QString PlaceOf(const QFile& entry);

// For folders into which others write: they may make links in them at any moment. Null for what isn't there, for what
// is no file, and for what lies elsewhere. `root` itself may be a link.
std::unique_ptr<QFile> OpenInside(const QString& root, const QString& path);

} // namespace Code
