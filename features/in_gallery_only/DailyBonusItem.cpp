/*
 * Fills a calendar cell that holds a free and a premium gift. DailyBonusItem passes each amount
 * and state on to the two sub-items, which show or hide the parts that the template gave them.
 */
#include "features/in_gallery_only/DailyBonusItem.h"

#include "economy/daily_bonus/DailyBonusRecords.h"
#include "platform/Log.h"

namespace Code {

void DailyBonusSubItem::SetAmount(CurrencyType currency, std::optional<int> amount)
{
    // The enum's own name is the key: CurrencyType::Coffee gives "Coffee", which must equal an
    // item's _currencyType exactly, or the amount is logged and dropped.
    const QString name = boost::describe::enum_to_string(currency, "");
    const auto item = std::ranges::find(_items, name, &DailyBonusItemType::_currencyType);
    if (item == _items.end()) {
        Log::Error(QString("you're trying to get %1 but it's not present in the cache of view %2")
                .arg(name, parentItem() ? parentItem()->objectName() : QString()));
        return;
    }
    // Only a missing amount hides the element. A zero is shown, as "+0".
    SetShown((*item)->_element, amount.has_value());
    if (amount)
        (*item)->_amount->SetText("+" + QString::number(*amount));
}

void DailyBonusSubItem::SetShown(QQuickItem* part, bool isShown)
{
    if (part)
        part->setVisible(isShown);
}

void DailyBonusItem::SetLabels(const QString& freeLabel, const QString& premiumLabel)
{
    _freeItem->SetLabel(freeLabel);
    _premiumItem->SetLabel(premiumLabel);
}

void DailyBonusItem::SetCurrencyData(const EverydayRewardDto& entry)
{
    _freeItem->SetAmount(CurrencyType::Coffee, entry.coffee);
    _freeItem->SetAmount(CurrencyType::Donut, entry.donuts);
    _freeItem->SetAmount(CurrencyType::Star, entry.star);
    _premiumItem->SetAmount(CurrencyType::Coffee, entry.coffee_premium);
    _premiumItem->SetAmount(CurrencyType::Donut, entry.donuts_premium);
    _premiumItem->SetAmount(CurrencyType::Star, entry.star_premium);
}

void DailyBonusItem::SetFreeItemState(DailyBonusItemState state)
{
    // The free gift knows no lock, so Blocked leaves it as it was, just as Disabled does.
    if (state != DailyBonusItemState::Taken && state != DailyBonusItemState::Available)
        return;
    _freeItem->SetBlocked(state == DailyBonusItemState::Taken);
    _freeItem->SetChecked(state == DailyBonusItemState::Taken);
}

void DailyBonusItem::SetPremItemState(DailyBonusItemState state)
{
    if (state == DailyBonusItemState::Disabled)
        return;
    // Taken shows the panel and the check, Blocked the panel and the lock, Available none of the
    // three.
    _premiumItem->SetBlocked(state != DailyBonusItemState::Available);
    _premiumItem->SetChecked(state == DailyBonusItemState::Taken);
    _premiumItem->SetLocked(state == DailyBonusItemState::Blocked);
}

} // namespace Code
