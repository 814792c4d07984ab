#include "platform/Countdown.h"

namespace Code {

void Countdown::Start(qint64 milliseconds, std::function<void()> over)
{
    const auto stop = _running.Restart();
    _left = std::max<qint64>(0, milliseconds);
    if (_left > 0 && !stop.stop_requested())
        Forget(Run(std::move(over), stop));
}

Task<> Countdown::Run(std::function<void()> over, std::stop_token stop)
{
    const auto& loop = FrameLoop::Current();
    for (auto tick = loop.RealTime() + 1s; _left > 0; tick += 1s) { // each second counts from the last one
        co_await DelayRealtime(tick - loop.RealTime(), stop);
        _left = std::max<qint64>(0, _left - 1000);
        ThrowIfStopped(stop);
    }
    if (over)
        over();
}

} // namespace Code
