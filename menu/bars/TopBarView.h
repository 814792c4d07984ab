#pragma once

#include "menu/settings/SettingsScreen.h"
#include "platform/Behaviour.h"
#include "platform/Button.h"
#include "platform/CanvasGroup.h"

namespace Code {

// What hangs at the top of the menu's screens: balances, the ways to more of them, and the settings.
class TopBarView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::Button* _coffeeButton MEMBER _coffeeButton)
    Q_PROPERTY(Code::Button* _donutButton MEMBER _donutButton)
    Q_PROPERTY(Code::Button* _starButton MEMBER _starButton)
    Q_PROPERTY(Code::Button* _settingsButton MEMBER _settingsButton)
    Q_PROPERTY(bool leadsToStore MEMBER _leadsToStore NOTIFY leadsToStoreChanged)
    QML_NAMED_ELEMENT(TopBarViewBehaviour)
public:
    Event<> ClickCoffeeButton, ClickDonutButton, ClickStarButton, ClickSettingsButton;

    void Construct(SettingsScreen::Factory& settingsFactory) { _settingsFactory = &settingsFactory; }

    void SetVisibility(bool isVisible) { _canvasGroup->SetShown(isVisible); }
    // Without a store, coffee and donuts are only counted.
    void SetLeadsToStore(bool leadsToStore);
    void SetLeadsToStars(bool leadsToStars) { _starButton->SetInteractable(leadsToStars); }

signals:
    void leadsToStoreChanged();

protected:
    void Awake() override;

private:
    SettingsScreen::Factory* _settingsFactory = nullptr;
    CanvasGroup* _canvasGroup = nullptr;
    Button* _coffeeButton = nullptr;
    Button* _donutButton = nullptr;
    Button* _starButton = nullptr;
    Button* _settingsButton = nullptr;
    bool _leadsToStore = false;
    Subscriptions _clicks;
};

} // namespace Code
