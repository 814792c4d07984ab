#pragma once

#include "menu/description/FullDescriptionStoryView.h"
#include "platform/Observable.h"

namespace Code {

class ChapterAhead;
class Container;
class IAnalyticsService;
class IShownSlots;
class ISlotsProgress;
class StoryCardDataFactory;
class StoryRestart;

// Opens a story's own page from wherever the story is shown, one at a time. Rows, posters and catalogue share it, so
// that all of them hear what has changed on the page.
class StoryViewService
{
public:
    void Construct(FullDescriptionStoryView::Factory& fullDescriptionStoryView, IAnalyticsService& analyticsService,
        StoryRestart& storyRestart, const ChapterAhead& ahead, ISlotsProgress& slotsService, IShownSlots& shownSlots,
        StoryCardDataFactory& storyCardDataFactory);

    void ShowStoryView(const std::shared_ptr<StoryCardData>& card);

    // The open page shows what has changed: the language, or what has come out.
    void Follow(const StoryCards& cards);

    // A story's page has opened, or its player is back: which chapters there are now?
    Event<> NewsWanted;
    // While it is true, whatever moves by itself in the menu rests.
    Observable<bool> IsStoryOpen;
    // The story's new card: another save slot was chosen, or the present one begun again.
    Event<std::shared_ptr<StoryCardData>> OnSlotChangedEvent;

private:
    Task<> TellOfSlot(int storyId);

    FullDescriptionStoryView::Factory* _factory = nullptr;
    IAnalyticsService* _analyticsService = nullptr;
    const ChapterAhead* _ahead = nullptr;
    IShownSlots* _shownSlots = nullptr;
    StoryCardDataFactory* _storyCardDataFactory = nullptr;
    std::shared_ptr<StoryCardData> _lastShown;
    Ref<FullDescriptionStoryView> _open;
    Subscriptions _page;
    Subscription _restarts, _learning, _selections;
};

} // namespace Code
