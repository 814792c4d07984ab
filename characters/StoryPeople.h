#pragma once

#include "characters/Person.h"

namespace Code {

class ICharactersRelatedModelsStorage;
struct OpenStory;
class IRelationController;
class WardrobeSaves;

// Finds the people of the running story, in what they wear in its slot.
class StoryPeople
{
public:
    void Construct(const OpenStory& open, ICharactersRelatedModelsStorage& charactersRelatedModelsStorage,
        WardrobeSaves& slotsService, IRelationController& relationController,
        IMainCharacterWornItems& mainCharacterWornItems, INonMainCharactersWornItems& nonMainCharactersWornItems);

    // Of somebody whom the story's looks don't know, there is nothing of any kind, nor an id. The answer holds until
    // the next chapter is loaded.
    Person Find(int characterId) const;
    Person FindHero() const;

private:
    Person::SavedLook GetSavedLook(const CharacterModel& character) const;

    const OpenStory* _open = nullptr;
    ICharactersRelatedModelsStorage* _storage = nullptr;
    WardrobeSaves* _slotsService = nullptr;
    IRelationController* _relationController = nullptr;
    IMainCharacterWornItems* _mainCharacter = nullptr;
    INonMainCharactersWornItems* _nonMainCharacters = nullptr;
};

} // namespace Code
