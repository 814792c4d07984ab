#pragma once

#include "platform/Task.h"
#include "story/model/StoryModel.h"

namespace Code {

// Whose wardrobe opens, and what is put on at once. 0, or none: they keep what they wear.
struct WardrobeStoryScreenFactoryArgs
{
    Shared<Code::StoryModel> StoryModel;
    bool IsMainCharacter = true;
    int CharacterId = 0; // when it isn't the hero
    std::optional<int> EquipCostumeId, EquipHairStyleId, EquipMakeupId, EquipAccessoryId;
};

// Makes the room in which a story's people are dressed outside it. The story's chapter must be loaded for the wardrobe;
// the room hides the loading screen when it can be seen.
class WardrobeStoryScreenFactory
{
public:
    virtual ~WardrobeStoryScreenFactory() = default;
    // False when it is closed before anybody has seen it: the player waits no longer, or has been told what is wrong.
    virtual Task<bool> Open(WardrobeStoryScreenFactoryArgs args) = 0;
};

} // namespace Code
