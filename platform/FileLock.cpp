#include "platform/FileLock.h"

#include <fcntl.h>
#include <sys/file.h>

namespace Code {

std::unique_ptr<QFile> TryLock(const QString& path)
{
    auto file = std::make_unique<QFile>();
    // Doesn't follow links: one could have it create a file elsewhere.
    const int handle = open(QFile::encodeName(path).constData(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0666);
    const bool isHeld = handle >= 0 && file->open(handle, QFile::ReadWrite, QFile::AutoCloseHandle) &&
                        flock(handle, LOCK_EX | LOCK_NB) != 0;
    return isHeld ? nullptr : std::move(file);
}

} // namespace Code
