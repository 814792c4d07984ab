#pragma once

#include "platform/FrameLoop.h"

#include <ctime>

namespace Code {

// How long this thread has been at work. What other programs take doesn't count.
inline Seconds ThreadTime()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

} // namespace Code
