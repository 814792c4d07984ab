#pragma once

#include "platform/FrameLoop.h"
#include "platform/Observable.h"
#include "platform/Routine.h"

namespace Code {

// Counts down in whole seconds to something that the server has announced. A long frame, or a night for which the
// machine has slept, is over at once.
class Countdown
{
public:
    // 0 when nothing is awaited.
    const Observable<qint64>& Left() const { return _left; }

    // Ends a countdown that is still running. The handler is called when the time is over, but not if there was none to
    // begin with.
    void Start(qint64 milliseconds, std::function<void()> over = {});
    // What is left stays as it is.
    void Stop() { _running.Stop(); }

private:
    Task<> Run(std::function<void()> over, std::stop_token stop);

    Observable<qint64> _left;
    Routine _running;
};

} // namespace Code
