#include "economy/daily_bonus/DailyBonusCurrencyAnimator.h"

namespace Code {

DailyBonusCurrencyAnimator::DailyBonusCurrencyAnimator(
    ICurrencyDisplayService& currencyDisplayService, const DailyReward& credited)
    : _currencyDisplayService(currencyDisplayService)
{
    const auto hold = [&](CurrencyType type, int balance, int amount) {
        if (amount <= 0)
            return;
        _credited.push_back(type);
        currencyDisplayService.SetCustomValue(type, std::max(0, balance - amount));
    };
    hold(CurrencyType::Coffee, currencyDisplayService.softCurrencyProperty(), credited.Coffee);
    hold(CurrencyType::Donut, currencyDisplayService.hardCurrencyProperty(), credited.Donut);
    hold(CurrencyType::Star, currencyDisplayService.trophyCurrencyProperty(), credited.Star);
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
