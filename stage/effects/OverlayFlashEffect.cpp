/*
 * Covers the picture with a colour that comes, stays for a second and goes, and meanwhile keeps
 * left clicks from what lies below.
 */
#include "story/stage/effects/OverlayFlashEffect.h"

#include "story/stage/effects/BackgroundEffects.h"

#include <QMouseEvent>

namespace Code {

void OverlayFlashEffect::Init(const FlashConfig& config)
{
    Stop();
    _colour = config.Color;
    // Opacity alone does the fading, so the colour itself has to be solid.
    _colour.setAlpha(255);
    emit colourChanged();
    setAcceptedMouseButtons(Qt::LeftButton);
    const auto show = [this](double opacity) { setOpacity(opacity); };
    Tween(0, 1, DurationAt(config.ShowSpeed), show, SmoothEase())
        .Wait(1s)
        .Then(1, 0, DurationAt(config.FadeSpeed), show, SmoothEase())
        .Then([this] { setAcceptedMouseButtons(Qt::NoButton); })
        .Start(_flash.Restart());
}

void OverlayFlashEffect::Stop()
{
    _flash.Stop();
    setOpacity(0);
    // A flash cut short never gets to its last step, so clicks are let through again here.
    setAcceptedMouseButtons(Qt::NoButton);
}

void OverlayFlashEffect::mousePressEvent(QMouseEvent* press)
{
    press->accept();
}

} // namespace Code
