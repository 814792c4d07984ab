#include "story/gameplay/StoryBanners.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/IMenuAssetBundlesService.h"
#include "core/ILocalizationManager.h"
#include "platform/Log.h"
#include "ui/loading/LoadingScreen.h"

namespace Code {

void StoryBanners::Construct(IAsyncSpriteCreateService& sprites, IMenuAssetBundlesService& menuBundles,
    const AppSettingsConfig& settings, ILocalizationManager& localization)
{
    _sprites = &sprites;
    _menuBundles = &menuBundles;
    _settings = &settings;
    _localization = &localization;
}

Task<StoryBanners::Banners> StoryBanners::LoadBanners(
    Shared<StoryModel> story, Shared<ISeasonModel> season, std::stop_token token)
{
    Banners banners;
    if (season && season->Id != 0) {
        banners.loading = co_await LoadSeasonLoadingBanner(season, token);
        banners.title = co_await LoadSeasonTitleBanner(season, token);
    }
    if (banners.loading.isNull() || banners.title.isNull()) {
        banners.loading = co_await LoadStoryBanner(story, token);
        banners.title = co_await LoadDefaultTitleBanner(story, token);
    }
    co_return banners;
}

Task<> StoryBanners::ShowOn(Ref<LoadingScreen> screen, Shared<StoryModel> story, Shared<ISeasonModel> season)
{
    const auto banners = co_await LoadBanners(story, season, screen->Life());
    screen->SetBanner(banners.loading);
    screen->SetBannerTitle(banners.title);
}

Task<QImage> StoryBanners::LoadStoryBanner(Shared<StoryModel> story, std::stop_token token)
{
    if (IsFromServer())
        return Load(story->bannerPath, AssetsGroups::Seasons, token);
    return Load(story->CardConfig ? story->CardConfig->BannerAssetAddress : QString(), AssetsGroups::Seasons, token);
}

Task<QImage> StoryBanners::LoadDefaultTitleBanner(Shared<StoryModel> story, std::stop_token token)
{
    if (IsFromServer())
        return Load(story->titleBannerPath, AssetsGroups::Seasons, token);
    const auto address = story->CardConfig
                             ? story->CardConfig->GetTitleAssetAddress(_localization->CurrentLocaleCode(), false)
                             : QString();
    return Load(address, AssetsGroups::Seasons, token);
}

Task<QImage> StoryBanners::LoadSeasonLoadingBanner(Shared<ISeasonModel> season, std::stop_token token)
{
    if (IsFromServer()) {
        const auto model = std::dynamic_pointer_cast<const SeasonModel>(season);
        return model && !model->BannerPath.isEmpty() ? Load(model->BannerPath, AssetsGroups::Seasons, token)
                                                     : Finished(QImage());
    }
    const auto data = std::dynamic_pointer_cast<const SeasonData>(season);
    return Load(data ? data->BannerAssetAddress : QString(), AssetsGroups::Seasons, token);
}

Task<QImage> StoryBanners::LoadSeasonTitleBanner(Shared<ISeasonModel> season, std::stop_token token)
{
    if (IsFromServer()) {
        const auto model = std::dynamic_pointer_cast<const SeasonModel>(season);
        return model && !model->TitleBannerPath.isEmpty() ? Load(model->TitleBannerPath, AssetsGroups::Seasons, token)
                                                          : Finished(QImage());
    }
    const auto data = std::dynamic_pointer_cast<const SeasonData>(season);
    const auto title = data ? data->GetLocalizedTitleAsset(_localization->CurrentLocaleCode()) : std::nullopt;
    return title ? Load(title->AssetAddress, AssetsGroups::Seasons, token) : Finished(QImage());
}

Task<QImage> StoryBanners::LoadEndBanner(Shared<StoryModel> story, std::stop_token token)
{
    if (IsFromServer())
        return Load(story->endBannerPath, AssetsGroups::Stats, token);
    return Load(story->CardConfig ? story->CardConfig->EndBannerAssetAddress : QString(), AssetsGroups::Stats, token);
}

Task<> StoryBanners::ClearStorage() const
{
    return _sprites->ClearOnlyGroupsInStorage({AssetsGroups::Seasons});
}

Task<QImage> StoryBanners::Load(QString address, AssetsGroups group, std::stop_token token)
{
    try {
        const QImage banner = IsFromServer() ? co_await _sprites->CreateSpriteFromUrlAsync(address, group, token)
                                             : co_await _menuBundles->LoadAssetAsync(address);
        ThrowIfStopped(token); // decoding that was called off only gives no picture
        co_return banner;
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error("The banner " + address + " could not be loaded: " + error.what());
        co_return QImage();
    }
}

} // namespace Code
