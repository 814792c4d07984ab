#include "characters/StoryPeople.h"

#include "characters/ICharactersRelatedModelsStorage.h"
#include "save/ISlotsService.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

void StoryPeople::Construct(const OpenStory& open, ICharactersRelatedModelsStorage& charactersRelatedModelsStorage,
    ISlotsService& slotsService, IRelationController& relationController,
    IMainCharacterWornItems& mainCharacterWornItems, INonMainCharactersWornItems& nonMainCharactersWornItems)
{
    _open = &open;
    _storage = &charactersRelatedModelsStorage;
    _slotsService = &slotsService;
    _relationController = &relationController;
    _mainCharacter = &mainCharacterWornItems;
    _nonMainCharacters = &nonMainCharactersWornItems;
}

Person StoryPeople::Find(int characterId) const
{
    static const CompositeCharacterRelatedModels nobody{.Character = std::make_shared<CharacterModel>()};
    static const StoryModel noStory;
    const auto& game = *_open;
    const auto& story = game.currentStoryModel;
    const auto* known =
        story && story->isCompositeWardrobe ? _storage->GetCharacterRelatedModelsById(characterId) : nullptr;
    const auto& looks = known ? *known : nobody;
    return {looks, GetSavedLook(*looks.Character),
        {*_relationController, _mainCharacter, _nonMainCharacters, story ? *story : noStory, game.currentChapterId}};
}

Person StoryPeople::FindHero() const
{
    const auto& hero = _open->MainCharacterModel;
    return Find(hero ? hero->Id : 0);
}

Person::SavedLook StoryPeople::GetSavedLook(const CharacterModel& character) const
{
    if (character.Id == 0)
        return {};
    const auto worn = [&, id = character.Main ? 0 : character.Id](EquippedItemType kind) {
        const auto clothes = _slotsService->GetClothes(_open->Slot(), id, kind);
        return clothes ? clothes->CurrentId : 0;
    };
    using enum EquippedItemType;
    return {worn(Costume), worn(HairStyle), worn(Accessory), worn(Makeup), worn(Appearance)};
}

} // namespace Code
