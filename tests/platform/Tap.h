#pragma once

#include <QCoreApplication>
#include <QMouseEvent>
#include <QQuickWindow>

namespace Code {

inline void SendMouse(QQuickWindow& window, QEvent::Type type, QPointF at)
{
    const auto held = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
    QMouseEvent event(
        type, at, at, at, type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, held, Qt::NoModifier);
    QCoreApplication::sendEvent(&window, &event);
}

inline void Tap(QQuickWindow& window, QPointF at)
{
    SendMouse(window, QEvent::MouseButtonPress, at);
    SendMouse(window, QEvent::MouseButtonRelease, at);
}

} // namespace Code
