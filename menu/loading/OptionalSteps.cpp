#include "menu/loading/OptionalSteps.h"

#include "platform/Log.h"
#include "platform/SettledWithin.h"

namespace Code {

namespace {

constexpr Seconds Patience = 3s;

Task<> Run(const OptionalStep& step)
{
    const auto name = step.Name;
    try {
        co_await step.Load();
    } catch (const Cancelled&) {
    } catch (const std::exception& error) {
        Log::Error(name + " failed: " + error.what());
    }
}

} // namespace

void OptionalSteps::Begin(LoadingPlace place)
{
    for (auto* step : _steps) {
        if (step->Place != place)
            continue;
        if (!step->Running || step->Running->IsDone())
            step->Running = Run(*step);
        _begun.push_back(step);
    }
}

Task<> OptionalSteps::Wait(std::stop_token stop)
{
    const auto steps = _begun; // what begins later isn't waited for
    std::vector<Task<>> running;
    for (const auto* step : steps)
        running.push_back(*step->Running);
    co_await SettledWithin(Patience, WhenAll(running), stop);
    for (const auto* step : steps)
        if (!step->Running->IsDone())
            Log::Error(step->Name + " isn't there yet: the menu opens without it");
}

} // namespace Code
