#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/StoryModel.h"

namespace Code {

class BundleLists;
class CatalogueLoader;
class OptionalSteps;
class PlayerLoader;

// Fetches in a fixed order what the menu can't do without, and begins on the way what features have bound to it
// (core/OptionalStep.h).
class MenuLoader
{
public:
    void Construct(PlayerLoader& player, CatalogueLoader& catalogue, BundleLists* bundles, OptionalSteps& optional);

    Task<> Load(ContextProgress progress, std::stop_token stop);
    // The same after a story, but behind the menu, which is open already. What fails is logged.
    Task<> LoadAgain();
    // Ends when the first screen has all that it shows, but after three seconds at the latest.
    Task<> WaitForFirstScreen(std::stop_token stop);
    // To be called when the menu is open: loads what nobody needs before.
    void LoadSpare();
    const Stories& LoadedStories() const;

private:
    Task<> LoadCatalogue(ContextProgress progress, std::stop_token stop);

    PlayerLoader* _player = nullptr;
    CatalogueLoader* _catalogue = nullptr;
    BundleLists* _bundles = nullptr; // null where the content comes as single files
    OptionalSteps* _optional = nullptr;
};

// A part of the work that fills [rangeMin, rangeMax] of the whole; onComplete hears of each report of its end.
ContextProgress CreateScaledProgress(
    ContextProgress baseProgress, float rangeMin, float rangeMax, std::function<void()> onComplete = {});

} // namespace Code
