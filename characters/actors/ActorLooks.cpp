/*
 * Decides which pictures a person consists of and where they stand, for stories with layered
 * people and for those with one picture per person. Layered looks come from StoryPeople and the
 * LookOnSlide and LookInWardrobe rules; whole pictures come from the slide or the hero's costume
 * and are wrapped as a look with just a body. Both kinds thus reach the stage in the same form.
 */
#include "characters/actors/ActorLooks.h"

#include "characters/IWardrobeSelection.h"
#include "characters/MainCharacterModelsService.h"
#include "characters/PersonLook.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

namespace {

constexpr int CalmEmotion = 1;

QString FindPicture(const Shared<CostumesModel>& costume, int emotion)
{
    if (!costume)
        return {};
    const auto part = std::ranges::find(costume->sprites, emotion, &PartCostumeModel::emotion);
    return part == costume->sprites.end() ? QString() : part->imagePath;
}

PersonLayers WholePicture(const QString& path)
{
    PersonLayers look;
    // An empty path gives a look without a body, which the stage takes as a voice without a
    // picture.
    if (!path.isEmpty())
        look.Body.push_back({path, 0});
    return look;
}

} // namespace

void ActorLooks::Construct(
    const OpenStory& open, StoryPeople& people, MainCharacterModelsService& mainCharacterModelsService)
{
    _open = &open;
    _people = &people;
    _mainCharacter = &mainCharacterModelsService;
}

PersonLayers ActorLooks::GetLook(const SlideModel& slide) const
{
    const auto& character = slide.character;
    if (character.composite) {
        const auto person = _people->Find(character.id);
        // Id 0 is how StoryPeople answers for somebody unknown; then the slide's own names are all
        // there is.
        return person.Looks.Character->Id == 0 ? LookOnSlide(character) : LookOnSlide(person, slide);
    }
    const bool isDressed = character.main && !slide.force_clothes;
    const auto worn =
        isDressed ? FindPicture(_mainCharacter->GetCostumeFromSaveOrDefault(), character.emotion) : QString();
    // The slide's picture serves for everybody but the hero, for forced clothes, and as a
    // fallback: if the hero's costume has pictures for emotions 1 and 3 and the slide asks for 5,
    // the slide's is shown.
    return WholePicture(worn.isEmpty() ? character.imagePath : worn);
}

PersonLayers ActorLooks::GetLook(int characterId, const IWardrobeSelection& wardrobe, const SlideModel* slide) const
{
    // Without layers the id and the slide play no part: the picture is that of the hero's costume.
    return _open->IsCompositeWardrobe() ? LookInWardrobe(_people->Find(characterId), wardrobe, slide)
                                        : GetWholePicture(wardrobe);
}

PersonLayers ActorLooks::GetWholePicture(const IWardrobeSelection& wardrobe) const
{
    const auto selected = wardrobe.SelectedModel(WardrobeButtonType::Costumes);
    const auto costume = selected ? FindById(_mainCharacter->GetOldCostumeModels(), selected->Id)
                                  : _mainCharacter->GetCostumeFromSaveOrDefault();
    return WholePicture(FindPicture(costume, CalmEmotion));
}

ActorPlace ActorLooks::GetPlace(const SlideModel& slide) const
{
    return GetPlaceOnSlide(slide.character, FindCharacter(slide.character.id));
}

ActorPlace ActorLooks::GetPlace(int characterId) const
{
    return GetPlaceInWardrobe(FindCharacter(characterId));
}

const CharacterModel* ActorLooks::FindCharacter(int characterId) const
{
    return FindById(ListOf(_open->CharactersModels), characterId).get();
}

} // namespace Code
