/*
 * A press starts a timed hold and a release stops it. If the hold runs its full time, it flips the
 * visibility of the button and the console, and leaves a flag that makes OnClick swallow the click
 * of that same press.
 */
#include "ui/debug/CheatsButton.h"

#include "platform/FrameLoop.h"
#include "server/DebugPanels.h"

namespace Code {

namespace {
constexpr Seconds HoldTime = 3s;
}

void CheatsButton::Awake()
{
    connect(_button, &Button::pressedChanged, this, [this] {
        if (_button->IsPressed())
            Forget(Hold(_hold.Restart()));
        else
            _hold.Stop();
    });
    _clicks = _button->Clicked.Subscribe([this] { OnClick(); });
}

Task<> CheatsButton::Hold(std::stop_token stop)
{
    co_await Delay(HoldTime, stop);
    _isChangedVisibility = true;
    _isVisible = !_isVisible;
    emit visibilityChanged();
    // Both the panels and their console may be absent; the button then hides alone.
    if (const auto console = _debugPanels ? _debugPanels->Console() : nullptr)
        console->SetVisibility(_isVisible);
}

void CheatsButton::OnClick()
{
    if (!std::exchange(_isChangedVisibility, false))
        ClickEvent();
}

} // namespace Code
