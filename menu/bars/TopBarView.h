#pragma once

#include "menu/settings/SettingsScreen.h"
#include "platform/Behaviour.h"
#include "platform/Button.h"

namespace Code {

// What hangs at the top of the menu's screens: balances and the way to the settings.
class TopBarView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _settingsButton MEMBER _settingsButton)
    QML_NAMED_ELEMENT(TopBarViewBehaviour)
public:
    Event<> ClickSettingsButton;

    void Construct(SettingsScreen::Factory& settingsFactory) { _settingsFactory = &settingsFactory; }

protected:
    void Awake() override;

private:
    SettingsScreen::Factory* _settingsFactory = nullptr;
    Button* _settingsButton = nullptr;
    Subscription _clicks;
};

} // namespace Code
