#pragma once

#include <QString>

namespace Code {

// The side of the screen on which somebody stands. The name above their line and the tip of its bubble are there, too.
enum class ActorSide
{
    Center = 0,
    Right = 1,
    Left = 2
};

// Reads the content's word for it. A slide without the key has its person in the middle, one with an empty word on the
// left.
inline ActorSide GetSide(const QString& pos)
{
    if (pos == "right")
        return ActorSide::Right;
    const bool isGiven = !pos.isNull();
    return isGiven && (pos.isEmpty() || pos == "left") ? ActorSide::Left : ActorSide::Center;
}

} // namespace Code
