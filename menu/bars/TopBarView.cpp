#include "menu/bars/TopBarView.h"

#include "server/AnalyticsEvent.h"

namespace Code {

void TopBarView::Awake()
{
    _clicks = _settingsButton->Clicked.Subscribe([this] {
        ClickSettingsButton();
        _settingsFactory->Create(false);
        AnalyticsEvent::SettingsOpen("MainMenu");
    });
}

} // namespace Code
