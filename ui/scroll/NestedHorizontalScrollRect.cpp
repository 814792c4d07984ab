/*
 * Moves the list by hand: a press stops a running flick, a drag shifts contentX within its bounds,
 * and the end of the drag flicks on with its horizontal speed.
 */
#include "ui/scroll/NestedHorizontalScrollRect.h"

namespace Code {

NestedHorizontalScrollRect::NestedHorizontalScrollRect(QQuickItem* parent) : DragArea(parent)
{
    _drags += Pressed.Subscribe([this] { QMetaObject::invokeMethod(_list, "cancelFlick"); });
    _drags += Moved.Subscribe([this](const Drag& drag) { Move(drag.by.x()); });
    _drags += Ended.Subscribe([this](const Drag& drag) {
        QMetaObject::invokeMethod(_list, "flick", Q_ARG(qreal, drag.speed.x()), Q_ARG(qreal, 0));
    });
}

void NestedHorizontalScrollRect::Move(double by)
{
    const auto value = [this](const char* name) { return _list->property(name).toDouble(); };
    const double first = value("originX") - value("leftMargin");
    const double last = value("originX") + value("contentWidth") + value("rightMargin") - _list->width();
    // Content 200 wide in a list of 300, without margins, makes `last` -100; as max comes last,
    // the result is still `first`. std::clamp would be undefined there.
    _list->setProperty("contentX", std::max(first, std::min(last, value("contentX") - by)));
}

} // namespace Code
