#include "story/gameplay/LostThings.h"

#include "characters/LookLists.h"
#include "economy/ICurrencyService.h"
#include "economy/IInGamePurchasesService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/SlideModel.h"
#include "story/widgets/choices/StatInfo.h"
#include "story/widgets/items/ItemModel.h"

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

Task<> LostThings::UntilThere(std::stop_token stop) const
{
    constexpr Seconds patience = 12s; // a choice is worth more than a picture, and what is silent is asked every ten
    const auto end = FrameLoop::Current().RealTime() + patience;
    return WaitUntil(
        [this, end] { return _open->ItemsModels || FrameLoop::Current().RealTime() > end; }, std::move(stop));
}

void LostThings::LeadPast(SlideModel& slide, bool isTooLate) const
{
    if (!slide.HasItemsChoices() || (!_open->ItemsModels && !isTooLate))
        return;
    const auto& offers = slide.items_choices;
    const auto free = std::ranges::find(offers, 0, &ItemChoiceModel::Price);
    const bool isPaidOnly = free == offers.end();
    if (std::ranges::any_of(
            offers, [&](const auto& choice) { return IsThere(choice) && (isPaidOnly || CanPay(choice)); }))
        return;
    Log::Error(QString("Slide %1 offers things that aren't there").arg(slide.id));
    ChildModel way;
    way.id = (isPaidOnly ? offers.begin() : free)->Slide;
    slide.childs = {way};
    slide.items_choices.clear();
    slide.relationChanges.clear(); // they never counted there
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
