/*
 * Plays the animations of a popup that stands outside the queue: Start brings it in, and Close
 * hides it before the base class closes it.
 */
#include "ui/popups/PopupWidget.h"

namespace Code {

PopupAnimationParams PopupWidget::Parts() const
{
    return {*_bodyCanvasGroup, *_blackoutCanvasGroup, *_bodyRectTransform, *_bodyRectTransform};
}

void PopupWidget::Start()
{
    Forget(_animation.ShowAnimation(Parts(), true, Life()));
}

void PopupWidget::Close()
{
    // The flag is set by the first call, so closing again starts no second animation.
    if (!std::exchange(_isClosed, true))
        Forget(CloseInOrder());
}

Task<> PopupWidget::CloseInOrder()
{
    _bodyCanvasGroup->SetInteractable(false);
    co_await _animation.HideAnimation(Parts(), true, Life());
    UIWidget::Close();
}

} // namespace Code
