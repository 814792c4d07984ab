#include "story/screen/ChapterSlides.h"

#include "platform/Log.h"
#include "platform/SignalBus.h"
#include "save/ISlotsProgress.h"
#include "story/gameplay/ChapterProgressTracker.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/LostPlace.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/ReadersChapter.h"
#include "story/gameplay/RestOfChapter.h"
#include "story/screen/IStoryScreen.h"
#include "story/screen/StoryExit.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/popups/TryAgainPopup.h"

#include <algorithm>

namespace Code {

void ChapterSlides::Construct(const OpenStory& open, IGameplayService& gameplay, const ReadersChapter& chapter,
    const RestOfChapter& rest, ChapterProgressTracker& progress, ISlotsProgress& slotsService, LostPlace& lostPlace,
    IStoryScreen& story, StoryExit& exit, IPopupBuilderService& popups, SignalBus& signalBus)
{
    _open = &open;
    _gameplay = &gameplay;
    _chapter = &chapter;
    _rest = &rest;
    _progress = &progress;
    _slotsService = &slotsService;
    _lostPlace = &lostPlace;
    _story = &story;
    _exit = &exit;
    _popups = &popups;
    _signalBus = &signalBus;
}

void ChapterSlides::Begin()
{
    _slides = _open->slides;
    _progress->Initialize(_chapter->AllSlides());
}

Shared<SlideModel> ChapterSlides::First() const
{
    const auto first = std::ranges::find_if(*_slides, [](const auto& slide) { return slide != nullptr; });
    return first == _slides->end() ? nullptr : *first;
}

Shared<SlideModel> ChapterSlides::FindNow(int slideId) const
{
    return FindSlide(*_slides, slideId);
}

// Only who waits for the rest of the chapter hears that it doesn't come; the others have something to read.
Task<Shared<SlideModel>> ChapterSlides::Find(int slideId, std::stop_token newer)
{
    if (!FindNow(slideId) && !_rest->LazySlidesReady) {
        const LoadingCover cover(_story->InGameLoadingScreen());
        const auto failure = _signalBus->Subscribe<ErrorLoadingDataSignal>(
            [this](const auto& signal) { Forget(_exit->Explain(signal.Message)); });
        co_await WaitUntil([this] { return _rest->LazySlidesReady.Value(); }, newer);
    }
    co_return FindNow(slideId);
}

Task<std::optional<int>> ChapterSlides::FindPlace(std::stop_token newer)
{
    const int saved = _slotsService->GetLastSavedSlide(_open->Slot(), _open->currentChapterId);
    if (saved <= 0)
        co_return std::nullopt;
    const bool isThere = co_await Find(saved, newer) && !_lostPlace->IsElsewhere();
    if (isThere || !First())
        co_return saved;
    while (true) {
        const auto finding = _lostPlace->FindWayOn(saved);
        co_await Settled(finding);
        ThrowIfStopped(newer);
        if (!finding.IsFailed())
            co_return finding.Result();
        Log::Error(QString("Slide %1 is gone, and what came before it can't be read").arg(saved));
        _gameplay->HideLoadingScreen();
        co_await AskToTryAgain(*_popups, newer);
    }
}

} // namespace Code
