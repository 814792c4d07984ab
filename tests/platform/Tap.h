#pragma once

#include <QCoreApplication>
#include <QMouseEvent>
#include <QPointingDevice>
#include <QQuickWindow>

#include <map>

namespace Code {

// Without a time it has nothing to do with the taps before it.
inline void SendMouse(QQuickWindow& window, QEvent::Type type, QPointF at, quint64 milliseconds = 0)
{
    const auto held = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
    QMouseEvent event(
        type, at, at, at, type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, held, Qt::NoModifier);
    event.setTimestamp(milliseconds);
    QCoreApplication::sendEvent(&window, &event);
}

inline void Tap(QQuickWindow& window, QPointF at, quint64 milliseconds = 0)
{
    SendMouse(window, QEvent::MouseButtonPress, at, milliseconds);
    SendMouse(window, QEvent::MouseButtonRelease, at, milliseconds);
}

// Whether the mouse wheel there moves this Flickable.
inline bool IsTurnedByWheel(QQuickWindow& window, QPointF at, QObject& list)
{
    static quint64 time = 0; // quick turns would count as one
    QWheelEvent wheel(at, at, {}, {0, -120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    wheel.setTimestamp(time += 1000);
    QCoreApplication::sendEvent(&window, &wheel);
    const bool isTurning = list.property("flicking").toBool();
    QMetaObject::invokeMethod(&list, "cancelFlick");
    return isTurning;
}

struct Finger
{
    int id;
    QEventPoint::State state;
    QPointF at;
};

inline const QPointingDevice* FingersScreen()
{
    static const auto* const screen = new QPointingDevice("screen", 1, QInputDevice::DeviceType::TouchScreen,
        QPointingDevice::PointerType::Finger, QInputDevice::Capability::Position, 10, 0); // Qt's own list may go first
    return screen;
}

// What a touch screen tells at once of all fingers that lie on it.
inline void Touch(QQuickWindow& window, const std::vector<Finger>& fingers, quint64 milliseconds = 0)
{
    QList<QEventPoint> points;
    for (const auto& [id, state, at] : fingers)
        points << QEventPoint(id, state, at, at);
    const auto areAll = [&](auto state) {
        return std::ranges::all_of(fingers, [=](auto& one) { return one.state == state; });
    };
    const auto type = areAll(QEventPoint::Pressed)    ? QEvent::TouchBegin
                      : areAll(QEventPoint::Released) ? QEvent::TouchEnd
                                                      : QEvent::TouchUpdate;
    QTouchEvent event(type, FingersScreen(), Qt::NoModifier, points);
    event.setTimestamp(milliseconds);
    QCoreApplication::sendEvent(&window, &event);
}

// One of a hand's fingers does something, while the others rest.
inline void Touch(QQuickWindow& window, std::map<int, QPointF>& hand, const Finger& finger, quint64 milliseconds)
{
    hand[finger.id] = finger.at;
    std::vector<Finger> all;
    for (const auto& [id, place] : hand)
        all.push_back({id, id == finger.id ? finger.state : QEventPoint::Stationary, place});
    Touch(window, all, milliseconds);
    if (finger.state == QEventPoint::Released)
        hand.erase(finger.id);
}

// The phone takes the gesture for itself.
inline void CallOff(QQuickWindow& window, std::map<int, QPointF>& hand)
{
    QTouchEvent event(QEvent::TouchCancel, FingersScreen());
    QCoreApplication::sendEvent(&window, &event);
    hand.clear();
}

} // namespace Code
