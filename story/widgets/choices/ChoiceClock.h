#pragma once

#include "platform/Event.h"

#include <functional>

namespace Code {

class ChoicesService;
class IStoryScreen;

// The clock of a timed choice. It belongs to its line and rests while something covers the story.
class ChoiceClock
{
public:
    ~ChoiceClock() { Stop(); }
    // Goes on where the service's countdown stands. `tick` hears how much of the time has passed, from 0 to 1.
    void Start(ChoicesService& choicesService, IStoryScreen& screen, int seconds, std::function<void(double)> tick,
        std::function<void()> over);
    // Stops the clock for good.
    void Stop();

private:
    void Run(bool isHeld);

    ChoicesService* _choicesService = nullptr;
    int _line = 0;
    Subscriptions _subscriptions;
};

} // namespace Code
