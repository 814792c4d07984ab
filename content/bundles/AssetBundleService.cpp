#include "content/bundles/AssetBundleService.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/IsFilm.h"
#include "content/LocalizedFields.h"
#include "content/bundles/BundleAddresses.h"
#include "content/bundles/BundleDownloads.h"
#include "content/bundles/BundlesDebugService.h"
#include "content/bundles/PublishedChapter.h"
#include "content/bundles/StoryManifests.h"
#include "content/bundles/WornClothes.h"
#include "core/ILocalizationManager.h"
#include "core/LanguageProvider.h"
#include "platform/Files.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "platform/Sound.h"
#include "save/ISlotsService.h"
#include "story/model/ISlidesServices.h"
#include "story/model/SlideTextTables.h"
#include "story/model/TranslatedRecords.h"

#include <QFileInfo>

#include <numeric>
#include <set>

namespace Code {

namespace {

using Entries = std::vector<AssetBundlesData>;

constexpr Seconds UntilItBeginsInSilence = 3s; // sounds are half of what the first slides need
constexpr Seconds UntilItBeginsWithout = 3s;   // pictures of which nothing comes
constexpr Seconds UntilItGoesOnWithoutRest = 20s;
constexpr Seconds UntilAPictureIsAGap = 8s;
constexpr Seconds PatienceWithPictures = 8s; // until the first byte: nobody waits for it
constexpr int AtOnce = 3, MostFailures = 3;

bool IsTranslation(const AssetBundlesData& entry)
{
    return Is(entry.ContentType, ContentType::LocalizedText);
}

bool IsText(const AssetBundlesData& entry)
{
    return Is(entry.ContentType, ContentType::Text) || IsTranslation(entry);
}

bool IsRequired(const AssetBundlesData& entry)
{
    return Is(entry.BundlePriority, BundlePriority::Required);
}

// Costumes that are one picture with whoever wears them, and what the glossary shows.
bool ComesWhenSeen(const AssetBundlesData& entry)
{
    return Is(entry.BundleType, BundleType::IntegralCostumes) || entry.BundleName.startsWith("glossary_articles_icons");
}

bool IsClothes(const AssetBundlesData& entry)
{
    return Is(entry.BundleType, BundleType::SlicedCostumes) || Is(entry.BundleType, BundleType::Hairstyles) ||
           Is(entry.BundleType, BundleType::Accessories);
}

template <class Condition>
Entries Select(const Entries& entries, const Condition& isWanted)
{
    Entries selected;
    std::ranges::copy_if(entries, std::back_inserter(selected), isWanted);
    return selected;
}

void Append(Entries& to, const Entries& more)
{
    to.insert(to.end(), more.begin(), more.end());
}

QString NamesOf(const Entries& entries)
{
    QStringList names;
    for (const auto& entry : entries)
        names += entry.BundleName;
    return names.join(',');
}

// An asset's address names its bundle.
QString BundleOf(const QString& asset)
{
    return asset.section('/', -2, -2).toLower();
}

bool IsKept(const QString& path, const QByteArray& bytes)
{
    QFile file(path);
    const auto* kept = file.open(QFile::ReadOnly) && file.size() == bytes.size() ? file.map(0, file.size()) : nullptr;
    return kept && std::memcmp(kept, bytes.constData(), size_t(bytes.size())) == 0;
}

// Films are played from a file. It lies beside its bundle, and goes with it.
QString UnpackFilm(const FoundAsset& film)
{
    const QFileInfo file(film.In->Name() + '.' + QFileInfo(film.Address).suffix());
    if (!file.isAbsolute())
        throw std::runtime_error("the disk is full");
    const auto path = file.filePath();
    const auto bytes = film.Read();
    if (!IsFilm(bytes))
        throw std::runtime_error((film.Address + " is no film").toStdString());
    if (IsTooLargeFilm(bytes))
        throw std::runtime_error((film.Address + " has a picture that is too large").toStdString());
    if (!IsKept(path, bytes)) // it may have been damaged since
        WriteFile(path, bytes);
    return path;
}

} // namespace

void AssetBundleService::Construct(StoryManifests& manifests, BundleDownloads& downloads, BundleAddresses& addresses,
    LanguageProvider& languages, ILocalizationManager& localization, ISlotsService& slotsService,
    IAsyncSpriteCreateService& sprites, BundlesDebugService& debug)
{
    _manifests = &manifests;
    _downloads = &downloads;
    _addresses = &addresses;
    _languages = &languages;
    _localization = &localization;
    _slots = &slotsService;
    _sprites = &sprites;
    _debug = &debug;
}

Task<> AssetBundleService::InitializeAssetBundles(ContextProgress progress)
{
    BeginAnother();
    Open(nullptr, nullptr);
    return _manifests->LoadStoriesManifest(std::move(progress));
}

Task<Shared<StoryBundlesManifest>> AssetBundleService::LoadStoryBundlesManifest(
    int storyId, bool isRepeatAfterFailed, Progress progress)
{
    return _manifests->LoadStoryBundlesManifest(storyId, isRepeatAfterFailed, std::move(progress), {});
}

// What isn't open any more leaves the developers' panel.
void AssetBundleService::Open(std::shared_ptr<Story> story, std::shared_ptr<Chapter> chapter)
{
    std::set<QString> open;
    const auto add = [&](const AssetBundlesData& entry, const auto&) { open.insert(entry.BundleName); };
    const auto forget = [&](const AssetBundlesData& entry, const auto&) {
        if (!open.contains(entry.BundleName))
            _debug->RemoveDownloadedInfo(entry.BundleName);
    };
    if (story)
        story->Bundles.ForEach(add);
    if (chapter)
        chapter->Bundles.ForEach(add);
    if (const auto old = std::exchange(_open->Story, std::move(story)))
        old->Bundles.ForEach(forget);
    if (const auto old = std::exchange(_open->Chapter, std::move(chapter)))
        old->Bundles.ForEach(forget);
}

std::shared_ptr<OpenBundles> AssetBundleService::BeginAnother()
{
    const auto next = std::make_shared<Opened>();
    next->Story = _open->Story;
    next->Chapter = _open->Chapter;
    return _open = next;
}

void AssetBundleService::Show(const std::shared_ptr<OpenBundles>& open)
{
    if (const auto opened = std::dynamic_pointer_cast<Opened>(open))
        _open = opened;
    LazyBundlesReady = _open->Chapter && _open->Chapter->IsWhole;
}

Task<Shared<Bundle>> AssetBundleService::Download(
    AssetBundlesData entry, std::stop_token token, int attempts, Progress progress)
{
    co_await _underway.UntilEnded(entry.Url, token);
    DownloadEffort effort{
        .Attempts = attempts, .IsTold = false, .IsNeeded = IsText(entry), .Tell = std::move(progress)};
    if (!effort.IsNeeded)
        effort.FirstPatience = PatienceWithPictures;
    co_return co_await _underway.Begin(
        entry.Url, _downloads->DownloadAssetBundle(
                       _addresses->Of(entry.Url), entry.BundleName, QString::number(entry.LastVersion), token, effort));
}

bool AssetBundleService::IsGivenUp(const AssetBundlesData& entry) const
{
    return _downloads->IsGivenUp(_addresses->Of(entry.Url), QString::number(entry.LastVersion));
}

struct AssetBundleService::Batch
{
    const std::shared_ptr<Files> To;
    const Entries All;
    const Progress Tell;
    const bool AreTexts = std::ranges::any_of(All, IsText);
    std::vector<float> Parts = std::vector<float>(All.size()); // of each, as far as it is there
    size_t Next = 0;
    int Failures = 0; // in a row
    Entries Missing{};

