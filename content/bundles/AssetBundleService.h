#pragma once

#include "content/IAssetBundleService.h"
#include "content/Underway.h"
#include "content/bundles/BundleRecords.h"
#include "content/bundles/BundleTexts.h"
#include "content/bundles/IAssetSource.h"
#include "content/bundles/LoadedBundles.h"
#include "platform/Container.h"
#include "platform/Routine.h"

namespace Code {

class BundleAddresses;
class BundleDownloads;
class BundlesDebugService;
class IAsyncSpriteCreateService;
class ILocalizationManager;
class ISlotsService;
class LanguageProvider;
class StoryManifests;

// A story and its open chapter, each read as a whole and then put in the place of the one before. So whoever was
// overtaken writes nothing any more, and what is on the screen outlives its bundles.
class AssetBundleService : public IAssetBundleService, public IAssetSource, public IDisposable
{
public:
    void Construct(StoryManifests& manifests, BundleDownloads& downloads, BundleAddresses& addresses,
        LanguageProvider& languages, ILocalizationManager& localization, ISlotsService& slotsService,
        IAsyncSpriteCreateService& sprites, BundlesDebugService& debug);

    void Dispose() override { _open->Stop(); }

    std::shared_ptr<OpenBundles> BeginAnother() override;
    void Show(const std::shared_ptr<OpenBundles>& open) override;

    bool LazyLogic() const override { return _open->Chapter && _open->Chapter->IsLazy; }
    void PrepareLazyBundles() override;
    void CancelLazyLoad() override { _open->Lazy.Stop(); }
    void DisableLazyLoadCancellation() override {}

    Task<> InitializeAssetBundles(ContextProgress progress) override;
    Task<Shared<StoryBundlesManifest>> LoadStoryBundlesManifest(
        int storyId, bool isRepeatAfterFailed, Progress progress) override;
    Task<bool> LoadStoryBundles(StorySlot slot, Progress progress) override;
    Task<bool> LoadChapterBundles(Shared<ChapterModel> model, ISlidesModelService& slidesModelService,
        Progress progress, bool isWardrobe, std::stop_token token) override;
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

    Task<QImage> GetSprite(QString assetName) override;
    Task<QImage> GetPreviewBackgroundSprite(int chapterId) override;
    Task<std::shared_ptr<const Clip>> GetAudioClip(QString assetName) override;
    Task<QString> GetVideoClip(int slideId) override;
    QString GetText(const QString& bundleName, int id, const QString& localeCode) const override;

    Task<FoundAsset> FindAsset(QString name, AssetKind kind) override;
    bool IsHere(const QString& name) const override
    {
        return Find(name, AssetKind::Picture) || Find(name + "_skeletondata.asset", AssetKind::Record);
    }

private:
    using Entries = std::vector<AssetBundlesData>;
    // What nobody waits for to its end.
    struct Coming
    {
        Task<> Fetching;
        std::shared_ptr<const Seconds> HeardAt; // when something of it came last
        bool IsOver(Seconds patience) const
        {
            return Fetching.IsDone() || FrameLoop::Current().RealTime() - *HeardAt >= patience;
        }
    };
    struct Files
    {
        LoadedBundles Bundles{};
        std::vector<Coming> First{}; // what the reader sees and hears at once, perhaps still on its way
        Entries Rest{};              // pictures and sounds that come behind the reader, or when one is wanted
        Entries Missing{};           // those that couldn't be had yet: nobody waits for them
    };
    struct Story : Files
    {
        Story(Shared<StoryBundlesManifest> manifest, StorySlot slot) : Manifest(std::move(manifest)), Slot(slot) {}
        Shared<StoryBundlesManifest> Manifest;
        StorySlot Slot;
        BundleTexts Texts{};
        StoryRecords Configs{};
    };
    struct Chapter : Files
    {
        explicit Chapter(ChapterBundlesData data) : Data(std::move(data)) {}
        ChapterBundlesData Data;
        BundleTexts Texts{};
        ChapterRecords Configs{};
        bool IsLazy = false;
        bool IsWhole = false; // or goes on without what hasn't come
        std::map<QString, Task<std::shared_ptr<const Clip>>> Clips{};
    };

