/*
 * Runs the bound steps by place and keeps each task in its step, where Begin and
 * WaitForFirstScreen both find it. A step that fails is logged, and the menu opens all the same.
 */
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
        // A step still under way isn't started twice; one that is done runs anew at the next load.
        if (!step->Running || step->Running->IsDone())
            step->Running = Run(*step);
    }
}

Task<> OptionalSteps::WaitForFirstScreen(std::stop_token stop)
{
    std::vector<Task<>> running;
    // Relies on Begin having been called for this place, as Running is read here without a check.
    for (const auto* step : _steps)
        if (step->Place == LoadingPlace::FirstScreen)
            running.push_back(*step->Running);
    co_await SettledWithin(Patience, WhenAll(running), stop);
    for (const auto* step : _steps)
        if (step->Place == LoadingPlace::FirstScreen && !step->Running->IsDone())
            Log::Error(step->Name + " isn't there yet: the menu opens without it");
}

} // namespace Code
