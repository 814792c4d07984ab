/*
 * Passes clicks on as events for whoever owns the bar, and opens the settings by itself.
 */
#include "menu/bars/TopBarView.h"

#include "server/AnalyticsEvent.h"

namespace Code {

void TopBarView::Awake()
{
    _clicks += _coffeeButton->Clicked.Subscribe([this] { ClickCoffeeButton(); });
    _clicks += _donutButton->Clicked.Subscribe([this] { ClickDonutButton(); });
    _clicks += _starButton->Clicked.Subscribe([this] { ClickStarButton(); });
    _clicks += _settingsButton->Clicked.Subscribe([this] {
        // Listeners hear of the click before the settings screen is created.
        ClickSettingsButton();
        _settingsFactory->Create(false);
        AnalyticsEvent::SettingsOpen("MainMenu");
    });
}

void TopBarView::SetLeadsToStore(bool leadsToStore)
{
    _leadsToStore = leadsToStore;
    emit leadsToStoreChanged();
}

} // namespace Code
