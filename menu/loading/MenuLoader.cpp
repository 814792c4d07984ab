/*
 * Loads what the menu depends on, side by side where it can, and maps the progress of the parts
 * onto one bar. Load passes a failure on to its caller, while LoadAgain serves a menu that is
 * already open. Either has to begin the optional steps before WaitForFirstScreen is called.
 */
#include "menu/loading/MenuLoader.h"

#include "content/bundles/BundleLists.h"
#include "menu/loading/OptionalSteps.h"
#include "menu/loading/PlayerLoader.h"
#include "platform/Log.h"
#include "story/model/CatalogueLoader.h"

namespace Code {

ContextProgress CreateScaledProgress(
    ContextProgress baseProgress, float rangeMin, float rangeMax, std::function<void()> onComplete)
{
    // With a range of 0.5 to 0.65, a part that is half done reports 0.5 + 0.15 * 0.5 = 0.575. A
    // value above 1 stops at rangeMax.
    return [=](const ProgressContext& progress) {
        Report(baseProgress, std::min(rangeMax, rangeMin + (rangeMax - rangeMin) * progress.Value), progress.Info);
        if (onComplete && std::abs(progress.Value - 1) < 1e-6f)
            onComplete();
    };
}

void MenuLoader::Construct(
    PlayerLoader& player, CatalogueLoader& catalogue, BundleLists* bundles, OptionalSteps& optional)
{
    _player = &player;
    _catalogue = &catalogue;
    _bundles = bundles;
    _optional = &optional;
}

Task<> MenuLoader::Load(ContextProgress progress, std::stop_token stop)
{
    // Both are begun before either is awaited, so neither holds up the other.
    const auto player = _player->Load();
    const auto catalogue = LoadCatalogue(progress, stop);
    _optional->Begin(LoadingPlace::FirstScreen);
    _optional->Begin(LoadingPlace::Player);
    co_await player;
    co_await catalogue;
    const auto slots_ = _catalogue->LoadSlots(CreateScaledProgress(progress, 0.65f, 0.7f));
    _optional->Begin(LoadingPlace::Stories); // the menu waits for the slots
    co_await slots_;
}

Task<> MenuLoader::LoadCatalogue(ContextProgress progress, std::stop_token stop)
{
    const auto bundles =
        _bundles ? _bundles->InitializeAssetBundles(CreateScaledProgress(progress, 0.1f, 0.5f)) : Finished();
    // LoadStories needs this list and the bundles, so the two are fetched together and the bundles
    // awaited afterwards.
    const auto stories = co_await _catalogue->FetchStories();
    Report(progress, 0.1f, "loading chapters");
    co_await bundles;
    co_await _catalogue->LoadStories(stories, CreateScaledProgress(progress, 0.5f, 0.65f), stop);
}

Task<> MenuLoader::LoadAgain()
{
    const auto slots_ = _catalogue->RenewSlots();
    const auto player = _player->LoadAgain();
    if (_bundles)
        _bundles->ForgetSpareLists();
    // Begun before the first await, as OpenAgain may wait for the first screen while this is still
    // loading.
    for (const auto place : {LoadingPlace::FirstScreen, LoadingPlace::Player, LoadingPlace::Stories})
        _optional->Begin(place);
    co_await OrLogged(player);
    co_await OrLogged(slots_);
}

Task<> MenuLoader::WaitForFirstScreen(std::stop_token stop)
{
    return _optional->WaitForFirstScreen(stop);
}

void MenuLoader::LoadSpare()
{
    _optional->Begin(LoadingPlace::Menu);
}

const Stories& MenuLoader::LoadedStories() const
{
    return _catalogue->LoadedStories();
}

} // namespace Code
