#pragma once

#include "platform/FrameLoop.h"

namespace Code {

// How long the machine has slept since it was started. The frame loop's clocks stand still meanwhile: each delay would
// be over otherwise.
Seconds TimeAsleep();
// The frame loop's real time with that: for what goes on elsewhere all the while.
inline Seconds WorldTime()
{
    return FrameLoop::Current().RealTime() + TimeAsleep();
}

// For tests: the machine sleeps for so long, now.
void PretendSleep(Seconds time);

} // namespace Code
