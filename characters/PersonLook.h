#pragma once

#include "characters/Person.h"
#include "characters/PersonLayers.h"

namespace Code {

class IWardrobeSelection;
struct SlideModel;

// What a person is drawn from, by the rules of the story. The slide names a body, a face and clothes; the player's
// choices and the story's conditions replace them, unless the slide forces its own.
PersonLayers LookOnSlide(const Person& person, const SlideModel& slide);
// As the slide names it all: for people of whom the story knows nothing more.
PersonLayers LookOnSlide(const SlideCharacterModel& character);
// With a calm face, in what the wardrobe shows. A slide that asks for clothes still forces what isn't offered.
PersonLayers LookInWardrobe(const Person& person, const IWardrobeSelection& wardrobe, const SlideModel* slide);

} // namespace Code
