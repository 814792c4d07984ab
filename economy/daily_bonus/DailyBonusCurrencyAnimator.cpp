/*
 * Holds a gift back from the currency counters although the balance already contains it. LeaveOut
 * sets _gift, each change of a balance makes Show work out the values anew, and GiveBack empties
 * _gift after a pause, which returns the counters to the real balances.
 */
#include "economy/daily_bonus/DailyBonusCurrencyAnimator.h"

#include "economy/ICurrencyDisplayService.h"
#include "economy/ICurrencyService.h"
#include "platform/FrameLoop.h"

namespace Code {

namespace {
constexpr Seconds PauseBeforeCounting = 500ms;
}

void DailyBonusCurrencyAnimator::Construct(ICurrencyService& balances, ICurrencyDisplayService& counters)
{
    _balances = &balances;
    _counters = &counters;
}

void DailyBonusCurrencyAnimator::Initialize()
{
    for (const auto* balance :
        {&_balances->softCurrencyProperty(), &_balances->hardCurrencyProperty(), &_balances->trophyCurrencyProperty()})
        _changes += balance->Watch([this](int) { Show(); });
}

void DailyBonusCurrencyAnimator::LeaveOut(const DailyReward& gift)
{
    // Otherwise a GiveBack still waiting for the earlier gift would empty the new one.
    _givingBack.Stop();
    _gift = gift;
    Show();
}

void DailyBonusCurrencyAnimator::Show()
{
    // An empty gift removes the custom values instead of setting them to the balance.
    if (_gift == DailyReward())
        return _counters->ClearCustomValues();
    const auto show = [this](CurrencyType type, int balance, int amount) {
        // A balance of 120 with a gift of 50 shows 70; a balance smaller than the gift shows 0.
        _counters->SetCustomValue(type, std::max(0, balance - amount));
    };
    show(CurrencyType::Coffee, _balances->softCurrencyProperty(), _gift.Coffee);
    show(CurrencyType::Donut, _balances->hardCurrencyProperty(), _gift.Donut);
    show(CurrencyType::Star, _balances->trophyCurrencyProperty(), _gift.Star);
}

void DailyBonusCurrencyAnimator::GiveBack()
{
    Forget(GiveBackLater(_givingBack.Restart()));
}

Task<> DailyBonusCurrencyAnimator::GiveBackLater(std::stop_token stop)
{
    co_await DelayRealtime(PauseBeforeCounting, stop);
    // Emptied before Show, which then clears the custom values; the copy still tells which
    // currencies to highlight.
    const auto gift = std::exchange(_gift, {});
    Show();
    for (const auto& [type, amount] : {std::pair(CurrencyType::Coffee, gift.Coffee),
             std::pair(CurrencyType::Donut, gift.Donut), std::pair(CurrencyType::Star, gift.Star)})
        if (amount > 0)
            _counters->HighlightCurrency(type);
}

} // namespace Code
