#pragma once

#include "platform/CanvasGroup.h"
#include "platform/Task.h"

namespace Code {

// The parts of a popup that an animation may move.
struct PopupAnimationParams
{
    CanvasGroup& BodyCanvasGroup;
    CanvasGroup& BlackoutCanvasGroup;
    QQuickItem& BodyTransform;
    QQuickItem& ButtonsRoot;
};

// How a popup comes and goes. It only moves between the two states; the popup itself sets them in the end.
class IPopupAnimation
{
public:
    virtual ~IPopupAnimation() = default;
    virtual Task<> ShowAnimation(PopupAnimationParams params, bool showBlackout, std::stop_token life) = 0;
    virtual Task<> HideAnimation(PopupAnimationParams params, bool hideBlackout, std::stop_token life) = 0;
};

// At once.
class NoneAnimation : public IPopupAnimation
{
public:
    Task<> ShowAnimation(PopupAnimationParams, bool, std::stop_token) override { return Finished(); }
    Task<> HideAnimation(PopupAnimationParams, bool, std::stop_token) override { return Finished(); }
};

} // namespace Code
