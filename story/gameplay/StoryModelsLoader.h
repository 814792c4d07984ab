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
class LoadedStory;
class StatGroupsModelStorage;
struct CharacterModel;

// Loads the people of a story, everything they can wear, and its items into what is known of it.
class StoryModelsLoader
{
public:
    void Construct(ILookModelsService& looks, ICharactersModelService& characters, IItemsModelsService& items,
        ICharactersRelatedModelsStorage& charactersRelatedModels, StatGroupsModelStorage& statGroups,
        IAssetBundleService& assetBundles, ILocalizationManager& localization);

    // Only these two kinds of stories have people. Another one has no hero, and so it can't be opened.
    static constexpr bool HasPeople(bool isCompositeWardrobe, bool isMigratedFromLegacyHeight)
    {
        return isCompositeWardrobe || isMigratedFromLegacyHeight;
    }

    // Fetches records that Load will need, while other things are loading.
    Task<> Preload(Shared<StoryModel> story, StoryContent content);
    Task<> Load(std::shared_ptr<LoadedStory> loaded, StoryContent content, Progress progress);
    Task<> LoadItems(std::shared_ptr<LoadedStory> loaded, StoryContent content);

private:
    Task<Models<CharacterModel>> LoadCharacters(const StoryModel& story, StoryContent content);
    Task<> LoadStatGroups(std::shared_ptr<LoadedStory> loaded, StoryContent content);
    Task<> LoadModelsForCompositeWardrobe(
        std::shared_ptr<LoadedStory> loaded, const StoryContent& content, Progress progress);
    // Loads the looks of those whom the player can dress: the wardrobe shows them in every chapter, also where they
    // don't appear.
    Task<> LoadFavorites(std::shared_ptr<LoadedStory> loaded, StoryContent content);
    Task<> LoadModelsForNonCompositeWardrobe(
        std::shared_ptr<LoadedStory> loaded, const StoryContent& content, Progress progress);

    ILookModelsService* _looksService = nullptr;
    ICharactersModelService* _charactersService = nullptr;
    IItemsModelsService* _itemsService = nullptr;
    ICharactersRelatedModelsStorage* _charactersRelatedModels = nullptr;
    StatGroupsModelStorage* _statGroups = nullptr;
    IAssetBundleService* _assetBundles = nullptr;
    ILocalizationManager* _localization = nullptr;
};

} // namespace Code
