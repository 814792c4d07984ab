/*
 * Opens the bundles of one story and one chapter and answers questions about what is in them. Both
 * hang on _open, which most methods read: loading builds a new StoryBundles or ChapterBundles
 * aside, fetches and reads its texts, and puts it into _open when it is complete. A story comes
 * first, since a chapter is looked up in its manifest. Where the edition being read fails, a newer
 * one may take its place. Assets missing from the open bundles are fetched on demand, and the
 * record getters hand out what was read.
 */
#include "content/bundles/AssetBundleService.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/bundles/BundleFetcher.h"
#include "content/bundles/BundleWaits.h"
#include "content/bundles/BundledFilms.h"
#include "content/bundles/BundledTexts.h"
#include "content/bundles/BundlesAhead.h"
#include "content/bundles/BundlesDebugService.h"
#include "content/bundles/PublishedChapter.h"
#include "content/bundles/StoryManifests.h"
#include "platform/Log.h"
#include "platform/Sound.h"
#include "save/ISlotsProgress.h"

#include <set>
#include <span>

namespace Code {

namespace {

// The texts a chapter needs from one edition: those common to the story and those of each version
// published for the chapter while it is unfinished.
BundleEntries SelectTexts(const StoryBundlesManifest& story, const ChapterModel& chapter)
{
    auto texts = Select(story.CommonBundles, IsText);
    for (const auto* published : FindPublished(story, chapter, false))
        Append(texts, Select(published->AssetBundles, IsText));
    return texts;
}

} // namespace

// Keeps pointers and owns none of these, so they have to outlive this service. Must run before
// anything else.
void AssetBundleService::Construct(StoryManifests& manifests, BundleFetcher& fetcher, BundleWaits& waits,
    BundlesAhead& ahead, BundledTexts& texts, BundledFilms& films, const ISlotsProgress& progress,
    IAsyncSpriteCreateService& sprites, BundlesDebugService& debug)
{
    _manifests = &manifests;
    _fetcher = &fetcher;
    _waits = &waits;
    _ahead = &ahead;
    _texts = &texts;
    _films = &films;
    _progress = &progress;
    _sprites = &sprites;
    _debug = &debug;
}

Task<> AssetBundleService::InitializeAssetBundles(ContextProgress progress)
{
    // Open works on whatever _open holds, so a new holder comes first. Whoever has the former one
    // keeps its story and chapter, while this one is emptied.
    BeginAnother();
    Open(nullptr, nullptr);
    return _manifests->LoadStoriesManifest(std::move(progress));
}

Task<Shared<StoryBundlesManifest>> AssetBundleService::LoadStoryBundlesManifest(
    int storyId, bool isRepeatAfterFailed, Progress progress)
{
    // The empty token never asks to stop, so this request can't be called off through it.
    return _manifests->LoadStoryBundlesManifest(storyId, isRepeatAfterFailed, std::move(progress), {});
}

// Puts these bundles in the place of those that were open. The latter leave the developers' panel.
void AssetBundleService::Open(std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter)
{
    // Names that stay open. A bundle that both the old and the new story list remains on the
    // panel; one that just the old story lists is removed.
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
    // The new story is put in place first, and the old one lives on in `old` until its names have
    // been compared.
    if (const auto old = std::exchange(_open->Story, std::move(story)))
        old->Bundles.ForEach(forget);
    if (const auto old = std::exchange(_open->Chapter, std::move(chapter)))
        old->Bundles.ForEach(forget);
}

// The new holder shares the story and chapter but has its own Opening and Rest. Loading started
// through it therefore leaves the tokens of the former holder alone.
std::shared_ptr<OpenBundles> AssetBundleService::BeginAnother()
{
    const auto next = std::make_shared<OpenedBundles>();
    next->Story = _open->Story;
    next->Chapter = _open->Chapter;
    return _open = next;
}

void AssetBundleService::Show(const std::shared_ptr<OpenBundles>& open)
{
    // Null, or a holder of another kind, gives an empty one, so _open isn't null afterwards.
    const auto opened = std::dynamic_pointer_cast<OpenedBundles>(open);
    _open = opened ? opened : std::make_shared<OpenedBundles>();
}

// Tries the edition chosen for reading, then the newer one if there is one. Returns false if
// neither could be opened.
Task<bool> AssetBundleService::LoadStoryBundles(StorySlot slot, Progress progress)
{
    // Bundles that BringAll is still fetching run on Rest and belong to what was open before.
    _open->Rest.Stop();
    const auto token = _open->Opening.Restart();
    const auto newest = co_await _manifests->LoadStoryBundlesManifest(slot.StoryId, true, progress, token);
    // Copies what it needs, because it is handed to ChooseEdition and may run after a wait. It is
    // passed on only when `newest` exists, so it needn't check for null.
    const auto fetch = [=, this](BundleEntries entries) { // what is read in a moment finds room, all else as it is old
        auto open = newest->CommonBundles;
        if (const auto* chapter = FindChapter(*newest, _progress->GetLastChapter(slot)))
            Append(open, chapter->AssetBundles);
        _ahead->Open(open);
        return _waits->FetchInTime(std::move(entries), token);
    };
    const auto edition = newest ? co_await _manifests->ChooseEdition(newest, fetch, token) : StoryEdition();
    bool isLoaded = edition.Read && co_await LoadStory(edition, slot, progress, token);
    // The newer manifest is passed on its own, as the edition to read with none newer behind it.
    if (!isLoaded && edition.Newer && co_await LoadStory({edition.Newer}, slot, progress, token)) {
        // Recorded only after it has loaded, so a failed attempt leaves the earlier choice as it
        // was.
        co_await _manifests->TakeEdition(edition.Newer);
        isLoaded = true;
    }
    // Reported after a failure too, so the progress comes to its end either way.
    Report(progress, 1);
    co_return isLoaded;
}

// Until the call to Open near the end nothing visible changes; a failure before it leaves the old
// story in use.
Task<bool> AssetBundleService::LoadStory(StoryEdition edition, StorySlot slot, Progress progress, std::stop_token token)
{
    const auto story = std::make_shared<StoryBundles>(std::move(edition), slot);
    const auto& bundles = story->Manifest->CommonBundles;
    if (bundles.empty()) {
        Log::Error(QString("Common bundles array is null or empty! %1").arg(slot.StoryId));
        co_return false;
    }
    // A function and not a value, because it is asked again after the waits below, when another
    // story may have been opened.
    const auto isSame = [&] { return _open->Story && _open->Story->Manifest->StoryId == slot.StoryId; };
    // Bundles that are open already are taken over before fetching, also when just the edition
    // changes.
    if (isSame())
        story->Bundles = _open->Story->Bundles.Of(bundles);
    if (!co_await _fetcher->FetchTexts(story, Select(bundles, IsRequired), progress, token))
        co_return false;
    co_await Read(story, token);
    Open(story, isSame() ? _open->Chapter : nullptr); // its chapter may be read on, should no other one open
    co_return true;
}

// Starts the readings side by side and returns a task that ends when all have ended. Each worker
// job holds `story` and its bundle, so neither can go while it runs.
Task<> AssetBundleService::Read(std::shared_ptr<StoryBundles> story, std::stop_token token)
{
    std::vector reading{_texts->Read(story, token)};
    story->Bundles.ForEach([&](const AssetBundlesData& entry, const Shared<Bundle>& bundle) {
        // Configs are in text bundles without a special type. Backgrounds for chapter previews are
        // in a bundle type of their own, whose translations are passed over.
        if (Is(entry.ContentType, ContentType::Text) && Is(entry.BundleType, BundleType::None))
            reading.push_back(OnWorker([story, bundle] { story->Configs.ReadConfigs(*bundle); }, token));
        else if (Is(entry.BundleType, BundleType::ChapterPreviewConfig) && !IsTranslation(entry))
            reading.push_back(OnWorker([story, bundle] { story->Configs.ReadPreviewBackgrounds(*bundle); }, token));
    });
    return WhenAll(std::move(reading));
}

Task<> AssetBundleService::Read(std::shared_ptr<ChapterBundles> chapter, std::stop_token token)
{
    std::vector reading{_texts->Read(chapter, token)};
    chapter->Bundles.ForEach([&](const AssetBundlesData& entry, const Shared<Bundle>& bundle) {
        if (Is(entry.ContentType, ContentType::Text))
            reading.push_back(OnWorker([chapter, bundle] { chapter->Configs.ReadConfigs(*bundle); }, token));
    });
    co_await WhenAll(std::move(reading));
    // Waits for the configs and texts above, as the review goes over the chapter they were read
    // into.
    co_await _texts->Review(chapter, token);
}

// Without a newer edition this is just LoadChapter. With one, the wardrobe tries it first if its
// texts arrive in time, and other openings turn to it after a failure.
Task<bool> AssetBundleService::LoadChapterBundles(
    Shared<ChapterModel> model, Progress progress, bool isWardrobe, std::stop_token token)
{
    const auto story = _open->Story;
    const auto newer = story ? story->Newer : nullptr;
    // Clothes may be sold already that only the newer edition has.
    if (isWardrobe && newer && co_await _waits->FetchInTime(SelectTexts(*newer, *model), token) &&
        co_await LoadNewer(story, model, progress, isWardrobe, token))
        co_return true;
    if (co_await LoadChapter(model, progress, isWardrobe, token))
        co_return true;
    // What the device lacks of this edition may be gone from the server. Then the story is read in the newer one.
    if (!newer || !co_await LoadNewer(story, model, progress, isWardrobe, token))
        co_return false;
    // Recorded here, where the old edition has failed. The wardrobe's early switch above returns
    // without recording it.
    co_await _manifests->TakeEdition(newer);
    co_return true;
}

// Opens the newer edition with the chapter in it, or puts back what was open. Both have to
// succeed, since a chapter of one edition must not stay with the story of another.
Task<bool> AssetBundleService::LoadNewer(std::shared_ptr<StoryBundles> story, Shared<ChapterModel> model,
    Progress progress, bool isWardrobe, std::stop_token token)
{
    // Compares the objects, not the ids, so the same story opened again counts as another one.
    if (_open->Story != story) // another one was opened meanwhile
        co_return false;
    // Remembered for going back: LoadStory may already have replaced the story when the chapter
    // fails.
    const auto chapter = _open->Chapter;
    // The story gets an empty progress, so that only the chapter's loading moves the caller's.
    const bool isLoaded = co_await LoadStory({story->Newer}, story->Slot, {}, token) &&
                          co_await LoadChapter(model, progress, isWardrobe, token);
    if (!isLoaded)
        Open(story, chapter);
    co_return isLoaded;
}

// Several versions of a chapter may be published. This takes the first one that has the slide
// where the reader stopped, or else the first of all.
Task<bool> AssetBundleService::LoadChapter(
    Shared<ChapterModel> model, Progress progress, bool isWardrobe, std::stop_token token)
{
    // Ends the progress, logs the reason and returns false, so that it can stand directly in a
    // co_return.
    const auto giveUp = [&](const QString& why) {
        Log::Error(why);
        Report(progress, 1);
        return false;
    };
    const auto story = _open->Story;
    if (!story)
        co_return giveUp("Story manifest not loaded!");
    const auto left = _progress->GetChapterPlace(story->Slot, model->id).Left;
    const auto back = std::ranges::find(left, model->ContentId(), &LeftChapter::Id); // it was gone for a while
    // A chapter that was left and has come back has its own record of the slide, which goes before
    // the last one saved.
    const int saved = back == left.end() ? _progress->GetLastSavedSlide(story->Slot, model->id) : back->Slide;
    const auto hasPlace = [saved](const ChapterBundles& one) {
        // Below 1 there is no slide to return to, so any version will do. One without a list of
        // slides is accepted too, as there is nothing to compare.
        return saved < 1 || !one.Configs.Slides ||
               std::ranges::find(*one.Configs.Slides, saved, &SlideDto::id) != one.Configs.Slides->end();
    };
    // For the wardrobe the chapter counts as unfinished even when it has been read to its end.
    const bool isFinished = !isWardrobe && _progress->IsChapterDone(story->Slot, model->id);
    std::shared_ptr<ChapterBundles> chapter;
    for (const auto* data : FindPublished(*story->Manifest, *model, isFinished)) {
        // Ends the loop before the next version is fetched. With slide 57 saved, a second version
        // is loaded only if the first lacks 57.
        if (chapter && hasPlace(*chapter))
            break;
        const auto published = std::make_shared<ChapterBundles>(*data);
        if (std::ranges::none_of(data->AssetBundles, IsText))
            co_return giveUp("Chapter bundle with text not found!");
        // The same chapter is open already, perhaps in another edition, so the bundles that still
        // match needn't be fetched again.
        if (_open->Chapter && _open->Chapter->Data.ChapterId == data->ChapterId)
            published->Bundles = _open->Chapter->Bundles.Of(data->AssetBundles);
        if (!co_await _fetcher->FetchTexts(published, data->AssetBundles, progress, token))
            co_return giveUp("The chapter bundle containing the text has not been loaded!");
        co_await Read(published, token);
        // The first version is kept as a fallback. A later one replaces it only if it has the
        // saved slide, so when none has it the first stays.
        if (!chapter || hasPlace(*published))
            chapter = published;
    }
    if (!chapter)
        co_return giveUp(QString("Chapter bundles not found! Chapter id: %1").arg(model->ContentId()));
    // A loading that was called off must not replace what has been opened since.
    ThrowIfStopped(token);
    Open(story, chapter);
    Report(progress, 1);
    co_return true;
}

// The fetching runs on the token of Rest, which is stopped when a story is opened. The caller's
// `stop` goes only to Within, so it isn't what ends the fetching.
Task<> AssetBundleService::BringAll(std::vector<QString> names, size_t needed, Progress progress, std::stop_token stop)
{
    if (!_open->Story || !_open->Chapter)
        return Finished();
    const auto first = _ahead->Bring(
        _open->Story, _open->Chapter, std::move(names), needed, std::move(progress), _open->Rest.Restart());
    return Within(first, std::move(stop));
}

void AssetBundleService::KeepLongest(const std::vector<QString>& names)
{
    if (!_open->Story || !_open->Chapter)
        return;
    // A copy, as the common bundles are added to it. The open chapter's list stays unchanged.
    auto bundles = _open->Chapter->Data.AssetBundles;
    Append(bundles, _open->Story->Manifest->CommonBundles);
    _ahead->KeepLongest(bundles, names);
}

// What is seen comes before what is heard.
Task<> AssetBundleService::LoadBundlesOf(std::vector<QString> assets)
{
    const auto chapter = _open->Chapter;
    if (!chapter)
        co_return;
    const auto sounds = Select(chapter->Data.AssetBundles, IsSound);
    // Goes by the chapter's bundles alone: an asset whose sound bundle is common to the story
    // counts as seen.
    const auto isHeard = [&](const QString& asset) {
        return std::ranges::any_of(sounds, [&](const auto& entry) { return IsNamed(entry, BundleOf(asset)); });
    };
    // Moves the sounds to the end and keeps the order within both groups: sound A, picture B,
    // sound C, picture D become B, D, A, C, and `heard` covers A and C.
    const auto heard = std::ranges::stable_partition(assets, std::not_fn(isHeard));
    std::vector<Task<>> coming;
    for (const auto& asset : std::span(assets.begin(), heard.begin()))
        coming.push_back(LoadBundleOf(asset));
    co_await WhenAll(std::move(coming));
    // Started once the pictures are settled, and not waited for. The task ends while sounds may
    // still be coming.
    for (const auto& asset : heard)
        Forget(LoadBundleOf(asset));
}

bool AssetBundleService::HasRoom() const
{
    return _fetcher->HasRoom();
}

// Prefers the version that is open, since LoadChapter may have passed over the first one for the
// sake of the saved slide. Otherwise it is the first published, and the newer edition is asked
// only if this one has none.
std::optional<ChapterBundlesData> AssetBundleService::GetChapterBundlesData(const ChapterModel& chapter) const
{
    if (!_open->Story)
        return std::nullopt;
    const auto find = [&, isFinished = _progress->IsChapterDone(_open->Story->Slot, chapter.id)](
                          const auto& edition) { return FindPublished(edition, chapter, isFinished); };
    auto published = find(*_open->Story->Manifest);
    const auto isOpen = [this](const auto* one) {
        return _open->Chapter && _open->Chapter->Data.ChapterId == one->ChapterId;
    };
    if (std::ranges::any_of(published, isOpen))
        return _open->Chapter->Data;
    if (published.empty() && _open->Story->Newer)
        published = find(*_open->Story->Newer);
    return published.empty() ? std::nullopt : std::optional(*published.front());
}

// The chapter goes first, so its asset hides one of the same name in the story's common bundles.
FoundAsset AssetBundleService::Find(const QString& name, AssetKind kind) const
{
    if (const auto found = _open->Chapter ? _open->Chapter->Bundles.Find(name, kind) : FoundAsset())
        return found;
    return _open->Story ? _open->Story->Bundles.Find(name, kind) : FoundAsset();
}

// Looks, fetches the bundle if there was nothing, and looks again. The result may still be empty,
// so callers have to check it.
Task<FoundAsset> AssetBundleService::FindAsset(QString name, AssetKind kind)
{
    // The content names an animation without the ending of its description.
    const auto asset = kind == AssetKind::Record ? name + "_skeletondata.asset" : name;
    if (!Find(asset, kind))
        co_await LoadBundleOf(name);
    co_return Find(asset, kind);
}

// Tells whether waiting for an asset makes sense: its bundle is published, is one that gets
// loaded, isn't there yet and hasn't been given up. An asset whose bundle is already open gives
// false.
bool AssetBundleService::IsComing(const QString& name) const
{
    const auto isIn = [&](const BundleFiles& files, const BundleEntries& published) {
        return std::ranges::any_of(published, [&, bundle = BundleOf(name)](const auto& entry) {
            return IsNamed(entry, bundle) && (IsRequired(entry) || ComesWhenSeen(entry)) && !files.Bundles.Get(entry) &&
                   !_fetcher->IsGivenUp(entry);
        });
    };
    return (_open->Chapter && isIn(*_open->Chapter, _open->Chapter->Data.AssetBundles)) ||
           (_open->Story && isIn(*_open->Story, _open->Story->Manifest->CommonBundles));
}

Task<QImage> AssetBundleService::GetPreviewBackgroundSprite(int chapterId)
{
    // Held over the waits below, so the name and the picture come from the same story even if
    // another is opened meanwhile.
    const auto story = _open->Story;
    // Chapter 12 is looked up as "Chapter.Preview.Back.12". Without a story or an entry the name
    // is empty and the caller gets a null image.
    const auto name =
        story ? story->Configs.PreviewBackgrounds.value(QString("Chapter.Preview.Back.%1").arg(chapterId)) : QString();
    if (name.isEmpty())
        co_return QImage();
    const auto isIt = [](const AssetBundlesData& entry) { return entry.BundleName.contains("preview_backgrounds"); };
    co_await _waits->FetchEvenIfLate(story, Select(story->Manifest->CommonBundles, isIt), _open->Opening.Token());
    // Sought in this kind of bundle alone, and on the story held above, not through Find, which
    // would read _open.
    const auto asset = story->Bundles.FindIn("preview_backgrounds", name, AssetKind::Picture);
    co_return asset ? co_await _sprites->CreateSpriteFromBundle(asset, AssetsGroups::Story) : QImage();
}

Task<std::shared_ptr<const Clip>> AssetBundleService::GetAudioClip(QString assetName)
{
    // The clip is stored with the chapter that was open when it was asked for, whatever is opened
    // during the wait.
    const auto chapter = _open->Chapter;
    if (assetName.isEmpty() || !chapter)
        co_return nullptr;
    const auto asset = co_await FindAsset(assetName, AssetKind::Sound);
    if (!asset) {
        Log::Error("Asset bundle is not loaded " + assetName + "!");
        co_return nullptr;
    }
    // The map holds tasks, not finished clips, so a second request for a sound that is still being
    // opened waits for the same task.
    auto known = chapter->Clips.find(assetName);
    // A failed task is replaced, otherwise the sound would fail for as long as the chapter is
    // open.
    if (known == chapter->Clips.end() || known->second.IsFailed()) {
        const auto open = OnWorker([=] { return OpenSound(asset.Open(), assetName); });
        known = chapter->Clips.insert_or_assign(assetName, open).first;
    }
    co_return co_await known->second;
}

// Without a story the answer is an empty path, ready at once.
Task<QString> AssetBundleService::GetVideoClip(int slideId)
{
    return _open->Story ? _films->Unpack(_open->Story, slideId, _open->Opening.Token()) : Finished(QString());
}

// Fetches from the chapter and then from the story's common bundles, one after the other. Where no
// entry has the name, the selection is empty.
Task<> AssetBundleService::LoadBundleOf(QString asset)
{
    const auto isIt = [name = BundleOf(asset)](const AssetBundlesData& entry) { return IsNamed(entry, name); };
    // Story and token are taken before the first wait, so both fetches belong to the same opening.
    const auto story = _open->Story;
    const auto token = _open->Opening.Token();
    if (const auto chapter = _open->Chapter)
        co_await _waits->FetchEvenIfLate(chapter, Select(chapter->Data.AssetBundles, isIt), token);
    if (story)
        co_await _waits->FetchEvenIfLate(story, Select(story->Manifest->CommonBundles, isIt), token);
}

QString AssetBundleService::GetText(const QString& bundleName, int id, const QString& localeCode) const
{
    return BundledTexts::Find(*_open, bundleName, id, localeCode);
}

// Guards the record getters: records of the open story must not pass for those of another. A
// mismatch is logged and the getters then return empty records.
bool AssetBundleService::IsLoaded(int storyId) const
{
    if (_open->Story && _open->Story->Manifest->StoryId == storyId)
        return true;
    Log::Error("Bundles for the current story are not loaded!");
    return false;
}

// The pointer to a member chooses the table, so one function serves all of the story's tables.
template <class T>
T AssetBundleService::OfStory(int storyId, T StoryRecords::* records) const
{
    return IsLoaded(storyId) ? _open->Story->Configs.*records : T();
}

// For tables with texts in them. They are kept as they were read, and the translation is applied
// when they are asked for, from whatever _open holds at that time.
template <class T>
Records<T> AssetBundleService::Translated(int storyId, Records<T> StoryRecords::* records) const
{
    return _texts->Translate(OfStory(storyId, records), *_open);
}

// A story may be open without a chapter, for instance right after LoadStoryBundles. That gives
// empty records and, unlike a wrong story, no message in the log.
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

// Handed out as read, without a translation, as are the characters and the favourite wardrobe
// below.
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
