/*
 * Fills each cell with labels, sample amounts and a state that repeats every four days, so day 5
 * has the state of day 1.
 */
#include "gallery/GalleryDays.h"

#include "economy/daily_bonus/DailyBonusRecords.h"

namespace Code {

void GalleryDays::Start()
{
    for (qsizetype day = 0; day < _days.size(); ++day) {
        auto& cell = *_days[day];
        const auto state = DailyBonusItemState(day % 4);
        cell.SetLabels(_freeLabel, _premiumLabel);
        // The first day has no star gift; day 3 has 3.
        cell.SetCurrencyData({.coffee = 1,
            .star = day ? std::optional(int(day)) : std::nullopt,
            .donuts_premium = 5,
            .coffee_premium = 2});
        cell.SetFreeItemState(state);
        cell.SetPremItemState(state);
    }
}

} // namespace Code
