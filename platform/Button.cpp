#include "platform/Button.h"

#include "platform/Fingers.h"
#include "platform/Layout.h"

#include <QGuiApplication>
#include <QLineF>
#include <QPointer>
#include <QScopedValueRollback>
#include <QStyleHints>

#include <algorithm>
#include <ranges>

namespace Code {

namespace {

constexpr double Finger = 7, Thumb = 8; // millimetres: what it can hit, and how far it scatters

// What lies under a thumb that taps on in one place hasn't been read: for so long after the thumb's last tap, by
// Meaning, or for the longest time after the one before that, while two take turns.
constexpr quint64 Rests[] = {0, 1000, 1500}, InTurns = 1000, Longest = 2000;

// The last taps on windows, of any finger, whatever took them.
class Taps : public QObject
{
public:
    struct Tap
    {
        quint64 time = 0;
        QPointF place, thumb; // a thumb lies amid its taps
        const QPointingDevice* finger = nullptr;
        QPointer<Button> button;
    };

    static Taps& Shared()
    {
        static Taps taps;
        return taps;
    }
    auto Before(quint64 time) const
    {
        return _last | std::views::filter([time](const Tap& tap) { return tap.time < time; });
    }
    void NoteButton(Button& button, QPointF place, quint64 time)
    {
        for (auto& tap : _last)
            if (tap.time == time && tap.place == place)
                tap.button = &button;
    }

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        const bool isPress = event->type() == QEvent::MouseButtonPress;
        if (receiver->isWindowType() && (isPress || event->type() == QEvent::MouseButtonRelease)) {
            const double scatter = Thumb * Millimetre(static_cast<QWindow&>(*receiver));
            (this->*(isPress ? &Taps::Press : &Taps::Lift))(static_cast<QMouseEvent&>(*event), scatter);
        }
        return false;
    }

private:
    Taps() { QCoreApplication::instance()->installEventFilter(this); }

    void Press(const QMouseEvent& press, double scatter)
    {
        const auto now = press.timestamp();
        std::erase_if(_last, [now](const Tap& tap) { return now - tap.time >= Longest; });
        const auto place = press.scenePosition();
        const auto isNear = [&](const Tap& tap) { return QLineF(tap.thumb, place).length() < scatter; };
        const auto newestFirst = _last | std::views::reverse;
        const auto before = std::ranges::find_if(newestFirst, isNear);
        const auto thumb = before == newestFirst.end() ? place : (2 * before->thumb + place) / 3;
        _last.push_back({now, place, thumb, press.pointingDevice(), nullptr});
    }
    // Who draws a list along doesn't tap.
    void Lift(const QMouseEvent& release, double scatter)
    {
        const auto newestFirst = _last | std::views::reverse;
        const auto pressed = std::ranges::find(newestFirst, release.pointingDevice(), &Tap::finger);
        if (pressed != newestFirst.end() && QLineF(pressed->place, release.scenePosition()).length() >= scatter)
            _last.erase(std::prev(pressed.base()));
    }

    std::vector<Tap> _last;
};

} // namespace

Button::Button(QQuickItem* parent) : QQuickItem(parent)
{
    setAcceptedMouseButtons(Qt::LeftButton);
    Taps::Shared();
    Fingers::Watch();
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
// on, tap after tap in one place or on one button, hasn't read the answer that comes under it: it has to move there, or
// to rest before. Two thumbs that take turns have a place each.
bool Button::Takes(QPointF place, quint64 time) const
{
    auto before = Taps::Shared().Before(time);
    if (before.empty() || !window())
        return true;
    const auto doubleTap = quint64(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    const bool isHasty = _meaning != Step && time - before.back().time < InTurns;
    const auto rest = isHasty ? Longest : Rests[_meaning];
    return std::ranges::none_of(before, [&, scatter = Thumb * Millimetre(*window())](const auto& tap) {
        const auto ago = time - tap.time;
        const double away = std::min(QLineF(tap.thumb, place).length(), QLineF(tap.place, place).length());
        const bool isHere = away < scatter, isOnThis = tap.button == this;
        return (ago < rest && (isHere || isOnThis)) || (ago < doubleTap && isHere && !isOnThis);
    });
}

bool Button::contains(const QPointF& point) const
{
    static bool isLooking = false; // at what else lies there
    if (QQuickItem::contains(point) || isLooking || !window())
        return QQuickItem::contains(point);
    const auto place = mapRectToScene(boundingRect());
    const auto at = mapToScene(point), way = at - place.center();
    const double finger = Finger * Millimetre(*window());
    if (std::abs(way.x()) * 2 > std::max(place.width(), finger) ||
        std::abs(way.y()) * 2 > std::max(place.height(), finger))
        return false;
    const QScopedValueRollback looking(isLooking, true);
    const auto* taker = TakerAt(*window(), at);
    if (!taker || taker->property("turnsPages").toBool())
        return !taker;
    return taker->isAncestorOf(this) || !qobject_cast<const Button*>(taker);
}

void Button::mousePressEvent(QMouseEvent* press)
{
    press->accept();
    const bool isMeant = Takes(press->scenePosition(), press->timestamp());
    Taps::Shared().NoteButton(*this, press->scenePosition(), press->timestamp());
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
