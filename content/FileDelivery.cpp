/*
 * Answers requests for story and menu bundles without loading anything. Apart from
 * GetChapterBundlesData, the methods log an error and give back an empty value; those that return
 * a task return a finished one, so nobody waits here. A failure shows only in the result, so
 * callers have to test for null, false, an empty optional or an empty picture.
 */
#include "content/FileDelivery.h"

#include "platform/Log.h"

namespace Code {

namespace {

// Logs, then gives the empty value of T: false for bool, a null picture for QImage. Without a T it
// is nullptr, which converts to whatever Shared type a getter returns, so the getters needn't name
// theirs.
template <class T = std::nullptr_t>
T NotLoaded()
{
    Log::Error("[AssetBundleService] Bundles for the current story are not loaded!");
    return {};
}

} // namespace

Task<Shared<StoryBundlesManifest>> FileDeliveryAssetBundles::LoadStoryBundlesManifest(int, bool, Progress progress)
{
    Log::Error("[AssetBundleService] AssetBundleManifest not loaded!");
    // The progress goes to 1 although the manifest is null, so it says nothing about success.
    Report(progress, 1);
    return Finished(Shared<StoryBundlesManifest>());
}

Task<bool> FileDeliveryAssetBundles::LoadStoryBundles(int, Progress)
{
    return Finished(NotLoaded<bool>());
}

Task<bool> FileDeliveryAssetBundles::LoadChapterBundles(int, ISlidesModelService&, Progress, bool, std::stop_token)
{
    return Finished(NotLoaded<bool>());
}

std::optional<ChapterBundlesData> FileDeliveryAssetBundles::GetChapterBundlesData(int chapterId) const
{
    // A filled optional with an empty list: chapter 7 gives ChapterId 7 and no bundles, which a
    // caller can tell from nullopt.
    return ChapterBundlesData{.ChapterId = chapterId, .AssetBundles = {}};
}

Shared<std::vector<SlideDto>> FileDeliveryAssetBundles::GetSlidesDto(int) const
{
    return NotLoaded();
}

Shared<std::vector<StatGroupDto>> FileDeliveryAssetBundles::GetStatGroupsDto(int) const
{
    return NotLoaded();
}

Shared<std::vector<CharacterDto>> FileDeliveryAssetBundles::GetCharactersDto(int) const
{
    return NotLoaded();
}

Shared<std::vector<CostumesDto>> FileDeliveryAssetBundles::GetCostumesDto(int) const
{
    return NotLoaded();
}

Shared<std::vector<CompositePartCharacterDto>> FileDeliveryAssetBundles::GetNewCostumesDto(int) const
{
    return NotLoaded();
}

Shared<std::vector<HairStylesDto>> FileDeliveryAssetBundles::GetHairStylesDto(int) const
{
    return NotLoaded();
}

Shared<std::vector<MakeupDto>> FileDeliveryAssetBundles::GetMakeupDto(int) const
{
    return NotLoaded();
}

Shared<std::vector<AppearanceDto>> FileDeliveryAssetBundles::GetAppearancesDto(int) const
{
    return NotLoaded();
}

Shared<std::vector<AccessoryDto>> FileDeliveryAssetBundles::GetAccessoriesDto(int) const
{
    return NotLoaded();
}

Shared<std::vector<EmotionDto>> FileDeliveryAssetBundles::GetEmotionsDto(int) const
{
    return NotLoaded();
}

Shared<std::vector<BodyDto>> FileDeliveryAssetBundles::GetBodiesDto(int) const
{
    return NotLoaded();
}

Shared<std::vector<ItemDto>> FileDeliveryAssetBundles::GetItemsDto(int) const
{
    return NotLoaded();
}

Models<FavoriteWardrobeModel> FileDeliveryAssetBundles::GetFavoriteWardrobeModels(int) const
{
    // Names its T, since an empty Models is wanted here and not a null pointer.
    return NotLoaded<Models<FavoriteWardrobeModel>>();
}

Task<QImage> FileDeliveryAssetBundles::GetPreviewBackgroundSprite(int)
{
    return Finished(NotLoaded<QImage>());
}

Task<std::shared_ptr<const Clip>> FileDeliveryAssetBundles::GetAudioClip(QString)
{
    return Finished(NotLoaded<std::shared_ptr<const Clip>>());
}

Task<std::optional<std::vector<Shared<StoryCardConfig>>>> FileDeliveryMenuBundles::GetStoriesConfigs()
{
    Log::Error("[MenuAssetBundlesService] ");
    // An empty optional, not an empty vector: there is no list at all, rather than a list without
    // stories.
    return Finished(std::optional<std::vector<Shared<StoryCardConfig>>>());
}

Task<QImage> FileDeliveryMenuBundles::LoadAssetAsync(QString key)
{
    // The key only decides which message is logged; the picture is null either way.
    Log::Error(key.isEmpty() ? QString("[AssetBundlesService] Asset key is empty.")
                             : "[AssetBundlesService] Asset bundle is not loaded " + key + "!");
    return Finished(QImage());
}

} // namespace Code
