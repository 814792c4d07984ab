/*
 * Registers the settings with the application's container: two QML behaviours, one screen prefab
 * with its two factories, and the services that the screen uses.
 */
#include "menu/settings/SettingsBindings.h"

#include "economy/purchases/PurchaseFollowUp.h"
#include "menu/settings/DeviceGuest.h"
#include "menu/settings/InGameSettings.h"
#include "menu/settings/ProfileExit.h"
#include "menu/settings/SettingsScreen.h"
#include "menu/settings/SwitchRow.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

void BindSettings(Container& application)
{
    Behaviour::Link<ProgressTransfer>();
    Behaviour::Link<SwitchRow>();
    BindScreenPrefab<SettingsScreen>(application);
    BindResourceScreenFactory<SettingsScreen::Factory>(application);
    // Both factories make the same SettingsScreen; this one builds on OverlayUIFactory.
    BindResourceScreenFactory<SettingsScreen::InGameFactory>(application);
    application.Bind<InGameSettings>().As<IInGameSettings>();
    application.Bind<ProfileExit>();
    application.Bind<DeviceGuest>().Eager();
    // Hands NoteBuyer over as the member to call on the DeviceGuest bound above.
    BindPurchaseFollowUp<DeviceGuest>(application, &DeviceGuest::NoteBuyer);
}

} // namespace Code