    struct Opened : OpenBundles
    {
        std::shared_ptr<AssetBundleService::Story> Story;
        std::shared_ptr<AssetBundleService::Chapter> Chapter;
        Routine Opening, Lazy;
        void Stop() override { Opening.Stop(), Lazy.Stop(); }
    };

    // Whoever wants what is on its way already waits for it.
    Task<Shared<Bundle>> Download(AssetBundlesData entry, std::stop_token token, int attempts, Progress progress = {});
    bool IsGivenUp(const AssetBundlesData& entry) const;
    // Three at a time, each to be found as soon as it has come. What can't be had comes back. Nobody waits for each to
    // fail: after three in a row, or one text, those that are left come back before them.
    Task<Entries> Fetch(std::shared_ptr<Files> files, Entries entries, Progress progress, std::stop_token token);
    // False when the original's are missing.
    Task<bool> FetchTexts(std::shared_ptr<Files> files, Entries entries, Progress progress, std::stop_token token);
    struct Batch;
    Task<> FetchNext(std::shared_ptr<Batch> batch, std::stop_token token);
    // For as long as it takes, also when nobody waits for them any more.
    Coming Begin(std::shared_ptr<Files> files, Entries entries, Progress progress, std::stop_token token);
    Task<> FetchOrMiss(std::shared_ptr<Files> files, Entries entries, Progress progress, std::stop_token token);
    // Until they are there or nothing comes: a story opens without pictures.
    Task<> FetchPictures(std::shared_ptr<Files> files, Entries pictures, Progress progress, std::stop_token token);
    void Open(std::shared_ptr<Story> story, std::shared_ptr<Chapter> chapter);
    Task<> ReadStory(std::shared_ptr<Story> story, std::stop_token token);
    // Those that are worn on these slides; all for none.
    Task<> FetchClothes(std::shared_ptr<Story> story, std::shared_ptr<Chapter> chapter, std::vector<int> slides,
        Progress progress, std::stop_token token);
    Task<> ReadChapter(std::shared_ptr<Chapter> chapter, std::stop_token token);
    QStringList TranslatedLanguages() const;
    // The ids of those with which the chapter can begin; none when it needs all.
    std::vector<int> FindFirstSlides(
        const Chapter& chapter, int savedSlide, ISlidesModelService& slidesModelService) const;
    Task<> FetchRest(std::shared_ptr<Story> story, std::shared_ptr<Chapter> chapter, std::stop_token token);
    // What can't be had is tried again as long as others come.
    Task<> FetchRestOf(std::shared_ptr<Files> files, std::stop_token token);
    static const AssetBundlesData* FindFilm(const Story& story, int slideId);
    Task<> FetchFilms(std::shared_ptr<Story> story, std::shared_ptr<Chapter> chapter, std::stop_token token);

    FoundAsset Find(const QString& name, AssetKind kind) const;
    // For a picture that is wanted before its turn, or that only some players come to see. The reader doesn't wait
    // long.
    Task<> LoadBundleOf(QString picture);
    Task<> LoadNow(std::shared_ptr<Files> files, QString name, Entries entries);
    Task<Entries> FetchOnce(std::shared_ptr<Files> files, QString name, Entries entries, std::stop_token token);
    template <class T>
    T OfStory(int storyId, T StoryRecords::* records) const;
    // As they were written, with the texts of the player's language.
    template <class T>
    Records<T> Translated(int storyId, Records<T> StoryRecords::* records) const;
    template <class T>
    T OfChapter(int storyId, T ChapterRecords::* records) const;
    bool IsLoaded(int storyId) const;

    StoryManifests* _manifests = nullptr;
    BundleDownloads* _downloads = nullptr;
    BundleAddresses* _addresses = nullptr;
    LanguageProvider* _languages = nullptr;
    ILocalizationManager* _localization = nullptr;
    ISlotsService* _slots = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    BundlesDebugService* _debug = nullptr;

    std::shared_ptr<Opened> _open = std::make_shared<Opened>();
    Underway _underway;
    bool _isWaitingInVain = false; // since somebody gave up waiting for a picture nothing has come
};

} // namespace Code
