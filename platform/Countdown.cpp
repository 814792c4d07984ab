/*
 * Counts down in a coroutine that asks the clock at each frame instead of adding up frames.
 */
#include "platform/Countdown.h"

#include "platform/MachineSleep.h"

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
    const auto begun = WorldTime();
    for (const auto all = _left.Value(); _left > 0; ThrowIfStopped(stop)) {
        co_await NextFrame(stop);
        const auto passed = std::floor((WorldTime() - begun + 1us) / 1s); // sixty frames must make a whole second
        // From 2500 the value goes to 1500, 500 and 0, so the handler is called after the third
        // second.
        _left = std::max<qint64>(0, all - 1000 * qint64(passed));
    }
    if (over)
        over();
}

} // namespace Code
