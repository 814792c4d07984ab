#include "builder/common/TakeLock.h"

#include "platform/FileLock.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QFileInfo>
#include <QThread>

namespace Code {

std::unique_ptr<QFile> TakeLock(const QString& path, Seconds patience)
{
    QDir().mkpath(QFileInfo(path).path());
    for (const QDeadlineTimer end(qint64(patience / 1ms));; QThread::msleep(50)) {
        if (auto lock = TryLock(path + ".lock"))
            return lock;
        if (end.hasExpired())
            throw std::runtime_error(("Этим занята другая копия сборщика: " + path).toStdString());
    }
}

} // namespace Code
