/*
 * Sorts the look items of the open story by the character they belong to. Fill goes through the
 * story's characters and stores what Collect gathers under each one's id;
 * GetCharacterRelatedModelsById then hands out pointers into that map. Collect picks the bodies
 * and faces first, because the appearances are cut down to those. The items are read from the
 * OpenStory given to Construct, so its lists have to be loaded before Fill.
 */
#include "characters/CharactersRelatedModelsStorage.h"

#include "platform/Log.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

namespace {

// The owner's id is reached through a pointer to member, as the models spell its name differently.
// A list that isn't loaded gives the same empty result as one in which the character has nothing.
template <class T, class Owner>
std::vector<Shared<T>> OwnedBy(int characterId, const Models<T>& models, Owner owner)
{
    std::vector<Shared<T>> owned;
    if (models)
        std::ranges::copy_if(
            *models, std::back_inserter(owned), [&](auto& model) { return (*model).*owner == characterId; });
    return owned;
}

// Keeps the order of the ids: {3, 5, 8} among models with the ids 5 and 8 gives {5, 8}.
template <class T>
std::vector<int> IdsAmong(const std::vector<int>& ids, const std::vector<Shared<T>>& models)
{
    std::vector<int> found;
    std::ranges::copy_if(ids, std::back_inserter(found),
        [&](int id) { return std::ranges::any_of(models, [id](auto& model) { return model->id == id; }); });
    return found;
}

// Takes the list by value and thins out that copy, so AllAppearances stays whole in Collect.
std::vector<Shared<AppearanceModel>> OfferedIn(
    const CharacterModel& character, std::vector<Shared<AppearanceModel>> all)
{
    std::erase_if(all, [&](const auto& appearance) {
        return std::ranges::count(
                   character.WardrobeAppearances, appearance->Id, &CharacterWardrobeAppearanceModel::AppearanceId) == 0;
    });
    return all;
}

} // namespace

// The pointer leads into the map and holds until Reset; adding other characters doesn't move the
// entry.
const CompositeCharacterRelatedModels* CharactersRelatedModelsStorage::GetCharacterRelatedModelsById(
    int characterId) const
{
    const auto found = _models.find(characterId);
    if (found != _models.end())
        return &found->second;
    Log::Error(_models.empty() ? QString("Character related models are empty!")
                               : QString("Character with id %1 not found").arg(characterId));
    return nullptr;
}

void CharactersRelatedModelsStorage::Fill()
{
    if (!_open->IsCompositeWardrobe() || !_open->CharactersModels)
        return;
    // An entry that is already there is kept by emplace, so new data for a known id gets in only
    // after Reset.
    for (const auto& character : *_open->CharactersModels)
        _models.emplace(character->Id, Collect(character));
}

CompositeCharacterRelatedModels CharactersRelatedModelsStorage::Collect(const Shared<CharacterModel>& character) const
{
    const auto& game = *_open;
    const int id = character->Id;
    CompositeCharacterRelatedModels models;
    models.Character = character;
    models.Bodies = OwnedBy(id, game.AllBodiesModels, &BodyModel::character);
    models.Faces = OwnedBy(id, game.AllEmotionsModels, &EmotionModel::character);
    models.Costumes = OwnedBy(id, game.AllCompositeCostumesModels, &CompositeCostumeModel::Character);
    models.HairStyles = OwnedBy(id, game.AllHairStylesModels, &CompositeCostumeModel::Character);

    // Favourites only fill gaps: once bodies or faces are found, in the story's own lists or in an
    // earlier favourite, later ones don't replace them.
    if (game.FavoriteWardrobeModels && !character->Main && character->SupportsWardrobe)
        for (const auto& favorite : OwnedBy(id, game.FavoriteWardrobeModels, &FavoriteWardrobeModel::CharacterId)) {
            if (models.Bodies.empty())
                models.Bodies = favorite->BodyModels;
            if (models.Faces.empty())
                models.Faces = favorite->EmotionModels;
        }

    if (game.IsAccessoriesSupported() && !game.AllAccessoriesModels)
        Log::Error("Accessories models is null!");
    else if (game.IsAccessoriesSupported())
        models.Accessories = OwnedBy(id, game.AllAccessoriesModels, &AccessoryModel::Character);
    if (game.IsMakeupSupported() && game.AllMakeupModels)
        models.MakeupModels = OwnedBy(id, game.AllMakeupModels, &MakeupModel::Character);

    // Comes after the favourites, because the bodies and faces taken from them count here too.
    if (game.IsAppearancesSupported())
        models.AllAppearances = GetAppearancesForBodiesAndEmotionsModels(models.Bodies, models.Faces);
    // A list of wardrobe appearances narrows the choice, for the main character as well; without
    // one, only the main character gets all of them.
    if (models.AllAppearances && !character->WardrobeAppearances.empty())
        models.WardrobeAppearances = OfferedIn(*character, *models.AllAppearances);
    else if (character->Main)
        models.WardrobeAppearances = models.AllAppearances;
    return models;
}

Models<AppearanceModel> CharactersRelatedModelsStorage::GetAppearancesForBodiesAndEmotionsModels(
    const std::vector<Shared<BodyModel>>& bodies, const std::vector<Shared<EmotionModel>>& emotions) const
{
    const auto& all = _open->AllAppearancesModels;
    if (!all) {
        Log::Error("appearancesModels array is null.");
        return std::nullopt;
    }
    std::vector<Shared<AppearanceModel>> reduced;
    for (const auto& appearance : *all) {
        // The appearance belongs to the whole story's list, so the ids are cut from a copy; doing
        // it in place would take them from the other characters.
        auto own = std::make_shared<AppearanceModel>(*appearance);
        own->BodyList = IdsAmong(appearance->BodyList, bodies);
        own->FaceList = IdsAmong(appearance->FaceList, emotions);
        if (!own->BodyList.empty() || !own->FaceList.empty())
            reduced.push_back(std::move(own));
    }
    return reduced;
}

} // namespace Code
