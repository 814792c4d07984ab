#pragma once

#include "platform/FrameLoop.h"

#include <algorithm>

namespace Code {

// Waits until all works have ended, well or not, but gives up when none has ended for the given time. Those that are
// left run on.
template <class T>
Task<> SettledInTurn(Seconds time, std::vector<Task<T>> works)
{
    const auto isDone = [](const Task<T>& work) { return work.IsDone(); };
    std::erase_if(works, isDone);
    while (!works.empty()) {
        const TaskSource<> ended;
        const auto end = [ended] { ended.Finish(); };
        for (const auto& work : works)
            work.WhenDone(end);
        DelayRealtime(time).WhenDone(end);
        co_await ended.GetTask();
        if (std::erase_if(works, isDone) == 0)
            co_return;
    }
}

} // namespace Code
