#pragma once

#include <QThread>
#include <QThreadPool>

namespace Code {

// Until workers have done all that they were given. QThreadPool::waitForDone would also end their threads, and new ones
// cost more than most work.
inline void WaitUntilIdle(const QThreadPool& workers = *QThreadPool::globalInstance())
{
    while (workers.activeThreadCount() > 0)
        QThread::usleep(50);
}

} // namespace Code
