#pragma once

#include "platform/Behaviour.h"
#include "platform/Tween.h"

namespace Code {

// Whether the fortune wheel has something for the player.
class IFortuneViewNotification
{
public:
    virtual ~IFortuneViewNotification() = default;
    Event<bool> OnNotificationChanged;
    virtual bool IsNotificationEnabled() const = 0;
};

// A picture that breathes between its own colour and another as long as the wheel calls.
class BlinkView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* _image MEMBER _image)
    Q_PROPERTY(QColor _targetColor MEMBER _targetColor)
    QML_ELEMENT
public:
    void Construct(IFortuneViewNotification& notification) { _notification = &notification; }

protected:
    void Awake() override;

private:
    void OnNotificationStatusChanged(bool isEnabled);

    QQuickItem* _image = nullptr;
    QColor _targetColor;
    QColor _originalColor;
    IFortuneViewNotification* _notification = nullptr;
    Tween _blinkTween;
    Subscription _changes;
};

} // namespace Code
