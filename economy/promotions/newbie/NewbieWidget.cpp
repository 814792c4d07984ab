/*
 * Swaps the expired offer for a popup that says so; its button leads on to the store.
 */
#include "economy/promotions/newbie/NewbieWidget.h"

#include "ui/popups/IPopupBuilderService.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

void NewbieWidget::Construct(IMainMenuScreensManager& mainMenuScreensManager, IPopupBuilderService& popups)
{
    _mainMenuScreensManager = &mainMenuScreensManager;
    _popups = &popups;
}

void NewbieWidget::Expire()
{
    // Captures the screens manager itself and not this, since the widget has already closed when
    // the player taps the button.
    const auto openStore = [screens = _mainMenuScreensManager](IInfoPopupWidget& popup) {
        screens->OpenStoreScreen(StoreButtonType::Coffee, "MainMenu");
        popup.Close();
    };
    Forget(_popups->NewAnimatedPopup("NewbieExpired")
            .WithTitle("Offer.Over")
            .AddContent("Offer.Newbie.Over")
            .AddPrimaryButton("MenuWidget.ToShop.Exclamation", openStore)
            .WithTopCloseButton()
            .CreateAndShow());
    Close();
}

} // namespace Code
