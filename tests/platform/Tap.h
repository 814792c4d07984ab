#pragma once

#include <QCoreApplication>
#include <QMouseEvent>
#include <QPointingDevice>
#include <QQuickWindow>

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

struct Finger
{
    int id;
    QEventPoint::State state;
    QPointF at;
};

// What a touch screen tells at once of all fingers that lie on it.
inline void Touch(QQuickWindow& window, const std::vector<Finger>& fingers, quint64 milliseconds = 0)
{
    static const auto& screen = *new QPointingDevice("screen", 1, QInputDevice::DeviceType::TouchScreen,
        QPointingDevice::PointerType::Finger, QInputDevice::Capability::Position, 10, 0); // Qt's own list may go first
    QList<QEventPoint> points;
    for (const auto& [id, state, at] : fingers)
        points << QEventPoint(id, state, at, at);
    const auto areAll = [&](auto state) {
        return std::ranges::all_of(fingers, [=](auto& one) { return one.state == state; });
    };
    const auto type = areAll(QEventPoint::Pressed)    ? QEvent::TouchBegin
                      : areAll(QEventPoint::Released) ? QEvent::TouchEnd
                                                      : QEvent::TouchUpdate;
    QTouchEvent event(type, &screen, Qt::NoModifier, points);
    event.setTimestamp(milliseconds);
    QCoreApplication::sendEvent(&window, &event);
}

} // namespace Code
