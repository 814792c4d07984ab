#include "platform/Fingers.h"

#include "platform/Layout.h"
#include "platform/Taps.h"

#include <QGuiApplication>
#include <QLineF>
#include <QStyleHints>
#include <QtGui/private/qeventpoint_p.h>
#include <QtGui/private/qpointingdevice_p.h>
#include <QtQuick/private/qquickflickable_p_p.h>

#include <ranges>

namespace Code {

namespace {

constexpr quint64 Pause = 300;    // milliseconds: a finger that neither lands nor moves for so long rests
constexpr quint64 Together = 100; // milliseconds between which the fingers of one gesture land

QPointingDevicePrivate& Inside(const QPointingDevice& mouse)
{
    return *QPointingDevicePrivate::get(const_cast<QPointingDevice*>(&mouse));
}

void LetGo(const QPointingDevice& mouse)
{
    if (auto* holder = Inside(mouse).firstPointExclusiveGrabber())
        Inside(mouse).removeGrabber(holder, true);
}

void Leave(const QPointingDevice& mouse)
{
    LetGo(mouse);
    Taps::Shared().Forget(mouse);
}

// The item that has this finger; none if another finger has hidden or disabled that item meanwhile.
QQuickItem* Holder(const QPointingDevice& mouse)
{
    auto* holder = qobject_cast<QQuickItem*>(Inside(mouse).firstPointExclusiveGrabber());
    if (!holder || (holder->isVisible() && holder->isEnabled()))
        return holder;
    LetGo(mouse);
    return nullptr;
}

std::vector<QPointer<QQuickItem>> ListsAround(QQuickItem* item)
{
    std::vector<QPointer<QQuickItem>> lists;
    for (; item; item = item->parentItem()) {
        const auto* flickable = qobject_cast<QQuickFlickable*>(item);
        if (item->filtersChildMouseEvents() && (!flickable || flickable->isInteractive()))
            lists.emplace_back(item);
    }
    return lists;
}

bool Follows(const auto& lists, const QQuickItem* item)
{
    return item && std::ranges::find(lists, item) != lists.end();
}

// Whether that finger is drawing this list along.
bool Draws(const auto& finger, const QQuickItem* list, quint64 now)
{
    const auto* held = Holder(finger.mouse);
    return held && held == list && held->keepMouseGrab() && now - finger.moved < Pause;
}

bool Rests(const auto& finger, quint64 now)
{
    return now - std::max(finger.since, finger.moved) >= Pause;
}

bool IsFar(QPointF way)
{
    return std::max(std::abs(way.x()), std::abs(way.y())) >= QGuiApplication::styleHints()->startDragDistance();
}

void Send(QQuickWindow& window, QEvent::Type type, const auto& finger, QPointF at, quint64 now, bool isAlone)
{
    const auto button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
    const auto held = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
    // A finger that no list may follow is told to the item that has it, and to nobody else.
    auto* const alone = isAlone ? Holder(finger.mouse) : nullptr;
    if (isAlone && !alone)
        return;
    QMouseEvent event(type, alone ? alone->mapFromScene(at) : at, at, window.mapToGlobal(at), button, held,
        Qt::NoModifier, Qt::MouseEventSynthesizedByQt, &finger.mouse);
    event.setTimestamp(now);
    // Lists measure a drag from the place of its press.
    QMutableEventPoint::setGlobalPressPosition(event.point(0), window.mapToGlobal(finger.from));
    QCoreApplication::sendEvent(alone ? static_cast<QObject*>(alone) : &window, &event);
}

void Send(QQuickWindow& window, QEvent::Type type, const auto& finger, QPointF at, quint64 now)
{
    Send(window, type, finger, at, now, finger.isAside);
}

// Another finger draws `list` along. So only the strips inside that list hear of this finger: the list itself, and all
// around it, don't look meanwhile.
void SendWithin(QQuickWindow& window, QEvent::Type type, const auto& finger, auto list, quint64 now)
{
    const std::vector around(list, finger.lists.end());
    for (const auto& one : around)
        if (one)
            one->setFiltersChildMouseEvents(false);
    Send(window, type, finger, finger.at, now, false);
    for (const auto& one : around)
        if (one)
            one->setFiltersChildMouseEvents(true);
}

} // namespace

Fingers::Fingers()
{
    QCoreApplication::instance()->installEventFilter(this);
}

void Fingers::Watch()
{
    static Fingers fingers;
}

bool Fingers::eventFilter(QObject* receiver, QEvent* event)
{
    const auto type = event->type();
    if (type != QEvent::TouchBegin && type != QEvent::TouchUpdate && type != QEvent::TouchEnd &&
        type != QEvent::TouchCancel)
        return false;
    const auto& touch = static_cast<QTouchEvent&>(*event);
    auto* window = qobject_cast<QQuickWindow*>(receiver);
    if (!window || touch.deviceType() != QInputDevice::DeviceType::TouchScreen)
        return false;
    event->accept();                                               // or Qt would send it once more, as a mouse's
    if (type == QEvent::TouchBegin || type == QEvent::TouchCancel) // no other finger is down
        for (const auto& finger : std::exchange(_fingers, {}))
            Leave(finger.mouse);
    for (const auto& point : touch.points()) // before others leave: they may have landed together
        if (point.state() == QEventPoint::Pressed)
            Press(*window, point, touch.timestamp());
    for (const auto& point : touch.points()) {
        const auto known = std::ranges::find(_fingers, point.id(), &Finger::id);
        if (known == _fingers.end())
            continue;
        known->at = point.scenePosition();
        if (known->isAccompanied && QLineF(known->from, known->at).length() >= Taps::Scatter(*window))
            for (auto& one : _fingers) // also the one that holds still while another spreads
                one.isLate = one.isLate || one.isAccompanied;
        if (point.state() == QEventPoint::Updated)
            Move(*window, *known, touch.timestamp());
        if (point.state() != QEventPoint::Released)
            continue;
        const auto lifted = *known;
        _fingers.erase(known);
        Lift(*window, lifted, touch.timestamp());
    }
    LetIn(*window, touch.timestamp());
    return true;
}

// The innermost list around a finger that another finger is drawing along.
Fingers::Lists::const_iterator Fingers::Drawn(const Finger& finger, quint64 now) const
{
    return std::ranges::find_if(finger.lists, [&](const auto& list) {
        return std::ranges::any_of(
            _fingers, [&](const auto& other) { return &other != &finger && Draws(other, list, now); });
    });
}

const QPointingDevice& Fingers::FreeMouse() const
{
    static auto& mice = *new std::list<QPointingDevice>; // never deleted: Qt uses them to the end
    const auto isFree = [this](const auto& mouse) {
        return std::ranges::none_of(_fingers, [&](const auto& finger) { return &finger.mouse == &mouse; });
    };
    const auto free = std::ranges::find_if(mice, isFree);
    return free != mice.end() ? *free
                              : mice.emplace_back("finger", qint64(mice.size()), QInputDevice::DeviceType::Mouse,
                                    QPointingDevice::PointerType::Finger, QInputDevice::Capability::Position, 1, 1);
}

void Fingers::Press(QQuickWindow& window, const QEventPoint& point, quint64 now)
{
    const auto at = point.scenePosition();
    const auto [time, place] = std::exchange(_last, {now, at});
    auto* const wanted = TakerAt(window, at);
    auto& finger = _fingers.emplace_back(Finger{.id = point.id(),
        .mouse = FreeMouse(),
        .from = at,
        .at = at,
        .wanted = wanted,
        .lists = ListsAround(wanted),
        .since = now});
    NoteCompany(finger, now);
    if (now - time < Together)
        for (auto& one : _fingers)
            one.isLate = one.isLate || now - one.since < Together;
    const auto drawn = Drawn(finger, now);
    finger.isLate = drawn != finger.lists.end() ||
                    std::ranges::any_of(_fingers, [&](const auto& one) { return one.isLate && !Rests(one, now); });
    finger.isWaiting = !finger.isLate && IsHeld(wanted, now);
    finger.isAside = finger.isLate || finger.isWaiting;
    if (drawn != finger.lists.begin() && drawn != finger.lists.end())
        SendWithin(window, QEvent::MouseButtonPress, finger, drawn, now);
    if (finger.isAside)
        return;
    Meet(window, finger, now);
    // Two taps in one place select a word.
    if (now - time < quint64(QGuiApplication::styleHints()->mouseDoubleClickInterval()) && !IsFar(at - place))
        Send(window, QEvent::MouseButtonDblClick, finger, at, now);
}

// Gives a finger the item that it landed on, as if it had only just landed. If something else lies there by now,
// nothing is tapped.
void Fingers::Meet(QQuickWindow& window, Finger& finger, quint64 now)
{
    finger.isWaiting = false;
    finger.isLate = finger.isLate || TakerAt(window, finger.from) != finger.wanted;
    finger.isAside = finger.isLate;
    if (finger.isLate)
        return;
    for (auto& other : _fingers)
        if (&other != &finger)
            LayAside(other, finger, finger.wanted, now);
    Send(window, QEvent::MouseButtonPress, finger, finger.from, finger.since);
}

// Lets the fingers go on whose item is free by now.
void Fingers::LetIn(QQuickWindow& window, quint64 now)
{
    for (auto& finger : _fingers)
        if (finger.isWaiting && !IsHeld(finger.wanted, now))
            Meet(window, finger, now);
}

bool Fingers::IsHeld(const QQuickItem* item, quint64 now) const
{
    return item && std::ranges::any_of(
                       _fingers, [&](const auto& one) { return Holder(one.mouse) == item && !Rests(one, now); });
}

void Fingers::NoteCompany(Finger& finger, quint64 now)
{
    for (auto& other : _fingers)
        if (&other != &finger && !Rests(other, now))
            other.isAccompanied = finger.isAccompanied = true;
}

// Takes from a finger what `comer` needs: the item `wanted`, and the lists around both. Any other button that the
// finger has pressed stays pressed, and is tapped when the finger leaves it. If it has pressed the wanted one and
// doesn't rest on it, it waits until that is free again.
void Fingers::LayAside(Finger& finger, const Finger& comer, const QQuickItem* wanted, quint64 now)
{
    auto* const held = Holder(finger.mouse);
    const bool isWanted = held && held == wanted;
    if (isWanted && !finger.isLate && !Rests(finger, now))
        finger.isWaiting = finger.isAside = true;
    if (isWanted || Follows(comer.lists, held))
        LetGo(finger.mouse);
    for (const auto& list : finger.lists)
        if (Follows(comer.lists, list)) {
            finger.isAside = true;
            if (auto* flickable = qobject_cast<QQuickFlickable*>(list))
                QQuickFlickablePrivate::get(flickable)->cancelInteraction();
        }
}

void Fingers::Move(QQuickWindow& window, Finger& finger, quint64 now)
{
    const bool hasMoved = IsFar(finger.at - finger.rest);
    const auto before = hasMoved ? std::exchange(finger.rest, finger.at) : finger.rest;
    if (hasMoved) {
        finger.moved = now;
        NoteCompany(finger, now);
    }
    if (finger.isAside && finger.lists.empty()) // nothing would follow it
        return;
    const auto* held = Holder(finger.mouse);
    if (!finger.isAside || !hasMoved || (held && held->keepMouseGrab()))
        return Send(window, QEvent::MouseMove, finger, finger.at, now);
    finger.isLate = true;
    finger.isWaiting = false;
    const auto drawn = Drawn(finger, now);
    if (drawn != finger.lists.begin() && drawn != finger.lists.end())
        return SendWithin(window, QEvent::MouseMove, finger, drawn, now);
    LetGo(finger.mouse);
    if (drawn != finger.lists.end())
        return;
    for (auto& other : _fingers)
        if (&other != &finger)
            LayAside(other, finger, nullptr, now);
    finger.isAside = false;
    finger.from = before;
    Send(window, QEvent::MouseButtonPress, finger, before, now);
    Send(window, QEvent::MouseMove, finger, finger.at, now);
}

void Fingers::Lift(QQuickWindow& window, Finger finger, quint64 now)
{
    if (finger.isWaiting)
        Meet(window, finger, now);
    const auto* held = Holder(finger.mouse);
    if (!finger.isLate || (held && held->keepMouseGrab()))
        Send(window, QEvent::MouseButtonRelease, finger, finger.at, now);
    Leave(finger.mouse);
}

} // namespace Code
