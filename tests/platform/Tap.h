#pragma once

#include <QCoreApplication>
#include <QMouseEvent>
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

} // namespace Code
