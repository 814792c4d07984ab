/*
 * Registers the gold rush service, the menu offer, both widgets and the time view, and adds an
 * optional loading step that asks the server about the rush by the first screen.
 */
#include "economy/promotions/gold_rush/GoldRushBindings.h"

#include "core/OptionalStep.h"
#include "economy/promotions/gold_rush/GoldRushMenuWidget.h"
#include "economy/promotions/gold_rush/GoldRushService.h"
#include "economy/promotions/gold_rush/GoldRushTimeView.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

void BindGoldRush(Container& application)
{
    application.Bind<GoldRushService>().As<IGoldRushService>();
    // The token is empty, so the check can't be stopped through it.
    BindOptionalStep<GoldRushService>(application, LoadingPlace::FirstScreen, "the gold rush",
        [](GoldRushService& goldRush) { return goldRush.CheckGoldenRushStatus({}); });
    application.Bind<GoldRushOffer>().As<IGoldRushOffer>();
    BindScreen<GoldRushMenuWidget>(application);
    BindScreen<GoldRushStoryWidget>(application);
    Behaviour::Link<GoldRushTimeView>();
}

} // namespace Code
