/*
 * Waits for the lazy bundles of the shown story and then puts the remaining slides into the list
 * that is being played. Begin decides whether anything is missing, GoOn starts or restarts the
 * waiting, and Load does the work and marks the story as whole. Leave ends only the waiting, while
 * CallOff cancels the bundles as well.
 */
#include "story/gameplay/RestOfChapter.h"

#include "content/IAssetBundleService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/SignalBus.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/LoadedStories.h"
#include "story/gameplay/LostParts.h"
#include "story/gameplay/ReadersChapter.h"
#include "story/model/ISlidesServices.h"

#include <algorithm>

namespace Code {

void RestOfChapter::Construct(const OpenStory& open, const LoadedStories& stories, const ReadersChapter& readersChapter,
    ISlidesModelService& slides, IAssetBundleService& bundles, SignalBus& signalBus)
{
    _open = &open;
    _stories = &stories;
    _readersChapter = &readersChapter;
    _slides = &slides;
    _bundles = &bundles;
    _signalBus = &signalBus;
}

void RestOfChapter::Begin()
{
    // Comes first, because LazyLogic is asked right after it.
    _bundles->PrepareLazyBundles();
    _stories->Shown()->IsWhole = !_bundles->LazyLogic();
    GoOn();
}

void RestOfChapter::GoOn()
{
    const auto story = _stories->Shown();
    LazySlidesReady = story->IsWhole;
    // Restart gives a new stop token, so at most one routine is meant to fill the list.
    if (!story->IsWhole)
        Forget(Load(story, _bringing.Restart()));
}

void RestOfChapter::CallOff()
{
    Leave();
    _bundles->CancelLazyLoad();
}

// Fills the list of slides that the story screen is playing already.
Task<> RestOfChapter::Load(std::shared_ptr<LoadedStory> story, std::stop_token stop)
{
    // Taken before the first wait, so that the list filled below is the one this story began with.
    const auto slides = _open->slides;
    const auto content = _readersChapter->ContentOfChapter(story->Loading.Token());
    co_await WaitUntil([this] { return _bundles->LazyBundlesReady.Value(); }, stop);
    const auto chapter = _bundles->GetChapterBundlesData(*_open->currentChapter);
    // Without bundle data it starts at 0 and replaces the whole list.
    const int first = chapter ? std::max(0, chapter->PreloadSlides) : 0;
    const auto load = [&] { return _slides->GetSlidesModels(content, first, -1, {}, true); };
    auto loading = load();
    // Tries without end, every ten seconds, until there is a result; each failure is signalled.
    for (co_await Settled(loading); loading.IsFailed() || !loading.Result(); co_await Settled(loading)) {
        ThrowIfStopped(stop);
        _signalBus->Fire(ErrorLoadingDataSignal{"StoryScreen.RestMissing"});
        co_await DelayRealtime(10s, stop);
        loading = load();
    }
    ThrowIfStopped(stop);
    const auto rest = loading.Result();
    LogLostParts(*_open, *rest);
    // Both lists use the same positions: with 5 preloaded slides, 0 to 4 stay and filling starts
    // at 5. The shorter list sets the end.
    for (size_t i = first; i < std::min(slides->size(), rest->size()); ++i)
        (*slides)[i] = (*rest)[i];
    Log::Info("PrepareRestSlides");
    LazySlidesReady = story->IsWhole = true;
    _bundles->DisableLazyLoadCancellation();
}

} // namespace Code
