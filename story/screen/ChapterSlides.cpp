/*
 * Keeps the open chapter's slides and works out where its reader goes on. Begin must come before
 * the lookups, as they read the list it takes over. FindPlace checks the saved slide against that
 * list and turns to LostPlace when it doesn't fit.
 */
#include "story/screen/ChapterSlides.h"

#include "platform/Log.h"
#include "save/ISlotsProgress.h"
#include "story/gameplay/ChapterProgressTracker.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/LostPlace.h"
#include "story/gameplay/OpenStory.h"
#include "ui/popups/TryAgainPopup.h"

#include <algorithm>

namespace Code {

void ChapterSlides::Construct(const OpenStory& open, IGameplayService& gameplay, ChapterProgressTracker& progress,
    ISlotsProgress& slotsService, LostPlace& lostPlace, IPopupBuilderService& popups)
{
    _open = &open;
    _gameplay = &gameplay;
    _progress = &progress;
    _slotsService = &slotsService;
    _lostPlace = &lostPlace;
    _popups = &popups;
}

void ChapterSlides::Begin()
{
    // Lookups stay with this list until the next Begin, even if OpenStory is given another.
    _slides = _open->slides;
    _progress->Initialize(*_slides);
}

Shared<SlideModel> ChapterSlides::First() const
{
    // Entries may be null, so the first slide isn't always the front one.
    const auto first = std::ranges::find_if(*_slides, [](const auto& slide) { return slide != nullptr; });
    return first == _slides->end() ? nullptr : *first;
}

Shared<SlideModel> ChapterSlides::Find(int slideId) const
{
    return FindSlide(*_slides, slideId);
}

Task<std::optional<int>> ChapterSlides::FindPlace(std::stop_token newer)
{
    const int saved = _slotsService->GetLastSavedSlide(_open->Slot(), _open->currentChapterId);
    if (saved <= 0)
        co_return std::nullopt;
    const bool isThere = Find(saved) && !_lostPlace->IsElsewhere();
    // With no slides there is nothing to check against, so the saved number is handed back as it
    // is.
    if (isThere || !First())
        co_return saved;
    while (true) {
        const auto finding = _lostPlace->FindWayOn(saved);
        co_await Settled(finding);
        // Comes before the outcome is looked at, so that a search overtaken by a newer one neither
        // gives a place nor asks the player anything.
        ThrowIfStopped(newer);
        if (!finding.IsFailed())
            co_return finding.Result();
        Log::Error(QString("Slide %1 is gone, and what came before it can't be read").arg(saved));
        _gameplay->HideLoadingScreen();
        co_await AskToTryAgain(*_popups, newer);
    }
}

} // namespace Code
