#include "platform/Button.h"

namespace Code {

Button::Button(QQuickItem* parent) : QQuickItem(parent)
{
    setAcceptedMouseButtons(Qt::LeftButton);
}

void Button::Click()
{
    Clicked.TellAll("Button");
    emit clicked();
}

void Button::SetInteractable(bool interactable)
{
    if (_interactable == interactable)
        return;
    _interactable = interactable;
    if (!interactable)
        SetPressed(false);
    emit interactableChanged();
}

void Button::SetPressed(bool pressed)
{
    if (_pressed == pressed)
        return;
    _pressed = pressed;
    emit pressedChanged();
}

void Button::mousePressEvent(QMouseEvent* press)
{
    press->accept();
    SetPressed(_interactable);
}

void Button::mouseMoveEvent(QMouseEvent* move)
{
    if (!contains(move->position()))
        SetPressed(false);
}

void Button::mouseReleaseEvent(QMouseEvent*)
{
    if (!_pressed)
        return;
    SetPressed(false);
    Click();
}

} // namespace Code
