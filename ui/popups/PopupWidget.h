#pragma once

#include "ui/popups/SimpleFadeScaleAnimation.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// A popup with a template of its own, built on PopupStage. It comes and goes like those that the queue shows, but waits
// for nobody.
class PopupWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _bodyCanvasGroup MEMBER _bodyCanvasGroup)
    Q_PROPERTY(Code::CanvasGroup* _blackoutCanvasGroup MEMBER _blackoutCanvasGroup)
    Q_PROPERTY(QQuickItem* _bodyRectTransform MEMBER _bodyRectTransform)
    QML_ANONYMOUS
public:
    explicit PopupWidget(SimpleFadeScaleAnimation animation = {0.5s, 0.3s, 0.9, 0.9}) : _animation(animation) {}
    // After its animation.
    void Close() override;

protected:
    void Start() override;

private:
    PopupAnimationParams Parts() const;
    Task<> CloseInOrder();

    CanvasGroup* _bodyCanvasGroup = nullptr;
    CanvasGroup* _blackoutCanvasGroup = nullptr;
    QQuickItem* _bodyRectTransform = nullptr;
    SimpleFadeScaleAnimation _animation;
    bool _isClosed = false;
};

} // namespace Code
