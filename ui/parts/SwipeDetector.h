#pragma once

#include "platform/DragArea.h"

namespace Code {

// Tells in which direction a finger has swept over the area. Only the gallery uses it.
class SwipeDetector : public DragArea
{
    Q_OBJECT
    QML_ELEMENT
public:
    enum class Direction
    {
        Left = 0,
        Right = 2
    };
    Q_ENUM(Direction)

    explicit SwipeDetector(QQuickItem* parent = nullptr) : DragArea(parent)
    {
        _drags = Ended.Subscribe([this](const Drag& drag) {
            const double way = drag.at.x() - drag.start.x();
            if (std::abs(way) >= Threshold)
                emit swiped(way < 0 ? Direction::Left : Direction::Right);
        });
    }

signals:
    void swiped(Code::SwipeDetector::Direction direction);

private:
    static constexpr double Threshold = 50;
    Subscription _drags;
};

} // namespace Code
