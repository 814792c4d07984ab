#pragma once

#include <QByteArray>
#include <QFile>
#include <QStringList>

#include <memory>
#include <stdexcept>

namespace Code {

// Whether a path stays below the folder that it starts from. For paths that a list or an archive names, and not the
// program itself.
bool IsInside(const QString& path);
// The path below `root`, whole. Throws std::runtime_error for one that leads out of it, also by a link; `root` itself
// may be a link.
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

// Opens a file for reading, in folders into which others write. Null for what isn't there and for what is no file:
// whoever reads a pipe may wait for ever.
std::unique_ptr<QFile> OpenFile(const QString& path);

// Both throw std::runtime_error, and may run on any thread.
QByteArray ReadFile(const QString& path);
// Writes the file whole or not at all: a reader never sees half of it. Throws WriteError.
void WriteFile(const QString& path, const QByteArray& bytes, QFileDevice::Permissions permissions = {});

// Puts a file that is whole into the place of another one, so that no failure of the machine leaves half of it there.
// Throws WriteError.
void RenameFile(const QString& from, const QString& to);

// From now on nobody else on this machine can read what this program writes, nor look into these folders.
void KeepPrivate(const QStringList& folders);

} // namespace Code