    bool IsOver() const { return Next == All.size() || Failures >= (AreTexts ? 1 : MostFailures); }
    void Note(size_t which, float part)
    {
        Parts[which] = part;
        Report(Tell, std::accumulate(Parts.begin(), Parts.end(), 0.F) / float(Parts.size()));
    }
};

Task<Entries> AssetBundleService::Fetch(
    std::shared_ptr<Files> files, Entries entries, Progress progress, std::stop_token token)
{
    std::erase_if(entries, [&](const AssetBundlesData& entry) { return files->Bundles.Get(entry) != nullptr; });
    const std::shared_ptr<Batch> batch(new Batch{std::move(files), std::move(entries), std::move(progress)});
    std::vector<Task<>> places;
    for (int i = 0; i < AtOnce; ++i)
        places.push_back(FetchNext(batch, token));
    co_await WhenAll(std::move(places));
    Entries missing(batch->All.begin() + ptrdiff_t(batch->Next), batch->All.end());
    Append(missing, batch->Missing);
    if (!missing.empty())
        Log::Error("Asset bundles are missing: " + NamesOf(missing));
    co_return missing;
}

Task<> AssetBundleService::FetchNext(std::shared_ptr<Batch> batch, std::stop_token token)
{
    const int attempts = batch->AreTexts ? DownloadEffort().Attempts : 3; // the story opens without pictures and sounds
    while (!batch->IsOver()) {
        const size_t which = batch->Next++;
        const auto& entry = batch->All[which];
        const auto tell = [=](float part) { batch->Note(which, part); };
        if (const auto bundle = co_await Download(entry, token, attempts, tell)) {
            batch->To->Bundles.Add(entry, bundle);
            batch->Failures = 0;
            _isWaitingInVain = false;
            tell(1);
        } else {
            batch->Missing.push_back(entry);
            batch->Failures += !IsGivenUp(entry);
        }
    }
}

// What isn't translated is read in the original.
Task<bool> AssetBundleService::FetchTexts(
    std::shared_ptr<Files> files, Entries entries, Progress progress, std::stop_token token)
{
    const auto texts = Select(entries, IsText);
    std::vector<Task<Entries>> translations;
    for (const auto& translation : Select(texts, IsTranslation))
        translations.push_back(Fetch(files, {translation}, {}, token));
    const auto missing = co_await Fetch(files, Select(texts, std::not_fn(IsTranslation)), std::move(progress), token);
    if (missing.empty())
        co_await WhenAll(std::move(translations));
    co_return missing.empty();
}

AssetBundleService::Coming AssetBundleService::Begin(
    std::shared_ptr<Files> files, Entries entries, Progress progress, std::stop_token token)
{
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    const auto heardAt = std::make_shared<Seconds>(now());
    const auto tell = [=](float part) {
        *heardAt = now();
        Report(progress, part);
    };
    return files->First.emplace_back(Coming{FetchOrMiss(files, std::move(entries), tell, std::move(token)), heardAt});
}

Task<> AssetBundleService::FetchOrMiss(
    std::shared_ptr<Files> files, Entries entries, Progress progress, std::stop_token token)
{
    const auto missing = co_await Fetch(files, std::move(entries), std::move(progress), std::move(token));
    Append(files->Missing, missing);
}

Task<> AssetBundleService::FetchPictures(
    std::shared_ptr<Files> files, Entries pictures, Progress progress, std::stop_token token)
{
    const auto coming = Begin(std::move(files), std::move(pictures), std::move(progress), token);
    const Seconds patience = _isWaitingInVain ? 0s : UntilItBeginsWithout;
    co_await WaitUntil([&] { return coming.IsOver(patience); }, token);
    _isWaitingInVain |= !coming.Fetching.IsDone();
}

Task<bool> AssetBundleService::LoadStoryBundles(StorySlot slot, Progress progress)
{
    const auto token = _open->Opening.Restart();
    auto manifest = co_await _manifests->LoadStoryBundlesManifest(slot.StoryId, true, progress, token);
    if (!manifest || manifest->CommonBundles.empty()) {
        Log::Error(QString("Common bundles array is null or empty! %1").arg(slot.StoryId));
        Report(progress, 1);
        co_return false;
    }
    const auto story = std::make_shared<Story>(std::move(manifest), slot);
    if (_open->Story && _open->Story->Manifest->StoryId == slot.StoryId)
        story->Bundles = _open->Story->Bundles;
    const auto required = Select(story->Manifest->CommonBundles, IsRequired);
    const auto isNeededNow = [](const AssetBundlesData& entry) {
        return !IsText(entry) && !Is(entry.ContentType, ContentType::VideoClip) && !ComesWhenSeen(entry) &&
               !IsClothes(entry);
    };
    if (!co_await FetchTexts(story, required, ScaledProgress(progress, 0, 0.3F), token)) {
        Report(progress, 1);
        co_return false;
    }
    co_await FetchPictures(story, Select(required, isNeededNow), ScaledProgress(progress, 0.3F, 0.9F), token);
    co_await ReadStory(story, token);
    const bool isSame = _open->Story && _open->Story->Manifest->StoryId == slot.StoryId;
    Open(story, isSame ? _open->Chapter : nullptr); // it may be read on, should nothing else open
    Report(progress, 1);
    co_return true;
}

Task<> AssetBundleService::ReadStory(std::shared_ptr<Story> story, std::stop_token token)
{
    const auto tables = NamesOfTablesInBundles();
    std::vector<Task<>> reading;
    story->Bundles.ForEach([&](const AssetBundlesData& entry, const Shared<Bundle>& bundle) {
        if (Is(entry.ContentType, ContentType::LocalizedText))
            reading.push_back(story->Texts.Load(bundle, tables, TranslatedLanguages(), token));
        else if (Is(entry.ContentType, ContentType::Text) && Is(entry.BundleType, BundleType::None))
            reading.push_back(OnWorker([story, bundle] { story->Configs.ReadConfigs(*bundle); }, token));
        else if (Is(entry.BundleType, BundleType::ChapterPreviewConfig))
            reading.push_back(OnWorker([story, bundle] { story->Configs.ReadPreviewBackgrounds(*bundle); }, token));
    });
    return WhenAll(std::move(reading));
}

QStringList AssetBundleService::TranslatedLanguages() const
{
    auto languages = _languages->AvailableLanguages();
    languages.removeOne("ru");
    return languages;
}

Task<bool> AssetBundleService::LoadChapterBundles(Shared<ChapterModel> model, ISlidesModelService& slidesModelService,
    Progress progress, bool isWardrobe, std::stop_token token)
{
    const auto giveUp = [&](const QString& why) {
        Log::Error(why);
        Report(progress, 1);
        return false;
    };
    _open->Lazy.Stop();
    const auto story = _open->Story;
    if (!story)
        co_return giveUp("Story manifest not loaded!");
    const int saved = _slots->GetLastSavedSlide(story->Slot, model->id);
    const auto hasPlace = [saved](const Chapter& one) {
        return saved < 1 || !one.Configs.Slides ||
               std::ranges::find(*one.Configs.Slides, saved, &SlideDto::id) != one.Configs.Slides->end();
    };
    std::shared_ptr<Chapter> chapter;
    for (const auto* data : {FindPublished(*story->Manifest, *model), FindChapter(*story->Manifest, model->id)}) {
        if (!data || (chapter && (hasPlace(*chapter) || chapter->Data.ChapterId == data->ChapterId)))
            break;
        const auto published = std::make_shared<Chapter>(*data);
        if (std::ranges::none_of(data->AssetBundles, IsText))
            co_return giveUp("Chapter bundle with text not found!");
        if (_open->Chapter && _open->Chapter->Data.ChapterId == data->ChapterId)
            published->Bundles = _open->Chapter->Bundles;
        if (!co_await FetchTexts(published, data->AssetBundles, ScaledProgress(progress, 0, 0.2F), token))
            co_return giveUp("The chapter bundle containing the text has not been loaded!");
        co_await ReadChapter(published, token);
        if (!chapter || hasPlace(*published))
            chapter = published;
    }
    if (!chapter)
        co_return giveUp(QString("Chapter bundles not found! Chapter id: %1").arg(model->ContentId()));
    const auto first = isWardrobe ? std::vector<int>() : FindFirstSlides(*chapter, saved, slidesModelService);
    chapter->IsLazy = !first.empty();
    const auto isNeededNow = [&](const AssetBundlesData& entry) {
        // The hero may be dressed in any of her faces and bodies from the first slide on.
        const bool isPerson = Is(entry.BundleType, BundleType::Bodies) || Is(entry.BundleType, BundleType::Emotions);
        return IsRequired(entry) && !IsText(entry) && (!chapter->IsLazy || entry.PreloadBundle || isPerson);
    };
    const auto& bundles = chapter->Data.AssetBundles;
    const auto needed = Select(bundles, isNeededNow);
    const auto isSound = [](const AssetBundlesData& entry) { return Is(entry.ContentType, ContentType::Audio); };
    const auto sounds = Select(needed, isSound), pictures = Select(needed, std::not_fn(isSound));
    co_await FetchPictures(chapter, pictures, ScaledProgress(progress, 0.2F, 0.7F), token);
    co_await FetchClothes(story, chapter, first, ScaledProgress(progress, 0.7F, 1), token);
    const auto music = Begin(chapter, sounds, {}, token);
    co_await SettledWithin(_isWaitingInVain ? 0s : UntilItBeginsInSilence, music.Fetching, token);
    if (chapter->IsLazy)
        chapter->Rest = Select(bundles,
            [&](const AssetBundlesData& entry) { return IsRequired(entry) && !IsText(entry) && !isNeededNow(entry); });
    ThrowIfStopped(token);
    Open(story, chapter);
    LazyBundlesReady = chapter->IsWhole = !chapter->IsLazy;
    Report(progress, 1);
    co_return true;
}

Task<> AssetBundleService::FetchClothes(std::shared_ptr<Story> story, std::shared_ptr<Chapter> chapter,
    std::vector<int> slides, Progress progress, std::stop_token token)
{
    std::set<int> people;
    for (const int id : slides)
        if (const auto slide = std::ranges::find(*chapter->Configs.Slides, id, &SlideDto::id); slide->character)
            people.insert(slide->character->id);
    std::set<QString> worn;
    for (const auto& picture : PicturesOfWornClothes(story->Configs, story->Slot, people, *_slots))
        worn.insert(BundleOf(picture));
    const auto isNeededNow = [&](const AssetBundlesData& entry) {
        return slides.empty() || worn.contains(entry.BundleName.toLower());
    };
    const auto all =
        Select(story->Manifest->CommonBundles, [](const auto& e) { return IsRequired(e) && IsClothes(e); });
    story->Rest = Select(all, std::not_fn(isNeededNow));
    co_await FetchPictures(story, Select(all, isNeededNow), progress, token);
}

Task<> AssetBundleService::ReadChapter(std::shared_ptr<Chapter> chapter, std::stop_token token)
{
    const auto tables = SlideTextTables::Names();
    std::vector<Task<>> reading;
    chapter->Bundles.ForEach([&](const AssetBundlesData& entry, const Shared<Bundle>& bundle) {
        if (Is(entry.ContentType, ContentType::LocalizedText)) {
            reading.push_back(chapter->Texts.Load(bundle, tables, TranslatedLanguages(), token));
        } else if (Is(entry.ContentType, ContentType::Text)) {
            reading.push_back(chapter->Texts.Load(bundle, tables, {"ru"}, token));
            reading.push_back(OnWorker([chapter, bundle] { chapter->Configs.ReadConfigs(*bundle); }, token));
        }
    });
    return WhenAll(std::move(reading));
}

// Whoever comes back to a later slide needs all that lies before it.
std::vector<int> AssetBundleService::FindFirstSlides(
    const Chapter& chapter, int savedSlide, ISlidesModelService& slidesModelService) const
{
    const int count = chapter.Data.PreloadSlides;
    if (count <= 0 || !chapter.Configs.Slides ||
        std::ranges::none_of(chapter.Data.AssetBundles, &AssetBundlesData::PreloadBundle))
        return {};
    const auto first = slidesModelService.GetPreloadSlidesIds(*chapter.Configs.Slides, count);
    return savedSlide < 1 || std::ranges::find(first, savedSlide) != first.end() ? first : std::vector<int>();
}

void AssetBundleService::PrepareLazyBundles()
{
    if (_open->Story && _open->Chapter)
        Forget(FetchRest(_open->Story, _open->Chapter, _open->Lazy.Restart()));
}

Task<> AssetBundleService::FetchRest(
    std::shared_ptr<Story> story, std::shared_ptr<Chapter> chapter, std::stop_token token)
{
    auto first = chapter->First;
    first.insert(first.end(), story->First.begin(), story->First.end());
    for (const auto& coming : first)
        co_await WaitUntil([&] { return coming.IsOver(UntilAPictureIsAGap); }, token);
    Log::Info("Lazy bundles list: " + NamesOf(chapter->Rest));
    const auto rest = FetchRestOf(chapter, token);
    co_await SettledWithin(UntilItGoesOnWithoutRest, rest, token);
    chapter->IsWhole = true;
    if (chapter == _open->Chapter)
        LazyBundlesReady = true;
    co_await rest;
    co_await FetchRestOf(story, token);
    for (const auto& coming : first)
        co_await Settled(coming.Fetching);
    for (Seconds pause = 10s; !chapter->Missing.empty() || !story->Missing.empty(); pause *= 2) {
        co_await DelayRealtime(pause, token);
        co_await FetchRestOf(chapter, token);
        co_await FetchRestOf(story, token);
    }
    Log::Info("Load lazy bundles complete");
    co_await FetchFilms(story, chapter, token);
}

Task<> AssetBundleService::FetchRestOf(std::shared_ptr<Files> files, std::stop_token token)
{
    for (size_t before = SIZE_MAX;;) {
        Append(files->Missing, co_await Fetch(files, files->Rest, {}, token));
        files->Rest.clear();
        const auto missing = co_await Fetch(files, std::exchange(files->Missing, {}), {}, token);
        Append(files->Missing, missing);
        std::erase_if(files->Missing, [this](const auto& entry) { return IsGivenUp(entry); });
        if (files->Missing.empty() || files->Missing.size() >= std::exchange(before, files->Missing.size()))
            co_return;
    }
}

// They only come to lie on the device: each is seen once.
Task<> AssetBundleService::FetchFilms(
    std::shared_ptr<Story> story, std::shared_ptr<Chapter> chapter, std::stop_token token)
{
    if (chapter->Configs.Slides)
        for (const auto& slide : *chapter->Configs.Slides)
            if (const auto* film = FindFilm(*story, slide.id))
                co_await Download(*film, token, 1);
}

const AssetBundlesData* AssetBundleService::FindFilm(const Story& story, int slideId)
{
    const auto name = story.Configs.VideoClips.find(slideId);
    if (name == story.Configs.VideoClips.end())
        return nullptr;
    const auto& entries = story.Manifest->CommonBundles;
    const auto entry = std::ranges::find(entries, name->second, &AssetBundlesData::BundleName);
    return entry == entries.end() ? nullptr : &*entry;
}

std::optional<ChapterBundlesData> AssetBundleService::GetChapterBundlesData(const ChapterModel& chapter) const
{
    if (_open->Chapter && _open->Chapter->Data.ChapterId == chapter.id)
        return _open->Chapter->Data;
    const auto* data = _open->Story ? FindPublished(*_open->Story->Manifest, chapter) : nullptr;
    return data ? std::optional(*data) : std::nullopt;
}

FoundAsset AssetBundleService::Find(const QString& name, AssetKind kind) const
{
    if (const auto found = _open->Chapter ? _open->Chapter->Bundles.Find(name, kind) : FoundAsset())
        return found;
    return _open->Story ? _open->Story->Bundles.Find(name, kind) : FoundAsset();
}

Task<FoundAsset> AssetBundleService::FindAsset(QString name, AssetKind kind)
{
    // Of an animation its folder is known.
    const auto asset = Find(kind == AssetKind::Record ? name + "_skeletondata.asset" : name, kind);
    if (asset || kind != AssetKind::Picture)
        co_return asset;
    co_await LoadBundleOf(name);
    co_return Find(name, kind);
}

Task<QImage> AssetBundleService::GetSprite(QString assetName)
{
    if (const auto asset = co_await FindAsset(assetName, AssetKind::Picture))
        co_return co_await _sprites->CreateSpriteFromBundle(asset, AssetsGroups::Story);
    Log::Error("The asset with the key was not found: " + assetName);
    co_return QImage();
}

Task<QImage> AssetBundleService::GetPreviewBackgroundSprite(int chapterId)
{
    const auto name =
        _open->Story ? _open->Story->Configs.PreviewBackgrounds.value(QString("Chapter.Preview.Back.%1").arg(chapterId))
                     : QString();
    const auto asset =
        name.isEmpty() ? FoundAsset() : _open->Story->Bundles.FindIn("preview_backgrounds", name, AssetKind::Picture);
    return asset ? _sprites->CreateSpriteFromBundle(asset, AssetsGroups::Story) : Finished(QImage());
}

Task<std::shared_ptr<const Clip>> AssetBundleService::GetAudioClip(QString assetName)
{
    if (assetName.isEmpty() || !_open->Chapter)
        return Finished(std::shared_ptr<const Clip>());
    auto& clips = _open->Chapter->Clips;
    auto known = clips.find(assetName);
    if (known == clips.end() || known->second.IsFailed()) {
        const auto asset = Find(assetName, AssetKind::Sound);
        if (!asset) {
            Log::Error("Asset bundle is not loaded " + assetName + "!");
            return Finished(std::shared_ptr<const Clip>());
        }
        known = clips.insert_or_assign(assetName, OnWorker([=] { return DecodeSound(asset.Read(), assetName); })).first;
    }
    return known->second;
}

Task<QString> AssetBundleService::GetVideoClip(int slideId)
{
    const auto story = _open->Story;
    const auto* entry = story ? FindFilm(*story, slideId) : nullptr;
    const auto bundle = entry ? co_await Download(*entry, _open->Opening.Token(), 3) : nullptr;
    if (!bundle)
        co_return QString();
    const auto& names = bundle->GetAllAssetNames();
    const auto film = std::ranges::find_if(names, [&](const QString& name) {
        return name.contains("_video_clip") && bundle->Find(name, AssetKind::Video) == name;
    });
    if (film == names.end()) {
        Log::Error("There is no clip in " + entry->BundleName);
        co_return QString();
    }
    try {
        co_return co_await OnWorker([asset = FoundAsset{bundle, *film}] { return UnpackFilm(asset); });
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("message: %1").arg(error.what()));
        co_return QString();
    }
}

