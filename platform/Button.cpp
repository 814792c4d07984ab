#include "platform/Button.h"

#include <QGuiApplication>
#include <QPointer>
#include <QStyleHints>

namespace Code {

namespace {

// The second half of a double tap isn't meant for whatever the first half has opened or uncovered.
bool IsSecondHalfOfAnother(Button& button, const QMouseEvent& press)
{
    constexpr double finger = 40;
    static struct
    {
        QPointer<Button> button;
        quint64 time = 0;
        QPointF place;
    } last;
    const auto first = std::exchange(last, {&button, press.timestamp(), press.scenePosition()});
    return first.button != &button && first.time != 0 &&
           press.timestamp() - first.time < quint64(QGuiApplication::styleHints()->mouseDoubleClickInterval()) &&
           (press.scenePosition() - first.place).manhattanLength() < finger;
}

} // namespace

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
    SetPressed(!IsSecondHalfOfAnother(*this, *press) && _interactable);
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
