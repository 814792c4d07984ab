/*
 * Takes a lock file beside a path, in three ways: at once or not at all, waiting in a coroutine,
 * or waiting on a blocked thread. Both that wait try again every 50 ms and end with TakeLock,
 * whose exception serves as theirs.
 */
#include "builder/common/TakeLock.h"

#include "platform/FileLock.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QFileInfo>
#include <QThread>

namespace Code {

std::unique_ptr<QFile> TakeLock(const QString& path, const QString& refusal)
{
    QDir().mkpath(QFileInfo(path).path());
    if (auto lock = TryLock(path + ".lock"))
        return lock;
    throw std::runtime_error(
        (refusal.isEmpty() ? "Этим занята другая копия сборщика: " + path : refusal).toStdString());
}

Task<std::shared_ptr<QFile>> WaitForLock(QString path, Seconds patience, std::stop_token token)
{
    QDir().mkpath(QFileInfo(path).path());
    const auto end = FrameLoop::Current().RealTime() + patience;
    while (FrameLoop::Current().RealTime() < end) {
        if (auto lock = TryLock(path + ".lock"))
            co_return std::shared_ptr<QFile>(std::move(lock));
        co_await DelayRealtime(0.05s, token);
    }
    // One more try after the time is up, so that a patience of zero still makes one.
    co_return std::shared_ptr<QFile>(TakeLock(path));
}

std::unique_ptr<QFile> WaitForLockOnWorker(const QString& path, std::chrono::seconds patience)
{
    for (QDeadlineTimer end(patience); !end.hasExpired(); QThread::msleep(50))
        if (auto lock = TryLock(path + ".lock"))
            return lock;
    return TakeLock(path);
}

} // namespace Code
