#pragma once

#include <QThread>
#include <QThreadPool>

#include <algorithm>

namespace Code {

// Waits until workers have done all that they were given. QThreadPool::waitForDone would also end their threads, and
// new ones cost more than most work.
inline void WaitUntilIdle(const QThreadPool& workers = *QThreadPool::globalInstance())
{
    constexpr unsigned long longest = 1000; // microseconds
    for (unsigned long pause = 50; workers.activeThreadCount() > 0; pause = std::min(2 * pause, longest))
        QThread::usleep(pause);
}

} // namespace Code
