/*
 * Moves the foot panel of an item choice and fades its balances, both by tweens that replace
 * whichever one is still running. The panel's position and turn are plain numbers that QML follows
 * through the signal moved.
 */
#include "story/widgets/items/ItemsChooseAnimators.h"

namespace Code {

void ItemsChooseBottomWidgetAnimator::Awake()
{
    _pushes = _pushButton->Clicked.Subscribe([this] { Move(!_isDown); });
}

void ItemsChooseBottomWidgetAnimator::Put(bool down)
{
    _isDown = down;
    _lowered = down ? _moveOffset : 0;
    _turned = down ? 180 : 0;
    emit moved();
}

void ItemsChooseBottomWidgetAnimator::Move(bool down)
{
    // The fold state flips at once, while position and turn catch up.
    _isDown = down;
    emit moved();
    _moving.Kill();
    _turning.Kill();
    _pushButton->SetInteractable(false);
    const double to = down ? _moveOffset : 0;
    // Speed is fixed, so time depends on the way left: by default 515 units at 750 a second take
    // about 0.69 s, and half of that from halfway. The turn always takes its full duration.
    _moving = Tween(
        _lowered, to, Seconds(std::abs(to - _lowered) / _panelMoveSpeed),
        [this](double lowered) {
            _lowered = lowered;
            emit moved();
        },
        QEasingCurve::Linear);
    // The flag is read when the move ends, so a button disabled on the way stays disabled.
    _moving.Then([this] { _pushButton->SetInteractable(!_isDisabledPushButton); }).Start(Life());
    _turning = Tween(
        _turned, down ? 180 : 0, Seconds(_rotationDuration),
        [this](double turned) {
            _turned = turned;
            emit moved();
        },
        QEasingCurve::Linear);
    _turning.Start(Life());
}

void ItemsChooseBottomWidgetAnimator::DisablePushButton()
{
    _isDisabledPushButton = true;
    _pushButton->SetInteractable(false);
}

Tween ItemsChooseCurrencyPanelAnimator::Fade(double from, double to)
{
    return Tween(from, to, DURATION, [this](double alpha) { _canvasGroup->SetAlpha(alpha); });
}

void ItemsChooseCurrencyPanelAnimator::FadeOut()
{
    _sequence.Kill();
    _sequence = Fade(_canvasGroup->Alpha(), 0);
    _sequence.Start(Life());
}

void ItemsChooseCurrencyPanelAnimator::FadeOutAndFadeIn(std::function<void()> whileOut)
{
    _sequence.Kill();
    // When already invisible there is nothing to fade, and an empty tween leads straight to the
    // callback.
    _sequence = _canvasGroup->Alpha() > 0 ? Fade(_canvasGroup->Alpha(), 0) : Tween();
    _sequence.Then(std::move(whileOut)).Then(Fade(0, 1)).Start(Life());
}

} // namespace Code
