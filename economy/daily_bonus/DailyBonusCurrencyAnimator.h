#pragma once

#include "economy/ICurrencyDisplayService.h"
#include "economy/daily_bonus/DailyBonusRecords.h"

namespace Code {

// As long as it lives the counters show what the player had before the gift; then they run up to what is there.
class DailyBonusCurrencyAnimator
{
public:
    DailyBonusCurrencyAnimator(ICurrencyDisplayService& currencyDisplayService, const DailyReward& credited);
    DailyBonusCurrencyAnimator(const DailyBonusCurrencyAnimator&) = delete;
    DailyBonusCurrencyAnimator& operator=(const DailyBonusCurrencyAnimator&) = delete;
    ~DailyBonusCurrencyAnimator();

private:
    ICurrencyDisplayService& _currencyDisplayService;
    std::vector<CurrencyType> _credited;
};

} // namespace Code
