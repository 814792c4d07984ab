/*
 * Registers the settings screen and what goes with it in the application, with two separate
 * factories for the one screen; TopBarView takes SettingsScreen::Factory.
 */
#include "menu/SettingsBindings.h"

#include "menu/ProfileExit.h"
#include "menu/SettingsScreen.h"
#include "menu/TopBarView.h"
#include "ui/ScreenBinding.h"

namespace Code {

void BindSettings(Container& application)
{
    Behaviour::Link<ProgressTransfer>();
    Behaviour::Link<TopBarView>();
    BindScreenPrefab<SettingsScreen>(application);
    BindResourceScreenFactory<SettingsScreen::Factory>(application);
    BindResourceScreenFactory<SettingsScreen::InGameFactory>(application);
    application.Bind<ProfileExit>();
}

} // namespace Code
