/*
 * Swings the picture's colour between its own and _targetColor while the notification is on. Awake
 * must read the own colour before a tween changes it, and applies the present state itself, since
 * the event tells only of changes.
 */
#include "ui/parts/BlinkView.h"

namespace Code {

void BlinkView::Awake()
{
    _originalColor = _image->property("color").value<QColor>();
    _changes = _notification->OnNotificationChanged.Subscribe([this](bool isOn) { OnNotificationStatusChanged(isOn); });
    OnNotificationStatusChanged(_notification->IsNotificationEnabled());
}

void BlinkView::OnNotificationStatusChanged(bool isEnabled)
{
    _blinkTween.Kill();
    if (!isEnabled) {
        // The killed tween leaves the colour wherever it was, so it is put back by hand.
        _image->setProperty("color", _originalColor);
        return;
    }
    const auto present = _image->property("color").value<QColor>();
    const auto show = [this](const QColor& colour) { _image->setProperty("color", colour); };
    _blinkTween = Tween(present, _targetColor, 500ms, show, QEasingCurve::InOutSine);
    _blinkTween.Then(_targetColor, present, 500ms, show, QEasingCurve::InOutSine).Forever().Start(Life());
}

} // namespace Code
