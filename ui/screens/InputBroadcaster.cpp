#include "ui/screens/InputBroadcaster.h"

#include "platform/FrameLoop.h"

#include <QQuickWindow>
#include <QTouchEvent>

namespace Code {

void InputBroadcaster::ListenTo(QQuickWindow& window)
{
    window.installEventFilter(this);
    _ticks = FrameLoop::Current().Updating.Subscribe([this] { Tick(); });
}

bool InputBroadcaster::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::MouseButtonRelease)
        _isLifted = true;
    else if (event->type() == QEvent::TouchUpdate || event->type() == QEvent::TouchEnd)
        _isLifted |= static_cast<QTouchEvent*>(event)->points().first().state() == QEventPoint::Released;
    return false;
}

void InputBroadcaster::Tick()
{
    if (std::exchange(_isLifted, false))
        _callback();
}

} // namespace Code
