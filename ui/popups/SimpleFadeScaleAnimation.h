/*
 * Holds the settings of one popup animation: how long showing and hiding take, and the scale for
 * each. They are given once at construction and have no setters. Showing and hiding are separate
 * tasks, and each gets its popup's parts and a stop token.
 */
#pragma once

#include "platform/FrameLoop.h"
#include "ui/popups/IPopupAnimation.h"

namespace Code {

// The box grows and appears, shrinks and fades; the blackout with it.
class SimpleFadeScaleAnimation : public IPopupAnimation
{
public:
    static constexpr Seconds SHOW_SCALE_DELAY = 0.1s;

    SimpleFadeScaleAnimation(Seconds showDuration, Seconds hideDuration, double startScale, double hideScale)
        : _showDuration(showDuration), _hideDuration(hideDuration), _startScale(startScale), _hideScale(hideScale)
    {
    }
    Task<> ShowAnimation(PopupAnimationParams params, bool showBlackout, std::stop_token life) override;
    Task<> HideAnimation(PopupAnimationParams params, bool hideBlackout, std::stop_token life) override;

private:
    Seconds _showDuration, _hideDuration;
    double _startScale, _hideScale;
};

} // namespace Code
