/*
 * Records that the settings were opened from the game, then creates their screen.
 */
#include "menu/settings/InGameSettings.h"

#include "server/AnalyticsEvent.h"

namespace Code {

UIElement& InGameSettings::Open()
{
    AnalyticsEvent::SettingsOpen("Game");
    return _screens->Create(true);
}

} // namespace Code
