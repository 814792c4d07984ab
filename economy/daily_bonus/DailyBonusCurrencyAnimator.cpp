#include "economy/daily_bonus/DailyBonusCurrencyAnimator.h"

namespace Code {

DailyBonusCurrencyAnimator::DailyBonusCurrencyAnimator(
    ICurrencyDisplayService& currencyDisplayService, const DailyReward& credited)
    : _currencyDisplayService(currencyDisplayService)
{
    Hold(credited);
}

void DailyBonusCurrencyAnimator::Hold(const DailyReward& credited)
{
    const auto hold = [&](CurrencyType type, int balance, int amount) {
        if (amount <= 0)
            return;
        _credited.insert(type);
        _currencyDisplayService.SetCustomValue(type, std::max(0, balance - amount));
    };
    hold(CurrencyType::Coffee, _currencyDisplayService.softCurrencyProperty(), credited.Coffee);
    hold(CurrencyType::Donut, _currencyDisplayService.hardCurrencyProperty(), credited.Donut);
    hold(CurrencyType::Star, _currencyDisplayService.trophyCurrencyProperty(), credited.Star);
}

DailyBonusCurrencyAnimator::~DailyBonusCurrencyAnimator()
{
    if (_credited.empty())
        return;
    _currencyDisplayService.ClearCustomValues();
    for (const auto type : _credited)
        _currencyDisplayService.HighlightCurrency(type);
}

} // namespace Code
