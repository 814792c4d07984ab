#include "menu/description/CoffeeWidget.h"

#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

void CoffeeWidget::Awake()
{
    _clicks = _storeButton->Clicked.Subscribe([this] { OnStore(); });
}

void CoffeeWidget::OnStore()
{
    if (_mainMenuScreensManager)
        _mainMenuScreensManager->OpenStoreScreen(StoreButtonType::Coffee, "CoffeeWindow");
    Close();
}

} // namespace Code
