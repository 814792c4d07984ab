#include "platform/Files.h"

#include <QSaveFile>

#include <stdexcept>

namespace Code {

QByteArray ReadFile(const QString& path)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        throw std::runtime_error(("can't read " + path + ": " + file.errorString()).toStdString());
    return file.readAll();
}

void WriteFile(const QString& path, const QByteArray& bytes, QFileDevice::Permissions permissions)
{
    QSaveFile file(path);
    // Without the flush a full disk goes unnoticed, and an empty file takes the old one's place.
    if (!file.open(QFile::WriteOnly) || (permissions && !file.setPermissions(permissions)) ||
        file.write(bytes) != bytes.size() || !file.flush() || !file.commit())
        throw std::runtime_error(("can't write " + path + ": " + file.errorString()).toStdString());
}

} // namespace Code
