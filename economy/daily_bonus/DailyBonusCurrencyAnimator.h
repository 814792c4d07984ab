#pragma once

#include "economy/ICurrencyDisplayService.h"
#include "economy/daily_bonus/DailyBonusRecords.h"

#include <set>

namespace Code {

// As long as it lives the counters show what the player had before the gift; then they run up to what is there.
class DailyBonusCurrencyAnimator
{
public:
    DailyBonusCurrencyAnimator(ICurrencyDisplayService& currencyDisplayService, const DailyReward& credited);
    DailyBonusCurrencyAnimator(const DailyBonusCurrencyAnimator&) = delete;
    DailyBonusCurrencyAnimator& operator=(const DailyBonusCurrencyAnimator&) = delete;
    ~DailyBonusCurrencyAnimator();

    // Of what is on the balance already.
    void Hold(const DailyReward& credited);

private:
    ICurrencyDisplayService& _currencyDisplayService;
    std::set<CurrencyType> _credited;
};

} // namespace Code
