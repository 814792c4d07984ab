#pragma once

#include <compare>

namespace Code {

// One save slot of a story, numbered from 1. Whoever begins something for a slot names it to the end: which one is
// active may have changed after any wait.
struct StorySlot
{
    int StoryId = 0;
    int Index = 0;
    friend auto operator<=>(const StorySlot&, const StorySlot&) = default;
};

} // namespace Code
