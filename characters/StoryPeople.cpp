/*
 * Joins what the story's storage knows of a character with the ids of what is saved as worn in the
 * open slot, and hands both out as one Person. With them go the relation and worn-item services,
 * the story and the chapter. Construct must come first: Find and FindHero follow the pointers it
 * sets without checking them.
 */
#include "characters/StoryPeople.h"

#include "characters/ICharactersRelatedModelsStorage.h"
#include "save/WardrobeSaves.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

namespace {

int IdIn(auto record)
{
    return record ? CurrentItem(*record) : 0;
}

} // namespace

void StoryPeople::Construct(const OpenStory& open, ICharactersRelatedModelsStorage& charactersRelatedModelsStorage,
    WardrobeSaves& slotsService, IRelationController& relationController,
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
    // These stand in when there is no such character or no story loaded, so Find can dereference
    // without a check. Being static, they outlast the call.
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
    // Must come before the next step: there 0 is the key of the hero's records, so somebody
    // unknown would get the hero's clothes.
    if (character.Id == 0)
        return {};
    const int id = character.Main ? 0 : character.Id;
    return {IdIn(save.Get<CostumesSaveData>(slot, id)), IdIn(save.Get<HairStylesSaveData>(slot, id)),
        IdIn(save.Get<AccessoriesSaveData>(slot, id)), IdIn(save.Get<MakeupSaveData>(slot, id)),
        IdIn(save.Get<AppearancesSaveData>(slot, id))};
}

} // namespace Code
