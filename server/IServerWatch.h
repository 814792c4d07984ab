#pragma once

#include "platform/FrameLoop.h"

namespace Code {

// Whether waiting for the server makes sense: for those who have what the player wants on the device already, and only
// wait for the server to have it, too.
class IServerWatch
{
public:
    virtual ~IServerWatch() = default;
    // The device is offline, or nobody has been answered since somebody asked in vain.
    virtual bool IsServerAway() const = 0;
    // Waits until the work has ended, well or not, but no longer than the given time, and not while the server is away.
    Task<> WaitFor(Task<> work, Seconds patience, std::stop_token stop) const
    {
        const auto now = [] { return FrameLoop::Current().RealTime(); };
        return WaitUntil([=, this, end = now() + patience] { return work.IsDone() || IsServerAway() || now() >= end; },
            std::move(stop));
    }
};

} // namespace Code
