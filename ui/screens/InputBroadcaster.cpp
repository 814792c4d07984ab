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
    const auto type = event->type();
    if (type != QEvent::MouseButtonRelease && type != QEvent::TouchUpdate && type != QEvent::TouchEnd)
        return false;
    const auto& first = static_cast<QPointerEvent*>(event)->points().first();
    if (first.state() == QEventPoint::Released) {
        _isLifted = true;
        _place = first.position();
    }
    return false;
}

void InputBroadcaster::Tick()
{
    if (std::exchange(_isLifted, false))
        _callback();
}

} // namespace Code
