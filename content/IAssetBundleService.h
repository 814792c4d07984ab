#pragma once

#include "content/bundles/BundleManifests.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "save/StorySlot.h"
#include "story/model/Models.h"

#include <QImage>
#include <QString>

namespace Code {

struct AccessoryDto;
struct AppearanceDto;
struct BodyDto;
struct ChapterModel;
struct CharacterDto;
struct Clip;
struct CompositePartCharacterDto;
struct CostumesDto;
struct EmotionDto;
struct FavoriteWardrobeModel;
struct GlossaryArticleDto;
struct HairStylesDto;
struct ItemDto;
struct MakeupDto;
struct SlideDto;
struct StatGroupDto;

// The open bundles of a story and its chapter. More of them may come until it is stopped, also while another story is
// shown.
class OpenBundles
{
public:
    virtual ~OpenBundles() = default;
    virtual void Stop() = 0;
};

// A story's content, when it comes in bundles.
class IAssetBundleService
{
public:
    virtual ~IAssetBundleService() = default;

    // Before another story is opened: what is open now stays as it is, and can be shown again. Until the other story's
    // bundles are open, those of this one are still found.
    virtual std::shared_ptr<OpenBundles> BeginAnother() { return nullptr; }
    virtual void Show(const std::shared_ptr<OpenBundles>& /*open*/) {} // none for null

    // What the menu begins with: it lets go of all that was open and reads anew which stories there are.
    virtual Task<> InitializeAssetBundles(ContextProgress progress) = 0;
    virtual Task<Shared<StoryBundlesManifest>> LoadStoryBundlesManifest(
        int storyId, bool isRepeatAfterFailed, Progress progress) = 0;
    virtual Task<bool> LoadStoryBundles(StorySlot slot, Progress progress) = 0;
    virtual Task<bool> LoadChapterBundles(
        Shared<ChapterModel> chapter, Progress progress, bool isWardrobe, std::stop_token token) = 0;
    virtual std::optional<ChapterBundlesData> GetChapterBundlesData(const ChapterModel& chapter) const = 0;

    // Each of these is empty when the story's bundles aren't loaded.
    virtual Shared<std::vector<SlideDto>> GetSlidesDto(int storyId) const = 0;
    virtual Shared<std::vector<StatGroupDto>> GetStatGroupsDto(int storyId) const = 0;
    virtual Shared<std::vector<CharacterDto>> GetCharactersDto(int storyId) const = 0;
    virtual Shared<std::vector<CostumesDto>> GetCostumesDto(int storyId) const = 0;
    virtual Shared<std::vector<CompositePartCharacterDto>> GetCompositeCostumesDto(int storyId) const = 0;
    virtual Shared<std::vector<HairStylesDto>> GetHairStylesDto(int storyId) const = 0;
    virtual Shared<std::vector<MakeupDto>> GetMakeupDto(int storyId) const = 0;
    virtual Shared<std::vector<AppearanceDto>> GetAppearancesDto(int storyId) const = 0;
    virtual Shared<std::vector<AccessoryDto>> GetAccessoriesDto(int storyId) const = 0;
    // Of the loaded chapter.
    virtual Shared<std::vector<EmotionDto>> GetEmotionsDto(int storyId) const = 0;
    virtual Shared<std::vector<BodyDto>> GetBodiesDto(int storyId) const = 0;
    virtual Shared<std::vector<ItemDto>> GetItemsDto(int storyId) const = 0;
    virtual Models<FavoriteWardrobeModel> GetFavoriteWardrobeModels(int storyId) const = 0;
    virtual Shared<std::vector<GlossaryArticleDto>> GetGlossaryArticles(int storyId) const = 0;
    virtual Task<QImage> GetPreviewBackgroundSprite(int chapterId) = 0;
    virtual Task<std::shared_ptr<const Clip>> GetAudioClip(QString assetName) = 0;
    // A film on the device; null when the slide has none.
    virtual Task<QString> GetVideoClip(int slideId) = 0;
    // From a table of the chapter (SlideTextTables) or the story ("items_localized"), by the id of whose text it is, in
    // that language or the one that stands in for it; TextTables::NoLocalization when it has nothing.
    virtual QString GetText(const QString& bundleName, int id, const QString& localeCode) const = 0;
};

} // namespace Code
