/*
 * Opens a story's page and passes on what changes about that story. A changed card reaches
 * OnSlotChangedEvent by three ways: from the open page, from a restart that has ended, and from
 * TellOfSlot, which renews the card after a slot was selected or a story learned. IsStoryOpen
 * guards against a second page and is reset when the page closes.
 */
#include "menu/description/StoryViewService.h"

#include "menu/cards/StoryCardDataFactory.h"
#include "menu/description/StoryRestart.h"
#include "platform/Container.h"
#include "save/IShownSlots.h"
#include "save/ISlotsProgress.h"
#include "server/AnalyticsEvent.h"
#include "server/IAnalyticsService.h"
#include "story/gameplay/ChapterAhead.h"

namespace Code {

void StoryViewService::Construct(FullDescriptionStoryView::Factory& fullDescriptionStoryView,
    IAnalyticsService& analyticsService, StoryRestart& storyRestart, const ChapterAhead& ahead,
    ISlotsProgress& slotsService, IShownSlots& shownSlots, StoryCardDataFactory& storyCardDataFactory)
{
    _ahead = &ahead;
    _shownSlots = &shownSlots;
    _storyCardDataFactory = &storyCardDataFactory;
    _selections = slotsService.SlotSelected.Subscribe([this](StorySlot slot) { Forget(TellOfSlot(slot.StoryId)); });
    _learning = slotsService.StoryLearned.Subscribe([this](int storyId) { Forget(TellOfSlot(storyId)); });
    // A restart brings its card already renewed, so it is passed straight on without TellOfSlot.
    _restarts = storyRestart.Ended.Subscribe(
        [this](const std::shared_ptr<StoryCardData>& changed) { OnSlotChangedEvent(changed); });
    _factory = &fullDescriptionStoryView;
    _analyticsService = &analyticsService;
}

void StoryViewService::ShowStoryView(const std::shared_ptr<StoryCardData>& card)
{
    if (IsStoryOpen)
        return;
    if (card->NextChapter) {
        Forget(_shownSlots->LoadSlotsAsync(card->StoryModel->id, SlotsLoadingMode::Default)); // the page shows them
        _ahead->AskForPeople(*card->StoryModel, *card->NextChapter);
    }
    // This stays set after the page has closed, so later changes to the story can still be told to
    // the menu.
    _lastShown = card;
    auto& page = _factory->Create(card);
    _open = &page;
    _page += page.OnSlotChangedEvent.Subscribe(
        [this](const std::shared_ptr<StoryCardData>& changed) { OnSlotChangedEvent(changed); });
    _page += page.NewsWanted.Subscribe([this] { NewsWanted(); });
    // Closing ends the page's subscriptions before IsStoryOpen turns false, so whoever reacts to
    // that by opening another page starts with none left over.
    _page += page.OnCloseEvent.Subscribe([this] {
        _page.EndAll();
        IsStoryOpen = false;
    });
    IsStoryOpen = true;
    AnalyticsEvent::StoryCardOpen(_analyticsService->GetStoryAnalyticsParam(card->StoryModel->id), card->ChapterOrder);
}

// Tells page and menu of another save slot, or what was learned of one, at once: saving that may take longer than
// the page is open.
Task<> StoryViewService::TellOfSlot(int storyId)
{
    // Only the story shown last matters: if that was story 7, a slot selected in story 9 is
    // ignored.
    if (!_lastShown || _lastShown->StoryModel->id != storyId)
        co_return;
    const auto card = co_await _storyCardDataFactory->Renew(_lastShown);
    // Looked at only after the wait, as the page may have closed meanwhile; the event below is
    // raised either way.
    if (_open)
        _open->Show(card);
    OnSlotChangedEvent(card);
}

void StoryViewService::Follow(const StoryCards& cards)
{
    if (_open)
        _open->Follow(cards);
}

} // namespace Code
