/*
 * Picks the moment for an offer and hands it to the display service. LoadForMenu starts a reading
 * early; when the menu opens, OnMainMenuLoaded joins it or begins its own, and greets with one
 * offer at most. Two other moments, too little currency and a finished first chapter, read the
 * list anew and try to show a fitting offer at once. _greeted remembers which types have had their
 * turn with this player.
 */
#include "economy/promotions/PromotionTriggerService.h"

#include "core/AppActivityController.h"
#include "core/AppSignals.h"
#include "economy/IsInMenu.h"
#include "economy/promotions/PromotionDisplayService.h"
#include "economy/promotions/PromotionService.h"
#include "platform/SettledWithin.h"
#include "platform/SignalBus.h"
#include "story/gameplay/ChapterSignals.h"
#include "ui/screens/WidgetQueueService.h"

namespace Code {

namespace {

constexpr Seconds PatienceOfPayers = 3s;
constexpr Seconds PatienceOfGreetings = 2s;

// The most important first.
constexpr std::array Greetings = {
    PromotionType::Santa, PromotionType::Fast, PromotionType::NewbieRepeat, PromotionType::PostSubscription};

} // namespace

void PromotionTriggerService::Construct(PromotionService& promotions, PromotionDisplayService& display,
    WidgetQueueService& greetings, AppActivityController& activity, SignalBus& signalBus, IScenes& scenes)
{
    _promotions = &promotions;
    _display = &display;
    _greetings = &greetings;
    _activity = &activity;
    _signalBus = &signalBus;
    _scenes = &scenes;
}

void PromotionTriggerService::Initialize()
{
    _subscriptions += _signalBus->Subscribe<OpenMainMenuSignal>([this](const auto&) { Forget(OnMainMenuLoaded()); });
    _subscriptions += _signalBus->Subscribe<StartChapterSignal>(
        [this](const auto&) { Forget(_promotions->RefreshPromotionsAsync()); });
}

Task<> PromotionTriggerService::LoadForMenu()
{
    if (_promotions->IsKnown()) // after a story the menu opens before a new list could come
        return Finished();
    // Kept for ReadList, which then waits for this reading instead of sending a second request.
    _loading = _promotions->RefreshPromotionsAsync();
    return *_loading;
}

// The list may come later than the menu, and the player may be elsewhere by then.
Task<> PromotionTriggerService::OnMainMenuLoaded()
{
    const auto list = ReadList();
    // Has to come before the wait below, or other greetings could pass while the list is on its
    // way. Both await the same reading.
    if (_activity->SessionCount() > 1) // a newcomer's first gift doesn't wait for it
        Forget(GoFirst(list));
    co_await list;
    if (IsInMenu(*_scenes))
        TryShowWidgetOnStartup();
}

Task<> PromotionTriggerService::ReadList()
{
    // Taken out, so that the next opening of the menu reads anew unless LoadForMenu has started
    // another.
    const auto loading = std::exchange(_loading, std::nullopt);
    if (loading)
        co_await Settled(*loading);
    // A reading from LoadForMenu that left the list unknown is tried once more.
    if (!loading || !_promotions->IsKnown())
        co_await _promotions->RefreshPromotionsAsync();
}

// Offers greet first: all other greetings wait a moment for their list.
Task<> PromotionTriggerService::GoFirst(Task<> list)
{
    // Not used by name: it holds the queue by its lifetime, until the list is there or two seconds
    // are over.
    const auto hold = _greetings->Hold();
    co_await SettledWithin(PatienceOfGreetings, list);
}

// Only the most important one: if that has greeted before, none does.
void PromotionTriggerService::TryShowWidgetOnStartup()
{
    // If Santa and Fast are both there, Santa greets at the first menu and nothing does at the
    // second. Fast has its turn once Santa is gone.
    for (const auto type : Greetings)
        if (const auto promotion = _promotions->Find(type)) {
            if (_greeted.insert(type).second)
                _display->Greet(*promotion);
            return;
        }
}

Task<> PromotionTriggerService::OnInsufficientCurrencyAsync(std::function<void()> whenNoneIsShown)
{
    co_await SettledWithin(PatienceOfPayers, _promotions->RefreshPromotionsAsync());
    const auto promotion = FindFor(PromotionType::Lacking, 0);
    if (!promotion || !_display->TryShowNow(*promotion))
        whenNoneIsShown();
}

void PromotionTriggerService::OnFirstChapterFinished(int storyId)
{
    Forget(ShowAfterFirstChapter(storyId));
}

Task<> PromotionTriggerService::ShowAfterFirstChapter(int storyId)
{
    co_await _promotions->RefreshPromotionsAsync();
    const auto promotion = FindFor(PromotionType::Fast, storyId);
    // Counts as a greeting only if an offer is open now; otherwise the menu may still greet with
    // it.
    if (promotion && _display->TryShowNow(*promotion))
        _greeted.insert(PromotionType::Fast);
}

std::shared_ptr<const Promotion> PromotionTriggerService::FindFor(PromotionType type, int storyId) const
{
    const auto promotion = _promotions->Find(type);
    return promotion && promotion->StoryId == storyId ? promotion : nullptr;
}

} // namespace Code
