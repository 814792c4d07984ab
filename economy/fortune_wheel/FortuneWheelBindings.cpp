/*
 * Registers the parts of the fortune wheel with the application container, its UI included, and
 * hooks the service into the loading of the menu and into what follows a purchase.
 */
#include "economy/fortune_wheel/FortuneWheelBindings.h"

#include "core/OptionalStep.h"
#include "economy/fortune_wheel/FortunePersistentDataStorage.h"
#include "economy/fortune_wheel/FortuneService.h"
#include "economy/fortune_wheel/FortuneWheelCharactersIconStorage.h"
#include "economy/fortune_wheel/FortuneWheelController.h"
#include "economy/fortune_wheel/FortuneWheelNotices.h"
#include "economy/fortune_wheel/FortuneWheelReader.h"
#include "economy/fortune_wheel/FortuneWheelServerService.h"
#include "economy/fortune_wheel/ui/FortuneWheelUIBindings.h"
#include "economy/purchases/PurchaseFollowUp.h"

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
    // Whoever needs the service asks for one of these interfaces; another one that it implements
    // has to be added here to be bound too.
    application.Bind<FortuneService>().As<IFortuneService, IFortuneViewNotification, IPlayerMemory>();
    BindFortuneWheelUI(application);
    // CheckNotification isn't called here, only handed over as a step of the menu's loading, just
    // as UpdateCheckFortuneWheelAsync is for purchases below.
    BindOptionalStep<FortuneService>(
        application, LoadingPlace::Menu, "the fortune wheel", &FortuneService::CheckNotification);
    BindPurchaseFollowUp<FortuneService>(application, &FortuneService::UpdateCheckFortuneWheelAsync);
}

} // namespace Code
