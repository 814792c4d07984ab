#include "characters/StoryPeople.h"

#include "characters/ICharactersRelatedModelsStorage.h"
#include "save/ISlotsService.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

namespace {

int IdIn(auto record)
{
    return record ? CurrentItem(*record) : 0;
}

} // namespace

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
    auto& save = *_slotsService;
    const auto slot = _open->Slot();
    const int id = character.Id;
    if (id == 0)
        return {};
    if (character.Main)
        return {IdIn(save.GetSaveCostumes(slot, false)), IdIn(save.GetSaveHairStyles(slot, false)),
            IdIn(save.GetSaveAccessories(slot, false)), IdIn(save.GetSaveMakeup(slot, false)),
            IdIn(save.GetSaveAppearances(slot, false))};
    return {IdIn(save.GetCharacterSaveCostumes(slot, id, false)),
        IdIn(save.GetCharacterSaveHairStyles(slot, id, false)), IdIn(save.GetCharacterSaveAccessories(slot, id, false)),
        IdIn(save.GetCharacterSaveMakeup(slot, id, false)), IdIn(save.GetCharacterSaveAppearances(slot, id, false))};
}

} // namespace Code
