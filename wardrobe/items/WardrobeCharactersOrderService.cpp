/*
 * Keeps the ordered list of the people, other than the hero, whom the player can dress in one save
 * slot. Init reads the slot and its saved list and adds those who have clothes already;
 * AddCharacterToOrderIfNeeded then appends people as slides show them. Both skip whoever is
 * listed, so an id appears once and keeps its place. Init has to run first, as later saves go to
 * the slot it remembered.
 */
#include "wardrobe/items/WardrobeCharactersOrderService.h"

#include "characters/CharacterModel.h"
#include "characters/IOutfitContainerService.h"
#include "characters/LookLists.h"
#include "save/WardrobeSaves.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/SlideCharacter.h"

namespace Code {

void WardrobeCharactersOrderService::Construct(
    const OpenStory& open, IOutfitContainerService* outfitContainerService, WardrobeSaves& slotsService)
{
    _open = &open;
    _outfitContainerService = outfitContainerService;
    _slotsService = &slotsService;
}

void WardrobeCharactersOrderService::Init()
{
    _slot = _open->Slot();
    _charactersOrderList = _slotsService->GetWardrobeCharactersOrder(_slot).value_or(std::vector<int>());
    // New ids are only ever appended, so comparing sizes is enough to see a change. With 7 and 3
    // saved and clothes found for 5, the list becomes 7, 3, 5; the size goes from 2 to 3 and the
    // list is saved.
    const auto known = _charactersOrderList.size();
    for (const auto& character : ListOf(_open->CharactersModels))
        if (character->SupportsWardrobe && !character->Main && !IsListed(character->Id) && HasWardrobeData(*character))
            _charactersOrderList.push_back(character->Id);
    if (_charactersOrderList.size() != known)
        Save();
}

bool WardrobeCharactersOrderService::HasWardrobeData(const CharacterModel& character) const
{
    // Without the outfit service, saved costumes and hairstyles still count.
    return (_outfitContainerService &&
               _outfitContainerService->HasPurchasedOutfitsForCharacter(_slot.StoryId, character.Id)) ||
           _slotsService->GetCharacterSaveCostumes(_slot, character.Id, false) ||
           _slotsService->GetCharacterSaveHairStyles(_slot, character.Id, false);
}

bool WardrobeCharactersOrderService::IsListed(int characterId) const
{
    return std::ranges::find(_charactersOrderList, characterId) != _charactersOrderList.end();
}

void WardrobeCharactersOrderService::AddCharacterToOrderIfNeeded(const SlideCharacterModel& slideCharacter)
{
    if (slideCharacter.main || IsListed(slideCharacter.id))
        return;
    const auto character = FindById(ListOf(_open->CharactersModels), slideCharacter.id);
    // An id that the open story doesn't know, or whose person can't be dressed, is left out of the
    // list.
    if (!character || !character->SupportsWardrobe)
        return;
    _charactersOrderList.push_back(slideCharacter.id);
    Save();
}

void WardrobeCharactersOrderService::Save()
{
    Forget(_slotsService->SaveWardrobeCharactersOrder(_slot, _charactersOrderList));
}

} // namespace Code
