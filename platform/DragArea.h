#pragma once

#include "platform/Event.h"
#include "platform/FrameLoop.h"

#include <QQuickItem>
#include <QtQml/qqmlregistration.h>

#include <deque>

namespace Code {

// Where a finger is, in the area's own coordinates.
struct Drag
{
    QPointF start{};
    QPointF at{};
    QPointF by{};    // since the last event
    QPointF speed{}; // in a second; nothing once the finger has rested
};

// Tells C++ code of a finger that drags over the area: for carousels, strips and whatever else follows a finger.
// Buttons inside get their taps, but lose the finger once it drags. A drag across the area's direction is left to
// whatever lies around it.
class DragArea : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(Direction direction MEMBER _direction)
    QML_ELEMENT
public:
    enum Direction
    {
        Horizontal,
        Vertical,
        Any
    };
    Q_ENUM(Direction)

    explicit DragArea(QQuickItem* parent = nullptr);

    Event<> Pressed; // a finger has landed, and may only tap
    // Each Began is followed by one Ended, also when the finger is taken away.
    Event<const Drag&> Began, Moved, Ended;
    bool IsDragging() const { return _isDragging; }

protected:
    void mousePressEvent(QMouseEvent* press) override;
    void mouseMoveEvent(QMouseEvent* move) override { Follow(move->scenePosition()); }
    void mouseReleaseEvent(QMouseEvent*) override { End(); }
    void mouseUngrabEvent() override { End(); }
    bool childMouseEventFilter(QQuickItem* child, QEvent* event) override;

private:
    struct Moment
    {
        Seconds time;
        QPointF at;
    };

    void Press(QPointF scene);
    // Whether the area has the finger.
    bool Follow(QPointF scene);
    void End();
    bool IsFarEnough(QPointF way) const;
    void Note(QPointF at);
    void Tell(const Event<const Drag&>& event, QPointF by);

    Direction _direction = Horizontal;
    bool _isPressed = false;
    bool _isDragging = false;
    QPointF _start;
    std::deque<Moment> _path; // of the last moments
};

} // namespace Code
