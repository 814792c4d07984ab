#pragma once

#include <QByteArray>
#include <QFileDevice>
#include <QString>

namespace Code {

// Both throw std::runtime_error, and may run on any thread.
QByteArray ReadFile(const QString& path);
// Whole or not at all: a reader never sees half of it.
void WriteFile(const QString& path, const QByteArray& bytes, QFileDevice::Permissions permissions = {});

} // namespace Code
