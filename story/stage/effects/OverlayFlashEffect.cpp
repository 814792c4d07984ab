/*
 * Runs the flash as one chain on the item's opacity: rise, a second at the peak, fall. While it
 * runs the item takes left clicks, and releasing one ends it through Stop.
 */
#include "story/stage/effects/OverlayFlashEffect.h"

#include "story/stage/effects/BackgroundEffects.h"

#include <QMouseEvent>

namespace Code {

void OverlayFlashEffect::Init(const FlashConfig& config)
{
    constexpr Seconds atPeak = 1s, longest = 10s, longestFades = longest - atPeak;
    auto rise = DurationAt(config.ShowSpeed), fall = DurationAt(config.FadeSpeed);
    // Fades share nine seconds. With 20 s each, both get 4.5; a rise of 1 s leaves 8 for the fall.
    fall = std::min(fall, longestFades - std::min(rise, longestFades / 2));
    rise = std::min(rise, longestFades - fall);
    Stop();
    _colour = config.Color;
    _colour.setAlpha(255);
    emit colourChanged();
    // Has to follow Stop, which turns the buttons off.
    setAcceptedMouseButtons(Qt::LeftButton);
    const auto show = [this](double opacity) { setOpacity(opacity); };
    Tween(0, 1, rise, show, SmoothEase())
        .Wait(atPeak)
        .Then(1, 0, fall, show, SmoothEase())
        .Then([this] { setAcceptedMouseButtons(Qt::NoButton); })
        .Start(_flash.Restart());
}

void OverlayFlashEffect::Stop()
{
    _flash.Stop();
    setOpacity(0);
    setAcceptedMouseButtons(Qt::NoButton);
}

void OverlayFlashEffect::mousePressEvent(QMouseEvent* press)
{
    press->accept();
}

void OverlayFlashEffect::mouseReleaseEvent(QMouseEvent*)
{
    Stop();
}

} // namespace Code
