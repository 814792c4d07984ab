#pragma once

#include <QByteArray>
#include <QFile>
#include <QStringList>

#include <memory>
#include <stdexcept>

namespace Code {

// For paths that aren't the program's own, since a list or an archive names them: whether one stays below the folder
// that it counts from.
bool IsInside(const QString& path);
// The whole path. Throws std::runtime_error for one that doesn't, also if a link leads out; `root` itself may be one.
QString PathInside(const QString& root, const QString& path);

// A full disk, or a folder that is closed to this program.
struct WriteError : std::runtime_error
{
    explicit WriteError(const QString& path, const QString& why = {})
        : std::runtime_error(("can't write " + path + ": " + why).toStdString()), Path(path)
    {
    }
    const QString Path;
};

// For folders into which others write. Null for what isn't there and for what is no file: whoever reads a pipe may wait
// for ever.
std::unique_ptr<QFile> OpenFile(const QString& path);

// Both throw std::runtime_error, and may run on any thread.
QByteArray ReadFile(const QString& path);
// Whole or not at all: a reader never sees half of it. Throws WriteError.
void WriteFile(const QString& path, const QByteArray& bytes, QFileDevice::Permissions permissions = {});

// From now on nobody else on this machine can read what this program writes, nor look into these folders.
void KeepPrivate(const QStringList& folders);

} // namespace Code
