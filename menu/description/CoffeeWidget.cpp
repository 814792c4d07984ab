#include "menu/description/CoffeeWidget.h"

#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

void CoffeeWidget::Awake()
{
    _clicks = _storeButton->Clicked.Subscribe([this] { OnStore(); });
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