Task<> AssetBundleService::LoadBundleOf(QString picture)
{
    const auto name = BundleOf(picture);
    const auto isIt = [&](const AssetBundlesData& entry) { return entry.BundleName.toLower() == name; };
    const auto story = _open->Story;
    if (const auto chapter = _open->Chapter)
        co_await LoadNow(chapter, name, Select(chapter->Rest, isIt));
    if (!story)
        co_return;
    auto entries = Select(story->Rest, isIt);
    Append(entries, Select(story->Manifest->CommonBundles, [&](const auto& e) { return ComesWhenSeen(e) && isIt(e); }));
    co_await LoadNow(story, name, entries);
}

Task<> AssetBundleService::LoadNow(std::shared_ptr<Files> files, QString name, Entries entries)
{
    std::erase_if(entries, [this](const auto& entry) { return IsGivenUp(entry); });
    if (entries.empty())
        co_return;
    const auto token = _open->Opening.Token();
    const auto fetching = FetchOnce(files, name, entries, token);
    co_await SettledWithin(_isWaitingInVain ? 0s : UntilAPictureIsAGap, fetching, token);
    _isWaitingInVain = !fetching.IsDone() || fetching.IsFailed() || !fetching.Result().empty();
}

// Many pictures of one bundle may be wanted at once.
Task<Entries> AssetBundleService::FetchOnce(
    std::shared_ptr<Files> files, QString name, Entries entries, std::stop_token token)
{
    co_await _underway.UntilEnded(name, token);
    co_return co_await _underway.Begin(name, Fetch(files, entries, {}, token));
}

