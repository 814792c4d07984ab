/*
 * Three services that answer at once with empty results, so that code written for bundles can run
 * without them. In the first, NotLoaded logs an error and returns a Nothing, which converts to the
 * empty value that the method's return type asks for; the other two build their empty results
 * themselves. Tasks come back finished, and the classes add no changing state, so the order of
 * calls doesn't matter. Callers must check for null, false, nullopt and empty pictures or strings.
 */
#pragma once

#include "content/IAssetBundleService.h"
#include "content/IMenuAssetBundlesService.h"
#include "content/IOutfitAssetBundlesService.h"
#include "content/bundles/TextTables.h"
#include "platform/Log.h"
#include "story/model/ChapterModel.h"

namespace Code {

// What the bundle services answer when the content comes as single files: there are no bundles.
class FileDeliveryAssetBundles : public IAssetBundleService
{
public:
    // Succeeds without an error and leaves the progress it is given untouched: having no bundles
    // only counts as an error once something is asked of them.
    Task<> InitializeAssetBundles(ContextProgress) override { return Finished(); }
    Task<Shared<StoryBundlesManifest>> LoadStoryBundlesManifest(int, bool, Progress) override { return NotLoaded(); }
    Task<bool> LoadStoryBundles(StorySlot, Progress) override { return NotLoaded(); }
    Task<bool> LoadChapterBundles(Shared<ChapterModel>, Progress, bool, std::stop_token) override
    {
        return NotLoaded();
    }
    std::optional<ChapterBundlesData> GetChapterBundlesData(const ChapterModel& chapter) const override
    {
        // Filled, unlike the other answers about a chapter: the caller gets its ContentId with an
        // empty list, so there is a chapter but nothing to load for it.
        return ChapterBundlesData{.ChapterId = chapter.ContentId(), .AssetBundles = {}};
    }
    Shared<std::vector<SlideDto>> GetSlidesDto(int) const override { return NotLoaded(); }
    Shared<std::vector<StatGroupDto>> GetStatGroupsDto(int) const override { return NotLoaded(); }
    Shared<std::vector<CharacterDto>> GetCharactersDto(int) const override { return NotLoaded(); }
    Shared<std::vector<CostumesDto>> GetCostumesDto(int) const override { return NotLoaded(); }
    Shared<std::vector<CompositePartCharacterDto>> GetCompositeCostumesDto(int) const override { return NotLoaded(); }
    Shared<std::vector<HairStylesDto>> GetHairStylesDto(int) const override { return NotLoaded(); }
    Shared<std::vector<MakeupDto>> GetMakeupDto(int) const override { return NotLoaded(); }
    Shared<std::vector<AppearanceDto>> GetAppearancesDto(int) const override { return NotLoaded(); }
    Shared<std::vector<AccessoryDto>> GetAccessoriesDto(int) const override { return NotLoaded(); }
    Shared<std::vector<EmotionDto>> GetEmotionsDto(int) const override { return NotLoaded(); }
    Shared<std::vector<BodyDto>> GetBodiesDto(int) const override { return NotLoaded(); }
    Shared<std::vector<ItemDto>> GetItemsDto(int) const override { return NotLoaded(); }
    Models<FavoriteWardrobeModel> GetFavoriteWardrobeModels(int) const override { return NotLoaded(); }
    Shared<std::vector<GlossaryArticleDto>> GetGlossaryArticles(int) const override { return NotLoaded(); }
    Task<QImage> GetPreviewBackgroundSprite(int) override { return NotLoaded(); }
    Task<std::shared_ptr<const Clip>> GetAudioClip(QString) override { return NotLoaded(); }
    // This one and GetText log nothing; the empty string and NoLocalization are their whole
    // answer.
    Task<QString> GetVideoClip(int) override { return Finished(QString()); }
    QString GetText(const QString&, int, const QString&) const override { return TextTables::NoLocalization; }

private:
    // A return statement applies at most one conversion of this kind. So tasks need an operator of
    // their own: a Nothing can't become a Shared first and then a Task of that.
    struct Nothing
    {
        template <class T>
        operator Task<T>() const
        {
            // T needs a default constructor. In LoadStoryBundles T is bool, which gives a finished
            // false; in GetPreviewBackgroundSprite it is QImage, which gives a null picture.
            return Finished(T());
        }
        template <class T>
        operator Shared<T>() const
        {
            return nullptr;
        }
        template <class T>
        operator Models<T>() const
        {
            // Says that there is no list, which differs from a list without entries.
            return std::nullopt;
        }
    };
    static Nothing NotLoaded()
    {
        // Logged at each call, so asking in a loop fills the log.
        Log::Error("Bundles for the current story are not loaded!");
        return {};
    }
};

class FileDeliveryMenuBundles : public IMenuAssetBundlesService
{
public:
    Task<std::optional<std::vector<Shared<StoryCardConfig>>>> GetStoriesConfigs() override
    {
        Log::Error("There is no catalogue of bundles");
        return Finished(std::optional<std::vector<Shared<StoryCardConfig>>>());
    }
    // Silent, unlike GetStoriesConfigs: knowing no configs isn't treated as an error.
    Task<std::optional<StoryCardConfigs>> GetKnownConfigs() override
    {
        return Finished(std::optional<StoryCardConfigs>());
    }
    Task<Shared<StoryCardConfig>> GetStoryConfig(int) override { return Finished(Shared<StoryCardConfig>()); }
    std::vector<std::shared_ptr<const SeasonData>> GetSeasonDataArray(int) const override { return {}; }
    QString GetStoryNameText(int, const QString&) const override { return {}; }
    Task<QImage> LoadAssetAsync(QString key) override
    {
        Log::Error(key.isEmpty() ? QString("Asset key is empty.") : "Asset bundle is not loaded " + key + "!");
        return Finished(QImage());
    }
};

class FileDeliveryOutfitBundles : public IOutfitAssetBundlesService
{
public:
    Task<std::optional<std::vector<Shared<OutfitSetConfig>>>> GetOutfitSetConfigs() override
    {
        Log::Error(NoCatalogue);
        return Finished(std::optional<std::vector<Shared<OutfitSetConfig>>>());
    }
    Task<std::optional<std::vector<Shared<OutfitPackConfig>>>> GetOutfitPackConfigs() override
    {
        Log::Error(NoCatalogue);
        return Finished(std::optional<std::vector<Shared<OutfitPackConfig>>>());
    }
    // Nullopt says that the published sets aren't known; an empty map would say that none is
    // published.
    Task<std::optional<std::map<int, QString>>> GetPublishedSets() override
    {
        return Finished(std::optional<std::map<int, QString>>());
    }
    Task<Shared<OutfitSetConfig>> GetSetConfig(QString) override { return Finished(Shared<OutfitSetConfig>()); }
    Task<QImage> LoadAssetAsync(QString key, QSize) override
    {
        // The quotes keep an empty key visible in the log. The size plays no part, as the picture
        // is null for any.
        Log::Error(QString("There is no asset \"%1\"").arg(key));
        return Finished(QImage());
    }

private:
    static constexpr auto NoCatalogue = "There is no catalogue of bundles";
};

} // namespace Code
