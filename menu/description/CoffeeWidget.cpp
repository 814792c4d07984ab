/*
 * Closes the coffee window either by itself, when a cup has arrived, or on a press of the store
 * button, which first opens the store if that is possible.
 */
#include "menu/description/CoffeeWidget.h"

#include "economy/ICurrencyService.h"
#include "platform/Taps.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

void CoffeeWidget::Awake()
{
    _clicks = _storeButton->Clicked.Subscribe([this] { OnStore(); });
}

// Not under a finger, which may be about to press the button.
Task<> CoffeeWidget::CloseWithNextCup()
{
    // All three must hold at the same moment, so a cup that arrives while the widget is hidden
    // closes it only later.
    co_await WaitUntil(
        [this] { return _currency->softCurrencyProperty() > 0 && isVisible() && !Taps::Shared().LieOn(*this); });
    Close();
}

bool CoffeeWidget::HasStore() const
{
    return _mainMenuScreensManager && _mainMenuScreensManager->CanOpen(ScreenName::Store);
}

void CoffeeWidget::OnStore()
{
    if (HasStore())
        _mainMenuScreensManager->OpenStoreScreen(StoreButtonType::Coffee, "CoffeeWindow");
    Close();
}

} // namespace Code
