#pragma once

#include "platform/FrameLoop.h"
#include "platform/Observable.h"
#include "platform/Routine.h"

namespace Code {

// Milliseconds that become fewer with every second of real time, for whatever the server says will happen.
class Countdown
{
public:
    // 0 when nothing is awaited.
    const Observable<qint64>& Left() const { return _left; }

    // Ends a running one. The handler is called when the time is over, not if there was none to begin with.
    void Start(qint64 milliseconds, std::function<void()> over = {});
    // What is left stays as it is.
    void Stop() { _running.Stop(); }

private:
    Task<> Run(std::function<void()> over, std::stop_token stop);

    Observable<qint64> _left;
    Routine _running;
};

} // namespace Code
