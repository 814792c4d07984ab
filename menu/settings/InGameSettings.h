/*
 * Opens the settings during a story through a factory that it doesn't own; Construct has to come
 * before Open.
 */
#pragma once

#include "menu/settings/SettingsScreen.h"
#include "story/menu_bar/IInGameSettings.h"

namespace Code {

class InGameSettings : public IInGameSettings
{
public:
    void Construct(SettingsScreen::InGameFactory& screens) { _screens = &screens; }
    UIElement& Open() override;

private:
    SettingsScreen::InGameFactory* _screens = nullptr;
};

} // namespace Code
