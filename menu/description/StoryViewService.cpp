#include "menu/description/StoryViewService.h"

#include "menu/description/StoryRestart.h"
#include "server/AnalyticsEvent.h"
#include "server/IAnalyticsService.h"
#include "story/gameplay/ChapterAhead.h"

namespace Code {

void StoryViewService::Construct(FullDescriptionStoryView::Factory& fullDescriptionStoryView,
    IAnalyticsService& analyticsService, StoryRestart& storyRestart, const ChapterAhead& ahead)
{
    _ahead = &ahead;
    _restarts = storyRestart.Ended.Subscribe(
        [this](const std::shared_ptr<StoryCardData>& changed) { OnSlotChangedEvent(changed); });
    _factory = &fullDescriptionStoryView;
    _analyticsService = &analyticsService;
}

void StoryViewService::ShowStoryView(const std::shared_ptr<StoryCardData>& card)
{
    if (IsStoryOpen)
        return;
    if (card->NextChapter)
        _ahead->Ask(*card->StoryModel);
    auto& page = _factory->Create(card);
    _open = &page;
    _page += page.OnSlotChangedEvent.Subscribe(
        [this](const std::shared_ptr<StoryCardData>& changed) { OnSlotChangedEvent(changed); });
    _page += page.OnCloseEvent.Subscribe([this] {
        _page.EndAll();
        IsStoryOpen = false;
    });
    IsStoryOpen = true;
    AnalyticsEvent::StoryCardOpen(_analyticsService->GetStoryAnalyticsParam(card->StoryModel->id), card->ChapterOrder);
}

void StoryViewService::Follow(const StoryCards& cards)
{
    if (_open)
        _open->Follow(cards);
}

} // namespace Code
