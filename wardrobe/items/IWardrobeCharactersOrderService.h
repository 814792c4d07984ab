#pragma once

#include <vector>

namespace Code {

struct SlideCharacterModel;

// Whom the player can dress in the running story besides the hero: everybody they have met, or have clothes for, in
// that order. It belongs to the active slot.
class IWardrobeCharactersOrderService
{
public:
    virtual ~IWardrobeCharactersOrderService() = default;

    virtual const std::vector<int>& CharactersOrderList() const = 0; // ids
    // To be called when a story is opened, and when new outfits have come.
    virtual void Init() = 0;
    // To be called with the person on each slide that is shown.
    virtual void AddCharacterToOrderIfNeeded(const SlideCharacterModel& slideCharacter) = 0;
};

} // namespace Code
