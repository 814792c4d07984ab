/*
 * Passes a chapter's advertisements on to IChapterAds and turns the outcome of watching into paid
 * or not paid.
 */
#include "story/screen/EndingAd.h"

#include "economy/IChapterAds.h"
#include "story/gameplay/OpenStory.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

void EndingAd::Construct(IChapterAds* ads, const OpenStory& open, IPopupBuilderService& popups)
{
    _ads = ads;
    _open = &open;
    _popups = &popups;
}

Task<std::optional<int>> EndingAd::FindBonus(Shared<ChapterModel> chapter) const
{
    // Without an ad service the answer is a finished task with no value, so callers need no check.
    return _ads ? _ads->GetBonus(chapter->ContentId()) : Finished(std::optional<int>());
}

Task<bool> EndingAd::Watch(Shared<ChapterModel> chapter)
{
    // Needs the ad service, so call it only after FindBonus has found something.
    const auto watching = _ads->Watch(_open->currentStoryId(), _open->SlotIndex, chapter->ContentId());
    co_await Settled(watching);
    // An exception counts as FailedToShow and leads to the same popup. Closed also returns false,
    // but without a popup, and the popup isn't awaited.
    const auto outcome = watching.IsFailed() ? AdOutcome::FailedToShow : watching.Result();
    if (outcome != AdOutcome::Rewarded && outcome != AdOutcome::Closed)
        Forget(NewSimpleErrorOkPopup(
            *_popups, "UnavailableAds.Header", "UnavailableAds.Description", PopupBuilder::DEFAULT_CLOSE_BUTTON)
                .CreateAndShow());
    co_return outcome == AdOutcome::Rewarded;
}

Task<> EndingAd::ShowBefore(Shared<ChapterModel> next)
{
    return _ads ? _ads->ShowBeforeChapter(next->order) : Finished();
}

} // namespace Code
