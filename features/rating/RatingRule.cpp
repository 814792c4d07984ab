/*
 * Listens for ended chapters from Initialize on and creates the rating widget at one particular
 * chapter, if the rating service still allows it and no widget is held from before.
 */
#include "features/rating/RatingRule.h"

#include "features/rating/RatingService.h"
#include "platform/SignalBus.h"
#include "story/gameplay/ChapterSignals.h"

namespace Code {

namespace {

constexpr int ShowRatingChapterIndex = 2;

} // namespace

void RatingRule::Construct(
    SignalBus& signalBus, RatingWidget::Factory& ratingWidgetFactory, RatingService& ratingService)
{
    _signalBus = &signalBus;
    _ratingWidgetFactory = &ratingWidgetFactory;
    _ratingService = &ratingService;
}

void RatingRule::Initialize()
{
    _endings = _signalBus->Subscribe<EndChapterSignal>([this](const EndChapterSignal& end) { OnEndChapter(end); });
}

void RatingRule::OnEndChapter(const EndChapterSignal& end)
{
    // An exact match: the end of index 2 asks, that of 1 or 3 does not.
    if (end.IndexChapterFinished == ShowRatingChapterIndex && _ratingService->IsAllowShowRatingPopup() &&
        !_ratingWidget)
        _ratingWidget = &_ratingWidgetFactory->Create();
}

} // namespace Code
