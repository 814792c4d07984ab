/*
 * Registers the daily gift's classes and its screen with the container, and has Greet called both
 * while a player loads and as a daily step.
 */
#include "economy/daily_bonus/DailyBonusBindings.h"

#include "core/OptionalStep.h"
#include "economy/NewDay.h"
#include "economy/daily_bonus/DailyBonusCurrencyAnimator.h"
#include "economy/daily_bonus/DailyBonusSaver.h"
#include "economy/daily_bonus/DailyBonusService.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

void BindDailyBonus(Container& application)
{
    application.Bind<NewDay>().Eager();
    application.Bind<DailyBonusSaver>();
    application.Bind<DailyBonusCurrencyAnimator>();
    application.Bind<DailyBonusService>().As<IDailyBonusService, IPlayerMemory>();
    // Should this step and the daily one overlap, DailyBonusService::Ask lets both wait for the
    // same question.
    BindOptionalStep<DailyBonusService>(application, LoadingPlace::Player, "the daily gift", &DailyBonusService::Greet);
    BindDailyStep<DailyBonusService>(application, &DailyBonusService::Greet);
    BindScreen<DailyBonusWidget>(application);
}

} // namespace Code
