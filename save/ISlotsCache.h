#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"
#include "save/StorySlot.h"

#include <map>

namespace Code {

// What the device has loaded of the slots, so that menu and stories open with it.
class ISlotsCache
{
public:
    virtual ~ISlotsCache() = default;

    // At each start of the main menu; chaptersCount by story id.
    virtual Task<> CreateCache(std::map<int, int> chaptersCount, ContextProgress progress) = 0;
    // For a menu that stands already: also loads the progress of all slots.
    virtual Task<> RenewCache(std::map<int, int> chaptersCount) = 0;
    // To open the story in that slot: what other devices have saved since the menu opened counts too. Should the slot
    // rest by now, this prepares the one in which the story goes on. Gives the slot.
    virtual Task<StorySlot> PrepareSlot(StorySlot slot) = 0;
    // Deletes nothing: whoever loads a save next asks the server again. Called at log-out, when the profile is deleted,
    // and when the device's caches are cleared.
    virtual void DeleteStoryDataLocalSaved() = 0;
};

} // namespace Code
