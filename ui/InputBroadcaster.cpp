/*
 * Watches the window's events without consuming them, notes that a mouse button was released, and
 * calls the callback once at the next frame loop update, however many releases came in between.
 */
#include "ui/InputBroadcaster.h"

#include "platform/FrameLoop.h"

#include <QQuickWindow>

namespace Code {

void InputBroadcaster::ListenTo(QQuickWindow& window)
{
    window.installEventFilter(this);
    _ticks = FrameLoop::Current().Updating.Subscribe([this] { Tick(); });
}

// Qt makes a mouse of the first finger.
bool InputBroadcaster::eventFilter(QObject*, QEvent* event)
{
    _isLifted |= event->type() == QEvent::MouseButtonRelease;
    return false;
}

void InputBroadcaster::Tick()
{
    if (std::exchange(_isLifted, false))
        _callback();
}

} // namespace Code
