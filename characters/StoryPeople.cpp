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
    const int story = _open->currentStoryId(), id = character.Id;
    if (id == 0)
        return {};
    if (character.Main)
        return {IdIn(save.GetSaveCostumes(story, false)), IdIn(save.GetSaveHairStyles(story, false)),
            IdIn(save.GetSaveAccessories(story, false)), IdIn(save.GetSaveMakeup(story, false)),
            IdIn(save.GetSaveAppearances(story, false))};
    return {IdIn(save.GetCharacterSaveCostumes(story, id, false)),
        IdIn(save.GetCharacterSaveHairStyles(story, id, false)),
        IdIn(save.GetCharacterSaveAccessories(story, id, false)), IdIn(save.GetCharacterSaveMakeup(story, id, false)),
        IdIn(save.GetCharacterSaveAppearances(story, id, false))};
}

} // namespace Code
