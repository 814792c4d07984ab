#pragma once

#include "platform/Behaviour.h"
#include "platform/Tween.h"

#include <QColor>

namespace Code {

class Picture;

// Sparks that rise from its place and go out, behind something to be glad of.
class Sparks : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QColor color MEMBER _color)
    QML_ELEMENT
public:
    // One at a time: a new burst takes the place of the old one.
    void Burst(Seconds duration);
    bool IsRunning() const { return _burst.IsRunning(); }

private:
    // In parts: of the width and height of the place, and of the whole burst.
    struct Spark
    {
        Picture* picture;
        QPointF from;
        double rise, sway, begins, lasts;
    };
    void Light();
    void Move(double time);

    QColor _color;
    std::vector<Spark> _sparks;
    Tween _burst;
};

} // namespace Code
