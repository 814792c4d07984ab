#pragma once

#include "content/IAssetBundleService.h"
#include "content/IMenuAssetBundlesService.h"

namespace Code {

// What the bundle services answer when the content comes as single files: there are no bundles.
class FileDeliveryAssetBundles : public IAssetBundleService
{
public:
    bool LazyLogic() const override { return false; }
    void CancelLazyLoad() override {}
    void DisableLazyLoadCancellation() override {}
    Task<Shared<StoryBundlesManifest>> LoadStoryBundlesManifest(int storyId, bool, Progress progress) override;
    Task<bool> LoadStoryBundles(int storyId, Progress progress) override;
    Task<bool> LoadChapterBundles(
        int chapterId, ISlidesModelService&, Progress progress, bool, std::stop_token) override;
    std::optional<ChapterBundlesData> GetChapterBundlesData(int chapterId) const override;
    Shared<std::vector<SlideDto>> GetSlidesDto(int storyId) const override;
    Shared<std::vector<StatGroupDto>> GetStatGroupsDto(int storyId) const override;
    Shared<std::vector<CharacterDto>> GetCharactersDto(int storyId) const override;
    Shared<std::vector<CostumesDto>> GetCostumesDto(int storyId) const override;
    Shared<std::vector<CompositePartCharacterDto>> GetNewCostumesDto(int storyId) const override;
    Shared<std::vector<HairStylesDto>> GetHairStylesDto(int storyId) const override;
    Shared<std::vector<MakeupDto>> GetMakeupDto(int storyId) const override;
    Shared<std::vector<AppearanceDto>> GetAppearancesDto(int storyId) const override;
    Shared<std::vector<AccessoryDto>> GetAccessoriesDto(int storyId) const override;
    Shared<std::vector<EmotionDto>> GetEmotionsDto(int storyId) const override;
    Shared<std::vector<BodyDto>> GetBodiesDto(int storyId) const override;
    Shared<std::vector<ItemDto>> GetItemsDto(int storyId) const override;
    Models<FavoriteWardrobeModel> GetFavoriteWardrobeModels(int storyId) const override;
    Task<QImage> GetPreviewBackgroundSprite(int chapterId) override;
    Task<std::shared_ptr<const Clip>> GetAudioClip(QString assetName) override;
    QString GetText(const QString&, int, const QString&) const override { return NoLocalization; }
};

class FileDeliveryMenuBundles : public IMenuAssetBundlesService
{
public:
    Task<std::optional<std::vector<Shared<StoryCardConfig>>>> GetStoriesConfigs() override;
    std::vector<std::shared_ptr<const SeasonData>> GetSeasonDataArray(int) const override { return {}; }
    QString GetStoryNameText(int, const QString&) const override { return {}; }
    Task<QImage> LoadAssetAsync(QString key) override;
};

} // namespace Code
