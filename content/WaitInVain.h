#pragma once

#include "platform/FrameLoop.h"

namespace Code {

// How long somebody has been waiting for files since the last one came.
class WaitInVain
{
public:
    Seconds Time() const { return _before + (_waiting > 0 ? Now() - _since : Seconds()); }
    void Begin()
    {
        if (_waiting++ == 0)
            _since = Now();
    }
    void End()
    {
        if (--_waiting == 0)
            _before += Now() - _since;
    }
    void SomethingCame()
    {
        _before = {};
        _since = Now();
    }

private:
    static Seconds Now() { return FrameLoop::Current().RealTime(); }

    int _waiting = 0;
    Seconds _since{}, _before{};
};

} // namespace Code
