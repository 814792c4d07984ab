#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/Models.h"
#include "story/model/StoryContent.h"
#include "story/model/StoryModel.h"

namespace Code {

class IAssetBundleService;
class ICharactersModelService;
class ICharactersRelatedModelsStorage;
class IItemsModelsService;
class ILocalizationManager;
class ILookModelsService;
class StatGroupsModelStorage;
struct AccessoryModel;
struct AppearanceModel;
struct BodyModel;
struct CharacterModel;
struct CompositeCostumeModel;
struct CostumesModel;
struct EmotionModel;
struct FavoriteWardrobeModel;
struct ItemModel;
struct MakeupModel;

// How the running story's people can look.
struct LookModels
{
    Models<CostumesModel> costumes; // whole pictures; everything below is for people drawn in layers
    Models<CompositeCostumeModel> newCostumes;
    Models<CompositeCostumeModel> hairStyles;
    Models<AppearanceModel> appearances;
    Models<EmotionModel> emotions;
    Models<BodyModel> bodies;
    Models<AccessoryModel> accessories;
    Models<MakeupModel> makeup;
    Models<FavoriteWardrobeModel> favoriteWardrobe;
};

// Loads the people of a story, everything they can wear, and its items.
class StoryModelsLoader
{
public:
    void Construct(ILookModelsService& looks, ICharactersModelService& characters, IItemsModelsService& items,
        ICharactersRelatedModelsStorage& charactersRelatedModels, StatGroupsModelStorage& statGroups,
        IAssetBundleService& assetBundles, ILocalizationManager& localization);

    // Fetches records that Load will need, while other things are loading.
    Task<> Preload(Shared<StoryModel> story, StoryContent content);
    Task<> Load(Shared<StoryModel> story, StoryContent content, Progress progress);
    Task<> LoadItems(StoryContent content);
    void ResetLoadedModels();
    void ResetAll();

    const LookModels& Looks() const { return _looks; }
    const Models<CharacterModel>& Characters() const { return _characters; }
    const Models<ItemModel>& Items() const { return _items; }

private:
    Task<Models<CharacterModel>> LoadCharacters(const StoryModel& story, StoryContent content);
    Task<> LoadModelsForCompositeWardrobe(const StoryModel& story, const StoryContent& content, Progress progress);
    Task<> LoadModelsForNonCompositeWardrobe(const StoryContent& content, Progress progress);

    ILookModelsService* _looksService = nullptr;
    ICharactersModelService* _charactersService = nullptr;
    IItemsModelsService* _itemsService = nullptr;
    ICharactersRelatedModelsStorage* _charactersRelatedModels = nullptr;
    StatGroupsModelStorage* _statGroups = nullptr;
    IAssetBundleService* _assetBundles = nullptr;
    ILocalizationManager* _localization = nullptr;

    LookModels _looks;
    Models<CharacterModel> _characters;
    Models<ItemModel> _items;
};

} // namespace Code