QString AssetBundleService::GetText(const QString& bundleName, int id, const QString& localeCode) const
{
    const auto key = QString::number(id);
    for (const auto& language : LanguagesFor(localeCode))
        for (const auto* texts :
            {_open->Chapter ? &_open->Chapter->Texts : nullptr, _open->Story ? &_open->Story->Texts : nullptr})
        {
            const auto text = texts ? texts->Get(bundleName, key, language) : NoLocalization;
            const bool isGap = language != "ru" && text.trimmed().isEmpty(); // the original's stands there
            if (text != NoLocalization && !isGap)
                return text;
        }
    return NoLocalization;
}

bool AssetBundleService::IsLoaded(int storyId) const
{
    if (_open->Story && _open->Story->Manifest->StoryId == storyId)
        return true;
    Log::Error("Bundles for the current story are not loaded!");
    return false;
}

template <class T>
T AssetBundleService::OfStory(int storyId, T StoryRecords::* records) const
{
    return IsLoaded(storyId) ? _open->Story->Configs.*records : T();
}

template <class T>
Records<T> AssetBundleService::Translated(int storyId, Records<T> StoryRecords::* records) const
{
    const auto written = OfStory(storyId, records);
    const auto locale = _localization->CurrentLocaleCode();
    if (!written || locale.isEmpty() || locale == "ru") // a program without players has no language
        return written;
    const auto translated = std::make_shared<std::vector<T>>(*written);
    for (auto& record : *translated)
        for (const auto& [table, text] : TablesInBundles<T>)
            if (const auto known = GetText(table, record.id, locale); known != NoLocalization)
                Translation::Take(record.*text, known);
    return translated;
}

