#include "menu/widgets/MenuWidget.h"

#include "core/Settings.h"
#include "menu/MainMenuScreen.h"
#include "server/AnalyticsEvent.h"

#include <QDesktopServices>

namespace Code {

void MenuWidget::Construct(SettingsScreen::Factory& settingsScreenFactory, ISubscriptionsService* subscriptionsService,
    IStoreService* storeService, UICanvas& uiCanvas)
{
    _settingsScreenFactory = &settingsScreenFactory;
    _subscriptionsService = subscriptionsService;
    _storeService = storeService;
    _uiCanvas = &uiCanvas;
}

void MenuWidget::OpenStore(StoreButtonType tab)
{
    Close();
    if (auto* store = _storeService->TryGetStoreScreen(false)) {
        store->SelectTab(tab);
        AnalyticsEvent::ShopOpen("Sidebar");
    }
}

void MenuWidget::openMain()
{
    _uiCanvas->Clear<MainMenuScreen>();
}

void MenuWidget::openSettings()
{
    Close();
    _settingsScreenFactory->Create(false);
    AnalyticsEvent::SettingsOpen("Sidebar");
}

void MenuWidget::openSupport()
{
    AnalyticsEvent::SupportOpen("Sidebar");
    QDesktopServices::openUrl(Settings::SupportUrl());
}

} // namespace Code
