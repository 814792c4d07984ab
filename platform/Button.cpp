#include "platform/Button.h"

#include <QGuiApplication>
#include <QLineF>
#include <QPointer>
#include <QStyleHints>

#include <algorithm>

namespace Code {

namespace {

constexpr double Finger = 40;
constexpr quint64 Rests[] = {0, 1000, 1500}; // by Meaning

// The last taps on windows, whatever took them.
class Taps : public QObject
{
public:
    struct Tap
    {
        quint64 time = 0;
        QPointF place;
        QPointer<Button> button;
    };

    static Taps& Shared()
    {
        static Taps taps;
        return taps;
    }
    const std::vector<Tap>& Last() const { return _last; }
    void NoteButton(Button& button)
    {
        if (!_last.empty())
            _last.back().button = &button;
    }

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        const auto type = event->type();
        if (!receiver->isWindowType())
            return false;
        if (type == QEvent::MouseButtonPress || type == QEvent::TouchBegin)
            Begin(static_cast<const QPointerEvent&>(*event));
        else if (type == QEvent::MouseButtonRelease || type == QEvent::TouchEnd)
            End(static_cast<const QPointerEvent&>(*event));
        return false;
    }

private:
    Taps() { QCoreApplication::instance()->installEventFilter(this); }

    void Begin(const QPointerEvent& press)
    {
        const auto now = press.timestamp();
        if (!_last.empty() && _last.back().time == now) // a touch may come as a mouse's press, too
            return;
        std::erase_if(_last, [now](const Tap& tap) { return now - tap.time >= std::ranges::max(Rests); });
        _last.push_back({now, press.points().first().position(), nullptr});
        _isDown = true;
    }
    // Who draws a list along doesn't tap.
    void End(const QPointerEvent& release)
    {
        const auto place = release.points().first().position();
        if (std::exchange(_isDown, false) && QLineF(_last.back().place, place).length() >= Finger)
            _last.pop_back();
    }

    std::vector<Tap> _last;
    bool _isDown = false;
};

} // namespace

Button::Button(QQuickItem* parent) : QQuickItem(parent)
{
    setAcceptedMouseButtons(Qt::LeftButton);
    Taps::Shared();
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
// Two thumbs that take turns have a place each.
bool Button::Takes(QPointF place, quint64 time) const
{
    const auto doubleTap = quint64(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    return std::ranges::none_of(Taps::Shared().Last(), [&](const auto& tap) {
        const auto rest = std::max(Rests[_meaning], tap.button == this ? 0 : doubleTap);
        return tap.time < time && time - tap.time < rest && QLineF(tap.place, place).length() < Finger;
    });
}

void Button::mousePressEvent(QMouseEvent* press)
{
    press->accept();
    const bool isMeant = Takes(press->scenePosition(), press->timestamp());
    Taps::Shared().NoteButton(*this);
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
