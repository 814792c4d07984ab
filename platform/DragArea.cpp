/*
 * Turns mouse events, its own and those filtered from its children, into Began, Moved and Ended.
 * Press notes the start, Follow grabs the mouse once the finger has gone far enough, and End
 * closes the drag. They share `_path`, which Press fills first, so Follow and Tell find at least
 * one moment in it.
 */
#include "platform/DragArea.h"

#include "platform/Fingers.h"

#include <QGuiApplication>
#include <QStyleHints>

namespace Code {

namespace {
constexpr Seconds SpeedCounts = 100ms;
}

DragArea::DragArea(QQuickItem* parent) : QQuickItem(parent)
{
    setAcceptedMouseButtons(Qt::LeftButton);
    setFiltersChildMouseEvents(true);
    Fingers::Watch();
}

void DragArea::mousePressEvent(QMouseEvent* press)
{
    press->accept();
    Press(press->scenePosition());
}

bool DragArea::childMouseEventFilter(QQuickItem*, QEvent* event)
{
    const auto scene = [event] { return static_cast<QMouseEvent*>(event)->scenePosition(); };
    const auto isTaken = [event] {
        const auto& mouse = static_cast<QMouseEvent&>(*event);
        const auto* holder = qobject_cast<QQuickItem*>(mouse.exclusiveGrabber(mouse.points().first()));
        return holder && holder->keepMouseGrab();
    };
    switch (event->type()) {
    case QEvent::MouseButtonPress: Press(scene()); return false;
    // A child that keeps its grab, as another DragArea does while it drags, isn't robbed of the
    // finger.
    case QEvent::MouseMove: return !isTaken() && Follow(scene());
    case QEvent::MouseButtonRelease: _isPressed = false; return false;
    default: return false;
    }
}

void DragArea::Press(QPointF scene)
{
    End();
    _isPressed = true;
    _start = mapFromScene(scene);
    _path.clear();
    Note(_start);
    Pressed.TellAll("DragArea");
}

bool DragArea::IsFarEnough(QPointF way) const
{
    // In a horizontal area with a start distance of 10, a way of (12, 5) is enough, but (12, 20)
    // goes across.
    double along = std::abs(way.x()), across = std::abs(way.y());
    if (_direction == Vertical || (_direction == Any && across > along))
        std::swap(along, across);
    return along >= across && along >= QGuiApplication::styleHints()->startDragDistance();
}

bool DragArea::Follow(QPointF scene)
{
    if (!_isPressed)
        return false;
    const auto at = mapFromScene(scene), before = _path.back().at;
    Note(at);
    if (_isDragging) {
        Tell(Moved, at - before);
        return true;
    }
    if (!IsFarEnough(at - _start))
        return false;
    grabMouse();
    setKeepMouseGrab(true);
    _isDragging = true;
    Tell(Began, {});
    return true;
}

void DragArea::End()
{
    _isPressed = false;
    // A release and a lost grab may both lead here, but Ended is told once.
    if (!std::exchange(_isDragging, false))
        return;
    setKeepMouseGrab(false);
    // Without this moment, a finger that had rested would still end with its earlier speed.
    Note(_path.back().at);
    Tell(Ended, {});
}

void DragArea::Note(QPointF at)
{
    const auto now = FrameLoop::Current().RealTime();
    // One moment from before the span stays: at 150 ms, 0 goes from 0, 40 and 90, and the speed
    // counts from 40.
    while (_path.size() > 1 && _path[1].time <= now - SpeedCounts)
        _path.pop_front();
    _path.push_back({now, at});
}

void DragArea::Tell(const Event<const Drag&>& event, QPointF by)
{
    const auto &first = _path.front(), &last = _path.back();
    const Seconds time = std::max(last.time - first.time, FrameLoop::Frame);
    event.TellAll("DragArea", Drag{_start, last.at, by, (last.at - first.at) / time.count()});
}

} // namespace Code
