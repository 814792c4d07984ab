/*
 * Runs a timed choice on the service's countdown, pausing it while the screen is held.
 */
#include "story/widgets/choices/ChoiceClock.h"

#include "story/gameplay/ChoicesService.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

void ChoiceClock::Start(ChoicesService& choicesService, IStoryScreen& screen, int seconds,
    std::function<void(double)> tick, std::function<void()> over)
{
    static int lines = 0;
    // A new number for each start keeps the lines' timers apart.
    _line = ++lines;
    _choicesService = &choicesService;
    // Applies the present state; the subscription brings later changes.
    Run(screen.IsHeld());
    _subscriptions += screen.ScreenStateChangedEvent.Subscribe([this](bool isHeld) { Run(isHeld); });
    _subscriptions += choicesService.Seconds.Watch([this, seconds, tick, over](float passed) {
        tick(passed / seconds);
        // The slack forgives float rounding: 10 seconds are over from about 9.99.
        if (passed < seconds - 0.01F)
            return;
        // Comes first, so that no later tick calls over() again.
        Stop();
        over();
    });
}

void ChoiceClock::Run(bool isHeld)
{
    isHeld ? _choicesService->StopTimer(_line) : _choicesService->StartTimer(_line);
}

void ChoiceClock::Stop()
{
    _subscriptions.EndAll();
    // Null if the clock was never started, as the destructor stops it too.
    if (_choicesService)
        _choicesService->StopTimer(_line);
}

} // namespace Code
