#pragma once

#include "platform/Behaviour.h"
#include "platform/Button.h"
#include "platform/Event.h"
#include "platform/Routine.h"

namespace Code {

class DebugPanels;

// Opens a testers' panel. Held for three seconds it hides itself and the debug console, for pictures of the game; held
// again, in the same place, it brings both back.
class CheatsButton : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(CheatsButtonBehaviour)
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(bool isShown MEMBER _isVisible NOTIFY visibilityChanged)
public:
    Event<> ClickEvent;

    void Construct(DebugPanels* debugPanels) { _debugPanels = debugPanels; }

    bool IsInteractable() const { return _button->IsInteractable(); }
    void SetInteractable(bool isInteractable) { _button->SetInteractable(isInteractable); }

signals:
    void visibilityChanged();

protected:
    void Awake() override;

private:
    Task<> Hold(std::stop_token stop);
    void OnClick();

    DebugPanels* _debugPanels = nullptr;
    Button* _button = nullptr;
    bool _isVisible = true;
    bool _isChangedVisibility = false; // the click that ends a hold is none
    Routine _hold;
    Subscription _clicks;
};

} // namespace Code
