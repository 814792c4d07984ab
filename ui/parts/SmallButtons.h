#pragma once

#include "platform/Behaviour.h"
#include "platform/Button.h"

#include <QColor>

namespace Code {

// What a button of a template does without a class of its own. They listen as long as they live.

// Closes the screen or widget in which it stands.
class CloseWidgetButton : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _closeButton MEMBER _closeButton)
    QML_ELEMENT
protected:
    void Awake() override;

private:
    void OnClose();

    Button* _closeButton = nullptr;
    Subscription _clicks;
};

// Any of the buttons hides the item. Only the gallery uses it.
class HidePopupButton : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QList<Code::Button*> _buttons MEMBER _buttons)
    Q_PROPERTY(Code::Behaviour* _popup MEMBER _popup)
    QML_ELEMENT
protected:
    void Awake() override;

private:
    QList<Button*> _buttons;
    QPointer<Behaviour> _popup;
    Subscriptions _clicks;
};

// Pressing one button counts as pressing another, also when that one is closed. Only the gallery uses it.
class PassClickButton : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(Code::Button* _passClickButton MEMBER _passClickButton)
    QML_ELEMENT
protected:
    void Awake() override;

private:
    Button* _button = nullptr;
    QPointer<Button> _passClickButton;
    Subscription _clicks;
};

// Gives pictures another colour while a button is pressed. Only the gallery uses it.
class UIClickTint : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(QColor _tintColor MEMBER _tintColor)
    Q_PROPERTY(QList<QQuickItem*> _childImages MEMBER _childImages)
    QML_ELEMENT
protected:
    void Start() override;

private:
    void Tint();

    Button* _button = nullptr;
    QColor _tintColor = Qt::white;
    QList<QQuickItem*> _childImages;
    QList<QVariant> _originalColors;
};

// Has an item painted anew in every frame, for what changes without saying so. Only the gallery uses it.
class SetDirty : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* m_graphic MEMBER _graphic)
    QML_ELEMENT
protected:
    void Update() override;

private:
    QPointer<QQuickItem> _graphic;
};

// A switch with two states, for which its template has two looks.
class ToggleButtonUI : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(bool isOn READ State WRITE SetState NOTIFY stateShown)
    QML_ELEMENT
public:
    // Only after a press; setting the state raises nothing.
    Event<> ChangedState;

    bool State() const { return _state; }
    void SetState(bool isOn);

signals:
    void stateShown();

protected:
    void Awake() override;

private:
    Button* _button = nullptr;
    bool _state = false;
    Subscription _clicks;
};

} // namespace Code
