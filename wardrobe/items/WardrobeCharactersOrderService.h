/*
 * Holds the order list in memory for the slot that Init was last called for. Adding a person
 * changes that list and saves it, while reading it costs nothing.
 */
#pragma once

#include "save/StorySlot.h"
#include "wardrobe/items/IWardrobeCharactersOrderService.h"

namespace Code {

struct OpenStory;
class IOutfitContainerService;
class WardrobeSaves;
struct CharacterModel;

class WardrobeCharactersOrderService : public IWardrobeCharactersOrderService
{
public:
    void Construct(const OpenStory& open, IOutfitContainerService* outfitContainerService, WardrobeSaves& slotsService);

    // Gives out the list itself, not a copy: a later Init or a newly met person changes it, and
    // may move its elements in memory.
    const std::vector<int>& CharactersOrderList() const override { return _charactersOrderList; }
    void Init() override;
    void AddCharacterToOrderIfNeeded(const SlideCharacterModel& slideCharacter) override;

private:
    bool HasWardrobeData(const CharacterModel& character) const;
    bool IsListed(int characterId) const;
    void Save();

    const OpenStory* _open = nullptr;
    IOutfitContainerService* _outfitContainerService = nullptr; // none while outfits can't be had
    WardrobeSaves* _slotsService = nullptr;
    std::vector<int> _charactersOrderList;
    StorySlot _slot;
};

} // namespace Code
