#pragma once

namespace Code {

// Where somebody stands on a slide; the name and the tip of their line are there too.
enum class ActorSide
{
    Center = 0,
    Right = 1,
    Left = 2
};

} // namespace Code
