#pragma once

#include <QString>

namespace Code {

// Where somebody stands on a slide; the name and the tip of their line are there too.
enum class ActorSide
{
    Center = 0,
    Right = 1,
    Left = 2
};

// By the word of the content. Without any it is the middle; an empty word is the left.
inline ActorSide GetSide(const QString& pos)
{
    if (pos == "right")
        return ActorSide::Right;
    const bool isGiven = !pos.isNull();
    return isGiven && (pos.isEmpty() || pos == "left") ? ActorSide::Left : ActorSide::Center;
}

} // namespace Code
