#include "platform/Button.h"

#include <QGuiApplication>
#include <QLineF>
#include <QPointer>
#include <QStyleHints>

namespace Code {

namespace {

// The presses on windows, whatever takes them.
class Presses : public QObject
{
public:
    struct Press
    {
        quint64 time = 0; // none without one
        QPointF place;
        QPointer<Button> button;
    };

    static Presses& Shared()
    {
        static Presses presses;
        return presses;
    }
    const Press& Before(quint64 time) const { return _last.time == time ? _before : _last; }
    void NoteButton(Button& button) { _last.button = &button; }

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        const bool isPress = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::TouchBegin;
        if (!isPress || !receiver->isWindowType())
            return false;
        const auto& press = static_cast<const QPointerEvent&>(*event);
        if (press.timestamp() != _last.time) // a touch may come as a mouse's press, too
            _before = std::exchange(_last, {press.timestamp(), press.points().first().position(), nullptr});
        return false;
    }

private:
    Presses() { QCoreApplication::instance()->installEventFilter(this); }

    Press _last, _before;
};

} // namespace

Button::Button(QQuickItem* parent) : QQuickItem(parent)
{
    setAcceptedMouseButtons(Qt::LeftButton);
    Presses::Shared();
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

// The second half of a double tap isn't meant for whatever the first half has opened or uncovered. A thumb that reads
// on, tap after tap in one place, hasn't read the answer that comes under it: it has to move there, or to rest before.
bool Button::Takes(QPointF place, quint64 time) const
{
    constexpr double finger = 40;
    constexpr quint64 rests[] = {0, 1000, 1500}; // by Meaning
    const auto& last = Presses::Shared().Before(time);
    if (last.time == 0 || QLineF(last.place, place).length() >= finger)
        return true;
    const auto doubleTap = last.button == this ? 0 : QGuiApplication::styleHints()->mouseDoubleClickInterval();
    return time - last.time >= std::max(rests[_meaning], quint64(doubleTap));
}

void Button::mousePressEvent(QMouseEvent* press)
{
    press->accept();
    const bool isMeant = Takes(press->scenePosition(), press->timestamp());
    Presses::Shared().NoteButton(*this);
    SetPressed(isMeant && _interactable);
    if (!isMeant)
        ReadOn.TellAll("Button");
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
