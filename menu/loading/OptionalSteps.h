#pragma once

#include "core/OptionalStep.h"

namespace Code {

// What features have bound to the loading of the menu. Begun in its places, awaited once, and not for long.
class OptionalSteps
{
public:
    void Construct(std::vector<OptionalStep*> steps) { _steps = std::move(steps); }

    void Begin(LoadingPlace place);
    // Ends when all that were begun have ended, but after three seconds at the latest.
    Task<> Wait(std::stop_token stop);

private:
    std::vector<OptionalStep*> _steps;
    std::vector<OptionalStep*> _begun;
};

} // namespace Code
