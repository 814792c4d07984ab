#pragma once

#include <QByteArray>
#include <QFileDevice>
#include <QStringList>

namespace Code {

// For paths that aren't the program's own, since a list or an archive names them: whether one stays below the folder
// that it counts from.
bool IsInside(const QString& path);
// The whole path. Throws std::runtime_error for one that doesn't.
QString PathInside(const QString& root, const QString& path);

// Both throw std::runtime_error, and may run on any thread.
QByteArray ReadFile(const QString& path);
// Whole or not at all: a reader never sees half of it.
void WriteFile(const QString& path, const QByteArray& bytes, QFileDevice::Permissions permissions = {});

// From now on nobody else on this machine can read what this program writes, nor look into these folders.
void KeepPrivate(const QStringList& folders);

} // namespace Code
