/*
 * Decides whether a slide that offers things can still be played as it is, and otherwise builds a
 * copy without offers that leads straight on. LeadPast rests on IsOffered, which asks for an offer
 * whose item is in the story's list and, in some cases, can be paid for. The two waits poll the
 * same state: one for the list to arrive, the other for an offer to become possible.
 */
#include "story/gameplay/LostThings.h"

#include "characters/LookLists.h"
#include "economy/ICurrencyService.h"
#include "economy/IInGamePurchasesService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/StatInfo.h"
#include "story/model/ItemModel.h"
#include "story/model/SlideModel.h"

namespace Code {

void LostThings::Construct(const OpenStory& open, const IInGamePurchasesService& purchases,
    const ICurrencyService& balances, const StatsService& stats, const IRelationController& relations)
{
    _open = &open;
    _purchases = &purchases;
    _balances = &balances;
    _stats = &stats;
    _relations = &relations;
}

bool LostThings::AreAwaited(const SlideModel& slide) const
{
    return slide.HasItemsChoices() && !_open->ItemsModels;
}

// It also ends when the time is up, so the end of the wait doesn't prove that the list is there.
Task<> LostThings::UntilThere(std::stop_token stop) const
{
    // Longer than for a picture, as a choice depends on it: a silent server is asked again after ten seconds.
    constexpr Seconds patience = 12s;
    const auto end = FrameLoop::Current().RealTime() + patience;
    return WaitUntil(
        [this, end] { return _open->ItemsModels || FrameLoop::Current().RealTime() > end; }, std::move(stop));
}

// With offers priced 30, 0 and 0 that lead to slides 5, 7 and 9, the way on is 7; if all had a
// price, it would be that of the first offer.
Shared<SlideModel> LostThings::LeadPast(Shared<SlideModel> slide, bool isTooLate) const
{
    if (!slide->HasItemsChoices() || (!_open->ItemsModels && !isTooLate) || IsOffered(*slide))
        return slide;
    Log::Error(QString("Slide %1 offers things that aren't there").arg(slide->id));
    const auto& offers = slide->items_choices;
    const auto free = std::ranges::find(offers, 0, &ItemChoiceModel::Price);
    ChildModel way;
    way.id = (free == offers.end() ? offers.begin() : free)->Slide;
    // The change is made on a copy, as the slide is shared and its offers are still needed by
    // UntilOffered.
    const auto led = std::make_shared<SlideModel>(*slide);
    led->childs = {way};
    led->items_choices.clear();
    led->relationChanges.clear(); // a slide that offers things never applies these
    return led;
}

// Pass the slide with its offers, not the stripped copy from LeadPast: without offers IsOffered
// stays false, and only the stop token could end the wait.
Task<> LostThings::UntilOffered(Shared<SlideModel> slide, std::stop_token stop) const
{
    return WaitUntil([this, slide] { return IsOffered(*slide); }, std::move(stop));
}

// Where every offer has a price, one existing item is enough, even if the reader can't afford it
// now. Where one was free, an existing item must also be payable, or the reader would be stuck
// once the free one is gone.
bool LostThings::IsOffered(const SlideModel& slide) const
{
    const auto& offers = slide.items_choices;
    const bool isPaidOnly = std::ranges::find(offers, 0, &ItemChoiceModel::Price) == offers.end();
    return std::ranges::any_of(
        offers, [&](const auto& choice) { return IsThere(choice) && (isPaidOnly || CanPay(choice)); });
}

bool LostThings::IsThere(const ItemChoiceModel& choice) const
{
    return std::ranges::any_of(ListOf(_open->ItemsModels), [&](const auto& item) { return item->Id == choice.ItemId; });
}

// A gold rush isn't reckoned with: it may be over when they choose.
bool LostThings::CanPay(const ItemChoiceModel& choice) const
{
    using enum StoryCurrencyPanel::CurrencyType;
    if (choice.Price == 0 || _purchases->IsItemChoicePurchased(_open->currentStoryId(), choice.Id))
        return true;
    if (choice.CurrencyType == Coffee)
        return _balances->softCurrencyProperty() >= choice.Price;
    if (choice.CurrencyType == Stat) {
        const StatInfo stat(choice.StatId, choice.Price, *_open, *_stats, *_relations);
        return !stat.StatModel || stat.IsCanWrite || stat.IsCanPass;
    }
    return choice.CurrencyType == Star || _balances->hardCurrencyProperty() >= choice.Price; // stars are only shown
}

} // namespace Code
