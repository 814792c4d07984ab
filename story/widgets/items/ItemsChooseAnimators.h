#pragma once

#include "platform/Behaviour.h"
#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "platform/Tween.h"

namespace Code {

// The panel at the foot of an item choice: the player can fold it away to see more, and back.
class ItemsChooseBottomWidgetAnimator : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _pushButton MEMBER _pushButton)
    Q_PROPERTY(double _panelMoveSpeed MEMBER _panelMoveSpeed) // units a second
    Q_PROPERTY(double _moveOffset MEMBER _moveOffset)
    Q_PROPERTY(double _rotationDuration MEMBER _rotationDuration)
    // How far the panel is below its place, and how far its arrow is turned, in degrees.
    Q_PROPERTY(double lowered MEMBER _lowered NOTIFY moved)
    Q_PROPERTY(double turned MEMBER _turned NOTIFY moved)
    Q_PROPERTY(bool isFolded MEMBER _isDown NOTIFY moved)
    QML_ELEMENT
public:
    void MoveUp() { Move(false); }
    void MoveDown() { Move(true); }
    void MoveUpImmediately() { Put(false); }
    void MoveDownImmediately() { Put(true); }
    // From then on the panel can't be folded any more.
    void DisablePushButton();

signals:
    void moved();

protected:
    void Awake() override;

private:
    void Move(bool down);
    void Put(bool down);

    Button* _pushButton = nullptr;
    double _panelMoveSpeed = 750;
    double _moveOffset = 515;
    double _rotationDuration = 0.5;
    double _lowered = 0;
    double _turned = 0;
    bool _isDown = false;
    bool _isDisabledPushButton = false;
    Tween _moving, _turning;
    Subscription _pushes;
};

// The balances on an item choice go and come back with each item.
class ItemsChooseCurrencyPanelAnimator : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    QML_ELEMENT
public:
    static constexpr Seconds DURATION = 200ms;

    void FadeOut();
    // `whileOut` runs when nothing can be seen; a new fade drops it.
    void FadeOutAndFadeIn(std::function<void()> whileOut);

protected:
    void Awake() override { _canvasGroup->SetAlpha(0); }

private:
    Tween Fade(double from, double to);

    CanvasGroup* _canvasGroup = nullptr;
    Tween _sequence;
};

} // namespace Code
