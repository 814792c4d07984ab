/*
 * Carries out the entries of the side menu. The store and the settings close the menu before they
 * open their own screen; the other entries don't call Close. The store, the settings and support
 * report to analytics with "Sidebar" as the source.
 */
#include "menu/widgets/MenuWidget.h"

#include "core/Settings.h"
#include "economy/ISubscriptionsService.h"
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

bool MenuWidget::HasSubscription() const
{
    // Subscriptions are reached through a tab of the store, so without an enabled store this is
    // false, whatever the subscriptions service says.
    return HasStore() && _subscriptionsService && _subscriptionsService->SubscriptionAvailable();
}

void MenuWidget::OpenStore(StoreButtonType tab)
{
    Close();
    // There may be no screen to get; then no tab is selected and no opening is reported, though
    // the menu has closed already.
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

// The studio's VK group answers questions, too.
void MenuWidget::openChannel(const QString& network)
{
    if (network == "VK")
        AnalyticsEvent::SupportOpen("Sidebar");
    OpenSocialChannel(network);
}

} // namespace Code
