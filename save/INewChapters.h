#pragma once

#include "platform/Task.h"
#include "save/StorySlot.h"

namespace Code {

// Beginning a chapter costs a cup, so it goes by what the server has now. Whoever knows that one will begin in a moment
// has that loaded ahead: it counts for three seconds, unless something is saved meanwhile.
class INewChapters
{
public:
    virtual ~INewChapters() = default;
    virtual void LoadForNewChapter(StorySlot slot) = 0;
    // Ends when a chapter that is just being begun has been saved, also if the player has called off its loading.
    // Whoever loaded the slot before that would take the new save for another device's.
    virtual Task<> UntilRegistered() = 0;
};

} // namespace Code
