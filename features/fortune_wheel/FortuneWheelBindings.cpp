/*
 * Registers the wheel's classes and its UI with the container, then hooks FortuneService into the
 * menu's loading, the start of a day and the time after a purchase.
 */
#include "features/fortune_wheel/FortuneWheelBindings.h"

#include "core/OptionalStep.h"
#include "economy/NewDay.h"
#include "economy/purchases/PurchaseFollowUp.h"
#include "features/fortune_wheel/FortunePersistentDataStorage.h"
#include "features/fortune_wheel/FortuneService.h"
#include "features/fortune_wheel/FortuneWheelCharactersIconStorage.h"
#include "features/fortune_wheel/FortuneWheelController.h"
#include "features/fortune_wheel/FortuneWheelNotices.h"
#include "features/fortune_wheel/FortuneWheelReader.h"
#include "features/fortune_wheel/FortuneWheelServerService.h"
#include "features/fortune_wheel/ui/FortuneWheelUIBindings.h"

namespace Code {

void BindFortuneWheel(Container& application)
{
    application.Bind<FortuneWheelServerService>();
    application.Bind<FortuneWheelReader>();
    application.Bind<FortuneWheelNotices>();
    application.Bind<FortunePersistentDataStorage>();
    application.Bind<FortuneWheelCharactersIconStorage>();
    application.Bind<FortuneRewardQueue>();
    application.Bind<FortuneWheelController>();
    // The hooks below rely on what this object remembers, such as the open widget, so they must
    // reach the same one that opens the wheel.
    application.Bind<FortuneService>().As<IFortuneService, IFortuneViewNotification, IPlayerMemory>();
    BindFortuneWheelUI(application);
    BindOptionalStep<FortuneService>(
        application, LoadingPlace::Menu, "the fortune wheel", &FortuneService::CheckNotification);
    BindDailyStep<FortuneService>(application, &FortuneService::BeginDay);
    // With no wheel open this ends at once, whereas BeginDay then falls back to CheckNotification.
    BindPurchaseFollowUp<FortuneService>(application, &FortuneService::UpdateCheckFortuneWheelAsync);
}

} // namespace Code
