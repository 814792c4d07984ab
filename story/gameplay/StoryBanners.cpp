/*
 * Finds the addresses of a story's or season's banners and turns them into images. Depending on
 * the delivery, the addresses come from the models or from the menu bundle's card. A missing
 * address or a failed load gives a null image instead of an exception, which is what lets
 * LoadBanners fall back from the season to its story. Only a cancellation gets through to the
 * caller.
 */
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
    // A season with id 0 is treated like none.
    if (season && season->Id != 0) {
        const auto addresses = co_await FindOfSeason(story, season);
        // The season's banners are used only as a pair: if either is missing or fails to load,
        // both come from the story, so the two never mix.
        if (!addresses.Loading.isEmpty() && !addresses.Title.isEmpty())
            if (const auto banners = co_await Load(addresses, token);
                !banners.loading.isNull() && !banners.title.isNull())
                co_return banners;
    }
    co_return co_await Load(co_await FindOfStory(story), token);
}

Task<> StoryBanners::ShowOn(Ref<LoadingScreen> screen, Shared<StoryModel> story, Shared<ISeasonModel> season)
{
    // The token is bound to the screen's life: a load that is called off throws here, before the
    // screen is touched.
    const auto banners = co_await LoadBanners(story, season, screen->Life());
    screen->SetBanner(banners.loading);
    screen->SetBannerTitle(banners.title);
}

Task<QImage> StoryBanners::LoadStoryBanner(Shared<StoryModel> story, std::stop_token token)
{
    co_return co_await Load((co_await FindOfStory(story)).Loading, AssetsGroups::Seasons, token);
}

Task<QImage> StoryBanners::LoadEndBanner(Shared<StoryModel> story, std::stop_token token)
{
    co_return co_await Load((co_await FindOfStory(story)).End, AssetsGroups::Stats, token);
}

Task<StoryBanners::Addresses> StoryBanners::FindOfStory(Shared<StoryModel> story) const
{
    if (_settings->ContentDelivery == ContentDelivery::Server)
        co_return Addresses{story->bannerPath, story->titleBannerPath, story->endBannerPath};
    const auto card = co_await _menuBundles->GetStoryConfig(story->id);
    // The title depends on the language, so its address is asked for with the current locale.
    // Without a card all addresses stay empty.
    co_return card
        ? Addresses{card->BannerAssetAddress, card->GetTitleAssetAddress(_localization->CurrentLocaleCode(), false),
              card->EndBannerAssetAddress}
        : Addresses();
}

Task<StoryBanners::Addresses> StoryBanners::FindOfSeason(Shared<StoryModel> story, Shared<ISeasonModel> season) const
{
    if (_settings->ContentDelivery == ContentDelivery::Server) {
        // Only this model carries the paths; a season of another type gives empty addresses, and
        // so the story's banners.
        const auto model = std::dynamic_pointer_cast<const SeasonModel>(season);
        co_return model ? Addresses{model->BannerPath, model->TitleBannerPath} : Addresses();
    }
    const auto card = co_await _menuBundles->GetStoryConfig(story->id);
    // Without a card the loop runs over an empty list and ends in empty addresses.
    for (const auto& one : card ? card->SeasonsData : std::vector<SeasonData>())
        if (one.Id == season->Id) {
            const auto title = one.GetLocalizedTitleAsset(_localization->CurrentLocaleCode());
            // A season without a title in this language gets an empty address, which makes
            // LoadBanners turn to the story.
            co_return Addresses{one.BannerAssetAddress, title ? title->AssetAddress : QString()};
        }
    co_return Addresses();
}

Task<> StoryBanners::ClearStorage() const
{
    // Clears just the group that the loading and title banners are in; end banners are loaded into
    // Stats and stay.
    return _sprites->ClearOnlyGroupsInStorage({AssetsGroups::Seasons});
}

Task<StoryBanners::Banners> StoryBanners::Load(Addresses addresses, std::stop_token token)
{
    // Both are requested before either is awaited.
    const auto loading = Load(addresses.Loading, AssetsGroups::Seasons, token);
    const auto title = Load(addresses.Title, AssetsGroups::Seasons, token);
    co_return Banners{co_await loading, co_await title};
}

Task<QImage> StoryBanners::Load(QString address, AssetsGroups group, std::stop_token token)
{
    // No address is an ordinary case, so it isn't logged.
    if (address.isEmpty())
        co_return QImage();
    try {
        const QImage banner = co_await _sprites->CreateSpriteFromUrlAsync(address, group, token);
        ThrowIfStopped(token); // decoding that was called off only gives no picture
        co_return banner;
    } catch (const Cancelled&) {
        // Rethrown, so that calling off isn't logged as a failure or taken for a missing banner.
        throw;
    } catch (const std::exception& error) {
        Log::Error("The banner " + address + " could not be loaded: " + error.what());
        co_return QImage();
    }
}

} // namespace Code
