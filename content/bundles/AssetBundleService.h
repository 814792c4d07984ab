/*
 * Answers for the open story and chapter out of their bundles: records, texts, pictures, sound and
 * films. Whatever may have to wait is a Task, while the record getters, GetText and IsHere are
 * const and return at once. The shared state is _open, which holds the current set; Dispose stops
 * it whole, and BringNoMore stops only its Rest. Construct has to come before a load, because the
 * collaborators are null until then.
 */
#pragma once

#include "content/IAssetBundleService.h"
#include "content/bundles/IAssetSource.h"
#include "content/bundles/StoryBundles.h"
#include "platform/Container.h"

namespace Code {

class BundleFetcher;
class BundleWaits;
class BundledFilms;
class BundledTexts;
class BundlesDebugService;
class IAsyncSpriteCreateService;
class ISlotsProgress;
class BundlesAhead;
class StoryManifests;

// The bundles of a story and its open chapter. Each is read as a whole, and only then takes the place of the one
// before. So a load that a newer one has overtaken changes nothing, and what is on the screen outlives its bundles.
class AssetBundleService : public IAssetBundleService, public IAssetSource, public IDisposable
{
public:
    // The collaborators are kept as plain pointers and aren't owned, so each of them has to
    // outlive this service and the tasks it has started.
    void Construct(StoryManifests& manifests, BundleFetcher& fetcher, BundleWaits& waits, BundlesAhead& ahead,
        BundledTexts& texts, BundledFilms& films, const ISlotsProgress& progress, IAsyncSpriteCreateService& sprites,
        BundlesDebugService& debug);

    void Dispose() override { _open->Stop(); }

    std::shared_ptr<OpenBundles> BeginAnother() override;
    void Show(const std::shared_ptr<OpenBundles>& open) override;

    Task<> InitializeAssetBundles(ContextProgress progress) override;
    Task<Shared<StoryBundlesManifest>> LoadStoryBundlesManifest(
        int storyId, bool isRepeatAfterFailed, Progress progress) override;
    Task<bool> LoadStoryBundles(StorySlot slot, Progress progress) override;
    Task<bool> LoadChapterBundles(
        Shared<ChapterModel> model, Progress progress, bool isWardrobe, std::stop_token token) override;
    std::optional<ChapterBundlesData> GetChapterBundlesData(const ChapterModel& chapter) const override;

    Records<SlideDto> GetSlidesDto(int storyId) const override;
    Records<StatGroupDto> GetStatGroupsDto(int storyId) const override;
    Records<CharacterDto> GetCharactersDto(int storyId) const override;
    Records<CostumesDto> GetCostumesDto(int storyId) const override;
    Records<CompositePartCharacterDto> GetCompositeCostumesDto(int storyId) const override;
    Records<HairStylesDto> GetHairStylesDto(int storyId) const override;
    Records<MakeupDto> GetMakeupDto(int storyId) const override;
    Records<AppearanceDto> GetAppearancesDto(int storyId) const override;
    Records<AccessoryDto> GetAccessoriesDto(int storyId) const override;
    Records<EmotionDto> GetEmotionsDto(int storyId) const override;
    Records<BodyDto> GetBodiesDto(int storyId) const override;
    Records<ItemDto> GetItemsDto(int storyId) const override;
    Models<FavoriteWardrobeModel> GetFavoriteWardrobeModels(int storyId) const override;
    Records<GlossaryArticleDto> GetGlossaryArticles(int storyId) const override;

    Task<QImage> GetPreviewBackgroundSprite(int chapterId) override;
    Task<std::shared_ptr<const Clip>> GetAudioClip(QString assetName) override;
    Task<QString> GetVideoClip(int slideId) override;
    QString GetText(const QString& bundleName, int id, const QString& localeCode) const override;

    Task<FoundAsset> FindAsset(QString name, AssetKind kind) override;
    // Looks only at what Find can give at once, so asking starts no download. A name counts as
    // here in either of two forms: for "anna" it is enough to find the picture "anna" or, failing
    // that, the record "anna_skeletondata.asset" of an animation.
    bool IsHere(const QString& name) const override
    {
        return Find(name, AssetKind::Picture) || Find(name + "_skeletondata.asset", AssetKind::Record);
    }
    bool IsComing(const QString& name) const override;
    // Returns at once and reports nothing: the task is let go, and a caller who needs the outcome
    // has to ask IsHere or await FindAsset.
    void Want(const std::vector<QString>& names) override { Forget(LoadBundlesOf(names)); }
    bool HasRoom() const override;
    // The same as Want here, so these names get no lower priority than those that are wanted now.
    void BringAhead(const std::vector<QString>& names) override { Want(names); }
    Task<> BringAll(std::vector<QString> names, size_t needed, Progress progress, std::stop_token stop) override;
    void KeepLongest(const std::vector<QString>& names) override;
    // Narrower than Dispose: it stops the Rest of the open set and not the set itself.
    void BringNoMore() override { _open->Rest.Stop(); }

private:
    void Open(std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter);
    Task<bool> LoadStory(StoryEdition edition, StorySlot slot, Progress progress, std::stop_token token);
    Task<bool> LoadChapter(Shared<ChapterModel> model, Progress progress, bool isWardrobe, std::stop_token token);
    Task<bool> LoadNewer(std::shared_ptr<StoryBundles> story, Shared<ChapterModel> model, Progress progress,
        bool isWardrobe, std::stop_token token);
    // The shared pointer is taken by value, so the story stays alive until its reading ends, even
    // if the caller has let go of it by then. The same holds for the chapter below.
    Task<> Read(std::shared_ptr<StoryBundles> story, std::stop_token token);
    Task<> Read(std::shared_ptr<ChapterBundles> chapter, std::stop_token token);
    // Being no Task, it can't wait for a bundle. An empty FoundAsset counts as false, and IsHere
    // relies on that to go on to its second form.
    FoundAsset Find(const QString& name, AssetKind kind) const;
    // For something that is wanted before its turn, or that only some players come to see. The reader doesn't wait
    // long.
    Task<> LoadBundleOf(QString asset);
    // Takes its own copy of the names. Want doesn't wait for the end, so a reference to the
    // caller's list could be left dangling.
    Task<> LoadBundlesOf(std::vector<QString> assets);
    // The member pointer picks the list to return, so one lookup by story can serve record lists
    // of different types. The result is a T of its own and not a reference into the records.
    template <class T>
    T OfStory(int storyId, T StoryRecords::* records) const;
    // As they were written, with the texts of the player's language.
    template <class T>
    Records<T> Translated(int storyId, Records<T> StoryRecords::* records) const;
    // The counterpart of OfStory for what a chapter records; it too is asked by the story's id and
    // not by the chapter's.
    template <class T>
    T OfChapter(int storyId, T ChapterRecords::* records) const;
    bool IsLoaded(int storyId) const;

    StoryManifests* _manifests = nullptr;
    BundleFetcher* _fetcher = nullptr;
    BundleWaits* _waits = nullptr;
    BundlesAhead* _ahead = nullptr;
    BundledTexts* _texts = nullptr;
    BundledFilms* _films = nullptr;
    const ISlotsProgress* _progress = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    BundlesDebugService* _debug = nullptr;

    // Exists from construction on, so that Dispose and BringNoMore work even before the first
    // load. Both use it without a check, so whatever is put here must not be null.
    std::shared_ptr<OpenedBundles> _open = std::make_shared<OpenedBundles>();
};

} // namespace Code
