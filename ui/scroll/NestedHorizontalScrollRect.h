#pragma once

#include "platform/DragArea.h"

namespace Code {

// Draws the list inside it to and fro. The page that the list lies in gets every other drag, and the wheel of the
// mouse.
class NestedHorizontalScrollRect : public DragArea
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* list MEMBER _list)
    QML_ELEMENT
public:
    explicit NestedHorizontalScrollRect(QQuickItem* parent = nullptr);

private:
    void Move(double by);

    QQuickItem* _list = nullptr; // a Flickable that isn't interactive itself
    Subscriptions _drags;
};

} // namespace Code
