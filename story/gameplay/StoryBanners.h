#pragma once

#include "content/AssetsGroups.h"
#include "core/AppSettingsConfig.h"
#include "platform/Ref.h"
#include "platform/Task.h"
#include "story/model/SeasonModel.h"
#include "story/model/StoryModel.h"

#include <QImage>

namespace Code {

class IAsyncSpriteCreateService;
class ILocalizationManager;
class LoadingScreen;
class IMenuAssetBundlesService;

// The pictures before and after a chapter: the season's, else the story's own. One that can't be had is null.
class StoryBanners
{
public:
    struct Banners
    {
        QImage loading;
        QImage title;
    };

    void Construct(IAsyncSpriteCreateService& sprites, IMenuAssetBundlesService& menuBundles,
        const AppSettingsConfig& settings, ILocalizationManager& localization);

    // If the season lacks one of the two, both are the story's.
    Task<Banners> LoadBanners(Shared<StoryModel> story, Shared<ISeasonModel> season, std::stop_token token);
    Task<> ShowOn(Ref<LoadingScreen> screen, Shared<StoryModel> story, Shared<ISeasonModel> season);
    Task<QImage> LoadStoryBanner(Shared<StoryModel> story, std::stop_token token);
    Task<QImage> LoadEndBanner(Shared<StoryModel> story, std::stop_token token);
    Task<> ClearStorage() const;

private:
    struct Addresses
    {
        QString Loading{}, Title{}, End{};
    };
    Task<Addresses> FindOfStory(Shared<StoryModel> story) const;
    Task<Addresses> FindOfSeason(Shared<StoryModel> story, Shared<ISeasonModel> season) const;
    Task<Banners> Load(Addresses addresses, std::stop_token token);
    Task<QImage> Load(QString address, AssetsGroups group, std::stop_token token);

    IAsyncSpriteCreateService* _sprites = nullptr;
    IMenuAssetBundlesService* _menuBundles = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    ILocalizationManager* _localization = nullptr;
};

} // namespace Code
