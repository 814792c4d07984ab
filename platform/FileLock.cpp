#include "platform/FileLock.h"

#include <sys/file.h>

namespace Code {

std::unique_ptr<QFile> TryLock(const QString& path)
{
    auto file = std::make_unique<QFile>(path);
    const bool isHeld = file->open(QFile::ReadWrite) && flock(file->handle(), LOCK_EX | LOCK_NB) != 0;
    return isHeld ? nullptr : std::move(file);
}

} // namespace Code
