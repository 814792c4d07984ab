#include "platform/MachineSleep.h"

#include <ctime>

namespace Code {

namespace {

constexpr Seconds ShortestSleep = 1s; // the clocks aren't read in the same moment

Seconds pretended{};

#ifdef CLOCK_BOOTTIME
Seconds Read(clockid_t clock)
{
    timespec time{};
    clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

// One of these clocks goes on while the machine sleeps. It is read first, so that a thread which is held up between
// them finds too little sleep, never too much.
Seconds CompareClocks()
{
    const auto always = Read(CLOCK_BOOTTIME) + pretended;
    return always - Read(CLOCK_MONOTONIC);
}
#else
Seconds CompareClocks()
{
    return pretended;
}
#endif

} // namespace

Seconds TimeAsleep()
{
    static Seconds asleep = CompareClocks();
    if (const auto now = CompareClocks(); now > asleep + ShortestSleep)
        asleep = now;
    return asleep;
}

void PretendSleep(Seconds time)
{
    pretended += time;
    FrameLoop::Current().MoveClock(time); // the date goes on, too
}

} // namespace Code
