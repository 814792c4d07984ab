/*
 * Checks that relative paths stay in their folder, and reads, replaces and closes off files on
 * disk. PathInside judges a path first by its text, then by where its links lead. RenameFile goes
 * through OpenFile, so it moves regular files only. Failures show as null, std::runtime_error or
 * WriteError, depending on the function; KeepPrivate reports none.
 */
#include "platform/Files.h"

#include "platform/DeviceRoom.h"

#include <QDir>
#include <QSaveFile>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstring>

namespace Code {

namespace {

// Follows all links. A file that isn't there yet lies where its folder does, unless its name is that of a broken link.
bool LiesIn(const QString& root, const QString& path)
{
    const QFileInfo entry(path);
    if (!entry.exists())
        return !entry.isSymbolicLink() && LiesIn(root, entry.path());
    // The slashes at the ends keep /data/ab from counting as inside /data/a, and let the root
    // count as inside itself.
    return (entry.canonicalFilePath() + '/').startsWith(QFileInfo(root).canonicalFilePath() + '/');
}

} // namespace

bool IsInside(const QString& path)
{
    const auto clean = QDir::cleanPath(path);
    // For example a/../b is cleaned to b and passes, while a/../../b becomes ../b and is refused.
    return !clean.isEmpty() && clean != "." && clean != ".." && !clean.startsWith("../") &&
           !QDir::isAbsolutePath(clean) && !path.contains('\\');
}

QString PathInside(const QString& root, const QString& path)
{
    const auto whole = root + '/' + path;
    if (!IsInside(path) || !LiesIn(root, whole))
        throw std::runtime_error(("not a path inside " + root + ": " + path).toStdString());
    return whole;
}

std::unique_ptr<QFile> OpenFile(const QString& path)
{
    // O_NONBLOCK makes open return at once for a pipe that nobody writes to; the S_ISREG test on
    // the open handle then turns it down.
    const int handle = open(QFile::encodeName(path).constData(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    auto file = std::make_unique<QFile>();
    struct stat about = {};
    const bool isFile = handle >= 0 && file->open(handle, QFile::ReadOnly, QFile::AutoCloseHandle) &&
                        fstat(handle, &about) == 0 && S_ISREG(about.st_mode);
    if (!isFile)
        return nullptr;
    DeviceRoom::Hold(*file);
    return file;
}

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
    const bool isOpen = file.open(QFile::WriteOnly);
    DeviceRoom::Hold(file);
    // Without the flush a full disk goes unnoticed, and an empty file takes the old one's place.
    if (!isOpen || (permissions && !file.setPermissions(permissions)) || file.write(bytes) != bytes.size() ||
        !file.flush() || !file.commit())
        throw WriteError(path, file.errorString());
}

void RenameFile(const QString& from, const QString& to)
{
    // The contents must be on the disk before the name changes, or a power cut could leave the new
    // name on an incomplete file.
    const auto file = OpenFile(from);
    if (!file || fsync(file->handle()) != 0 ||
        std::rename(QFile::encodeName(from).constData(), QFile::encodeName(to).constData()) != 0)
        throw WriteError(to, QString::fromLocal8Bit(std::strerror(errno)));
}

void KeepPrivate(const QStringList& folders)
{
    // This covers what the process creates from here on; folders that exist already need the
    // change below.
    umask(077);
    for (const auto& folder : folders)
        if (QFile::exists(folder))
            QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

} // namespace Code
