#pragma once

#include "characters/PersonLayers.h"
#include "characters/actors/ActorPlace.h"

namespace Code {

struct OpenStory;
class IWardrobeSelection;
class MainCharacterModelsService;
class StoryPeople;
struct SlideModel;

// How the people of the running story look and stand, whether they are drawn in layers or as whole pictures.
class ActorLooks
{
public:
    void Construct(const OpenStory& open, StoryPeople& people, MainCharacterModelsService& mainCharacterModelsService);

    PersonLayers GetLook(const SlideModel& slide) const;
    // The slide: the one that asks for clothes, or null.
    PersonLayers GetLook(int characterId, const IWardrobeSelection& wardrobe, const SlideModel* slide) const;

    ActorPlace GetPlace(const SlideModel& slide) const;
    ActorPlace GetPlace(int characterId) const;

private:
    PersonLayers GetWholePicture(const IWardrobeSelection& wardrobe) const;
    const CharacterModel* FindCharacter(int characterId) const;

    const OpenStory* _open = nullptr;
    StoryPeople* _people = nullptr;
    MainCharacterModelsService* _mainCharacter = nullptr;
};

} // namespace Code
