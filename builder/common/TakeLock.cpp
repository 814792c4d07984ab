#include "builder/common/TakeLock.h"

#include <QDir>
#include <QFileInfo>

#include <stdexcept>

namespace Code {

std::unique_ptr<QLockFile> TakeLock(const QString& path, Seconds patience)
{
    QDir().mkpath(QFileInfo(path).path());
    auto lock = std::make_unique<QLockFile>(path + ".lock");
    lock->setStaleLockTime(3'600'000); // ms; a tool that died on another machine holds nobody up for ever
    if (!lock->tryLock(int(patience / 1ms)))
        throw std::runtime_error(("Этим занята другая копия сборщика: " + path).toStdString());
    return lock;
}

} // namespace Code
