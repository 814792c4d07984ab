#pragma once

#include "menu/cards/StoryCardData.h"
#include "platform/Task.h"

namespace Code {

class ChaptersModelsStorage;
class IAsyncSpriteCreateService;
class ILoadImageFromWeb;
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
        NovelStatusesService& statuses, IMenuAssetBundlesService& menuBundles, const StoriesModelsStorage& stories,
        ILoadImageFromWeb& files);

    Task<std::shared_ptr<StoryCardData>> CreateStoryViewModel(
        Shared<StoryModel> storyModel, bool useLowAssets, std::stop_token stop = {});
    // The same in two steps: the card still has no pictures.
    Task<std::shared_ptr<StoryCardData>> CreateCard(Shared<StoryModel> story);
    // One that can't be had is left out, one that takes long is put in when it comes.
    Task<> LoadPictures(std::shared_ptr<StoryCardData> card, bool useLowAssets, std::stop_token stop = {});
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
    Task<QImage> LoadBanner(Shared<StoryModel> story, bool useLowAssets, std::stop_token stop);
    Task<QImage> LoadTitle(Shared<StoryModel> story, bool useLowAssets, std::stop_token stop);
    void FollowCorrections(const std::shared_ptr<StoryCardData>& card, bool useLowAssets) const;
    Task<QImage> LoadFromServer(QString path, QSize room, std::stop_token stop);
    bool IsFromServer() const;

    const AppSettingsConfig* _settings = nullptr;
    ILocalizationManager* _localization = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    NovelStatusesService* _statuses = nullptr;
    IMenuAssetBundlesService* _menuBundles = nullptr;
    const StoriesModelsStorage* _stories = nullptr;
    ILoadImageFromWeb* _files = nullptr;
};

} // namespace Code
