#pragma once

#include "platform/FrameLoop.h"

namespace Code {

// Waits until the work has ended, well or not, but no longer than the given time. The work itself runs on.
template <class T>
Task<> SettledWithin(Seconds time, Task<T> work, std::stop_token stop = {})
{
    const TaskSource<> ended;
    const auto end = [ended] { ended.Finish(); };
    work.WhenDone(end);
    DelayRealtime(time, stop).WhenDone(end);
    co_await ended.GetTask();
    ThrowIfStopped(stop);
}

} // namespace Code
