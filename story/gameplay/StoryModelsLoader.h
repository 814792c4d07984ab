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
struct CharacterModel;
struct OpenStory;

// Loads the people of a story, everything they can wear, and its items into what is known of it.
class StoryModelsLoader
{
public:
    void Construct(OpenStory& open, ILookModelsService& looks, ICharactersModelService& characters,
        IItemsModelsService& items, ICharactersRelatedModelsStorage& charactersRelatedModels,
        StatGroupsModelStorage& statGroups, IAssetBundleService& assetBundles, ILocalizationManager& localization);

    // A story of another kind has nobody, and opens for nobody.
    static constexpr bool HasPeople(bool isCompositeWardrobe, bool isMigratedFromLegacyHeight)
    {
        return isCompositeWardrobe || isMigratedFromLegacyHeight;
    }

    // Fetches records that Load will need, while other things are loading.
    Task<> Preload(Shared<StoryModel> story, StoryContent content);
    Task<> Load(Shared<StoryModel> story, StoryContent content, Progress progress);
    Task<> LoadItems(StoryContent content);
    void ResetLoadedModels();
    void ResetAll();

private:
    Task<Models<CharacterModel>> LoadCharacters(const StoryModel& story, StoryContent content);
    Task<> LoadModelsForCompositeWardrobe(const StoryModel& story, const StoryContent& content, Progress progress);
    // Who can be dressed is drawn in every chapter, also where they don't appear.
    Task<> LoadFavorites(StoryContent content);
    Task<> LoadModelsForNonCompositeWardrobe(const StoryContent& content, Progress progress);

    OpenStory* _open = nullptr;
    ILookModelsService* _looksService = nullptr;
    ICharactersModelService* _charactersService = nullptr;
    IItemsModelsService* _itemsService = nullptr;
    ICharactersRelatedModelsStorage* _charactersRelatedModels = nullptr;
    StatGroupsModelStorage* _statGroups = nullptr;
    IAssetBundleService* _assetBundles = nullptr;
    ILocalizationManager* _localization = nullptr;
};

} // namespace Code
