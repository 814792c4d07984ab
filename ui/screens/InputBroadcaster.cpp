/*
 * Notes each release of a mouse button in the window's event filter and calls the subscribers from
 * the frame loop's next update, outside the event's delivery.
 */
#include "ui/screens/InputBroadcaster.h"

#include "platform/FrameLoop.h"

#include <QMouseEvent>
#include <QQuickWindow>

namespace Code {

void InputBroadcaster::ListenTo(QQuickWindow& window)
{
    window.installEventFilter(this);
    _ticks = FrameLoop::Current().Updating.Subscribe([this] { Tick(); });
}

bool InputBroadcaster::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::MouseButtonRelease) {
        _isLifted = true;
        _place = static_cast<QMouseEvent*>(event)->position();
    }
    // False lets the event go on to its target.
    return false;
}

void InputBroadcaster::Tick()
{
    // Several releases before one tick are told once, with the last place.
    if (std::exchange(_isLifted, false))
        _callback();
}

} // namespace Code
