#pragma once

#include "core/OptionalStep.h"

namespace Code {

// What features have bound to the loading of the menu. Each step begins in the place that it names. Only those for the
// first screen are waited for, and not for long.
class OptionalSteps
{
public:
    void Construct(std::vector<OptionalStep*> steps) { _steps = std::move(steps); }

    void Begin(LoadingPlace place);
    // Ends when the first screen has all that it shows, but after three seconds at the latest.
    Task<> WaitForFirstScreen(std::stop_token stop);

private:
    std::vector<OptionalStep*> _steps;
};

} // namespace Code
