#pragma once

#include "menu/cards/StoryCardData.h"
#include "platform/Task.h"

namespace Code {

class ChaptersModelsStorage;
class IAsyncSpriteCreateService;
class ILocalizationManager;
class IMenuAssetBundlesService;
class ISlotsProgress;
class NovelStatusesService;
class StoriesModelsStorage;
struct AppSettingsConfig;

class StoryCardDataFactory
{
public:
    void Construct(const AppSettingsConfig& settings, ILocalizationManager& localization,
        IAsyncSpriteCreateService& sprites, ISlotsProgress& slotsService, ChaptersModelsStorage& chapters,
        NovelStatusesService& statuses, IMenuAssetBundlesService& menuBundles, const StoriesModelsStorage& stories);

    // Its pictures come when it is shown. It takes over those of the story's last card, if there was one.
    Task<std::shared_ptr<StoryCardData>> CreateStoryViewModel(
        Shared<StoryModel> storyModel, bool useLowAssets, std::shared_ptr<StoryCardData> last = {});
    // A new card of the same story, now that the player has gone on, or to another save slot, or the catalogue has
    // changed.
    Task<std::shared_ptr<StoryCardData>> Renew(std::shared_ptr<StoryCardData> old);

private:
    struct Labels
    {
        QString place, of;
    };
    Task<Labels> ReadLabels();
    std::shared_ptr<StoryCardData> Begin(const Shared<StoryModel>& story) const;
    void FillTexts(StoryCardData& card) const;
    void FillChapters(StoryCardData& card, const Labels& labels) const;
    QString ChapterName(const StoryCardData& card) const;
    void SetPictures(const StoryCardData& card, bool useLowAssets) const;

    const AppSettingsConfig* _settings = nullptr;
    ILocalizationManager* _localization = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    NovelStatusesService* _statuses = nullptr;
    IMenuAssetBundlesService* _menuBundles = nullptr;
    const StoriesModelsStorage* _stories = nullptr;
};

} // namespace Code
