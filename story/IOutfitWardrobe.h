#pragma once

#include "platform/Task.h"
#include "story/model/Models.h"

namespace Code {

struct CharacterOutfitModel;

// Where the player puts on an outfit that they own: over a story its wardrobe, in the menu the room of the outfit's
// story. Bound in both scenes.
class IOutfitWardrobe
{
public:
    virtual ~IOutfitWardrobe() = default;
    // Over a story other stories' people can't be dressed.
    virtual bool IsFor(const CharacterOutfitModel& outfit) const = 0;
    // True when it opens, with the outfit on. Else the player is where they were, and has been told.
    virtual Task<bool> PutOn(Shared<CharacterOutfitModel> outfit) = 0;
};

} // namespace Code