template <class T>
T AssetBundleService::OfChapter(int storyId, T ChapterRecords::* records) const
{
    return IsLoaded(storyId) && _open->Chapter ? _open->Chapter->Configs.*records : T();
}

Records<SlideDto> AssetBundleService::GetSlidesDto(int storyId) const
{
    return OfChapter(storyId, &ChapterRecords::Slides);
}

Records<EmotionDto> AssetBundleService::GetEmotionsDto(int storyId) const
{
    return OfChapter(storyId, &ChapterRecords::Emotions);
}

Records<BodyDto> AssetBundleService::GetBodiesDto(int storyId) const
{
    return OfChapter(storyId, &ChapterRecords::Bodies);
}

Records<StatGroupDto> AssetBundleService::GetStatGroupsDto(int storyId) const
{
    return OfStory(storyId, &StoryRecords::StatGroups);
}

Records<CharacterDto> AssetBundleService::GetCharactersDto(int storyId) const
{
    return OfStory(storyId, &StoryRecords::Characters);
}

Records<CostumesDto> AssetBundleService::GetCostumesDto(int storyId) const
{
    return Translated(storyId, &StoryRecords::Costumes);
}

Records<CompositePartCharacterDto> AssetBundleService::GetCompositeCostumesDto(int storyId) const
{
    return Translated(storyId, &StoryRecords::SlicedCostumes);
}

Records<HairStylesDto> AssetBundleService::GetHairStylesDto(int storyId) const
{
    return Translated(storyId, &StoryRecords::HairStyles);
}

Records<MakeupDto> AssetBundleService::GetMakeupDto(int storyId) const
{
    return Translated(storyId, &StoryRecords::Makeup);
}

Records<AppearanceDto> AssetBundleService::GetAppearancesDto(int storyId) const
{
    return Translated(storyId, &StoryRecords::Appearances);
}

Records<AccessoryDto> AssetBundleService::GetAccessoriesDto(int storyId) const
{
    return Translated(storyId, &StoryRecords::Accessories);
}

Records<ItemDto> AssetBundleService::GetItemsDto(int storyId) const
{
    return Translated(storyId, &StoryRecords::Items);
}

Models<FavoriteWardrobeModel> AssetBundleService::GetFavoriteWardrobeModels(int storyId) const
{
    return OfStory(storyId, &StoryRecords::WardrobeFavorites);
}

Records<GlossaryArticleDto> AssetBundleService::GetGlossaryArticles(int storyId) const
{
    return Translated(storyId, &StoryRecords::GlossaryArticles);
}

} // namespace Code
