/*
 * Works on the shared OpenStory record: asks ChapterContents where the reader is and writes the
 * current, previous and next chapter back into it. LoadChapters has to come before Find, IsAllRead
 * and FindFollowing, which go by the list that it stores there. LookForNext and LookAgain read the
 * catalogue's list instead, and FindNewId requests one of its own. LookForNext and FindNewId
 * compare the open chapter before and after their waits, so that an answer about a chapter that
 * was left in the meantime is dropped.
 */
#include "story/gameplay/ReadersChapter.h"

#include "content/IAssetBundleService.h"
#include "core/ILocalizationManager.h"
#include "platform/Log.h"
#include "save/ISlotsProgress.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/CatalogueLoader.h"
#include "story/model/ChapterContents.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/IChaptersServices.h"
#include "story/model/SlideDto.h"

#include <algorithm>

namespace Code {

void ReadersChapter::Construct(OpenStory& open, ChapterContents& contents, CatalogueLoader& catalogue,
    const ChaptersModelsStorage& catalogueChapters, IChaptersModelService& chapters, ISlotsProgress& slotsService,
    IAssetBundleService& bundles, const AppSettingsConfig& settings, const ILocalizationManager& localization)
{
    _open = &open;
    _contents = &contents;
    _catalogue = &catalogue;
    _catalogueChapters = &catalogueChapters;
    _chapters = &chapters;
    _slotsService = &slotsService;
    _bundles = &bundles;
    _settings = &settings;
    _localization = &localization;
}

Task<> ReadersChapter::LoadChapters(std::stop_token token)
{
    const auto chapters = co_await GetChapters(token);
    // The stop is checked between the wait and the write, so a load that was called off leaves the
    // list as it was.
    ThrowIfStopped(token);
    // A null answer becomes an empty list, so the other methods have something to search.
    _open->chapters = chapters ? *chapters : Chapters();
}

Task<Shared<Chapters>> ReadersChapter::GetChapters(std::stop_token token) const
{
    return _chapters->GetChaptersModels(
        _open->currentStoryId(), _localization->CurrentLocaleCode(), _settings->ContentDelivery, std::move(token));
}

StoryContent ReadersChapter::ContentOfChapter(std::stop_token token) const
{
    return {_open->currentStoryId(), _open->currentChapter->ContentId(), _settings->ContentDelivery,
        _localization->CurrentLocaleCode(), std::move(token)};
}

Task<bool> ReadersChapter::Find(bool moveOnNextChapter, std::stop_token token)
{
    const auto slot = _open->Slot();
    // This pointer to member picks the field of the place that will be opened: Current to resume,
    // Next to move on.
    const auto opened = moveOnNextChapter ? &ReadingPlace::Next : &ReadingPlace::Current;
    const auto place = co_await _contents->FindPlace(_open->chapters, slot, opened, token);
    ThrowIfStopped(token);
    const auto chapter = place.*opened;
    // A chapter that was finished can be opened once more, but brings no points then.
    const bool isGone =
        moveOnNextChapter && place.IsAllRead &&
        (chapter->newId != 0 || place.ReadBefore != 0 || !_slotsService->IsChapterDone(slot, chapter->id));
    if (!chapter || isGone) {
        Log::Error(QString("Story %1 has nothing to read after chapter %2")
                .arg(slot.StoryId)
                .arg(_slotsService->GetLastChapter(slot)));
        // The current and the previous chapter stay as they were; only the next one is cleared.
        _open->nextChapter = nullptr;
        co_return false;
    }
    // Moving on from chapter 3 to 4 gives previous 3 and current 4. Without moving on both are the
    // same chapter.
    _open->previousChapter = place.Current;
    _open->currentChapter = chapter;
    // When a chapter is opened once more, Next is Current itself and would be its own predecessor,
    // so the one before it is looked up. If there is none, the chapter stays its own predecessor.
    if (moveOnNextChapter && chapter == place.Current)
        if (const auto before = FindChapterBefore(_open->chapters, *_slotsService, slot, *chapter))
            _open->previousChapter = before;
    co_return true;
}

std::set<int> ReadersChapter::OtherStories() const
{
    std::set<int> stories;
    // A slide in the list can be null, so the result covers the ways of those slides that are
    // there at the time of the call.
    for (const auto& slide : *_open->slides)
        if (slide)
            for (const auto& way : slide->childs)
                for (const auto& condition : way.otherStoriesConditions)
                    stories.insert(condition.StoryId);
    stories.erase(0);
    stories.erase(_open->currentStoryId());
    return stories;
}

void ReadersChapter::LearnSlides(const ChapterModel& chapter) const
{
    // If two slides share an id, try_emplace keeps the targets of the first.
    SlideLinks slides;
    for (const auto& slide : *_open->slides)
        if (slide)
            slides.try_emplace(slide->id, slide->Targets());
    if (_open->ContentDelivery == ContentDelivery::Bundles) {
        // Without bundle data a record that holds nothing but the content id is passed on, so the
        // slides are noted all the same.
        const auto published = _bundles->GetChapterBundlesData(chapter);
        _contents->LearnPublished(chapter, published.value_or(ChapterBundlesData{.ChapterId = chapter.ContentId()}),
            _open->chapters, _open->Slot(), std::move(slides));
    } else {
        _contents->LearnOpened(chapter, std::move(slides));
    }
}

Task<> ReadersChapter::LearnFollowing() const
{
    return _contents->LearnFollowing(_open->Slot(), _open->currentChapter);
}

bool ReadersChapter::IsAllRead() const
{
    // Needs no wait, unlike Find: it goes by what ChapterContents knows already.
    return _contents->FindKnownPlace(_open->chapters, _open->Slot()).IsAllRead;
}

bool ReadersChapter::IsPublished(const ChapterModel& chapter) const
{
    // With delivery from the server each chapter counts as published; otherwise there must be
    // bundle data for it.
    return _settings->ContentDelivery == ContentDelivery::Server || _bundles->GetChapterBundlesData(chapter);
}

void ReadersChapter::FindFollowing(const ChapterModel& chapter)
{
    _open->nextChapter = FindFollowingChapter(_open->chapters, *_slotsService, _open->Slot(), chapter);
    // A following chapter that isn't open or published yet counts as none; the one after it isn't
    // tried.
    if (_open->nextChapter && !(IsOpen(*_open->nextChapter, *_settings) && IsPublished(*_open->nextChapter)))
        _open->nextChapter = nullptr;
}

Task<> ReadersChapter::LookForNext()
{
    // Slot and chapter are copied before the first wait, because the reader can move on while this
    // runs.
    const auto slot = _open->Slot();
    const auto current = _open->currentChapter;
    co_await _catalogue->LoadNews({});
    const bool isInBundles = _open->ContentDelivery == ContentDelivery::Bundles;
    // Finished gives a task that is done already, so the same co_await below serves both kinds of
    // delivery.
    const auto manifest = isInBundles ? _bundles->LoadStoryBundlesManifest(slot.StoryId, false, {})
                                      : Finished(Shared<StoryBundlesManifest>());
    // Read only after LoadNews, so that the list includes what that brought.
    const auto chapters = _catalogueChapters->GetStoryChapters(slot.StoryId);
    const auto place = chapters ? co_await _contents->FindPlace(*chapters, slot, nullptr, {}) : ReadingPlace();
    const auto published = co_await manifest;
    // The record belongs to another chapter now, and its next one must not be overwritten.
    if (_open->currentChapter != current)
        co_return;
    const auto next = place.IsAllRead ? nullptr : place.Next;
    // TakeNewId dereferences the open chapter and may replace its pointer, so it comes after the
    // comparison above.
    if (current)
        TakeNewId(place);
    const bool canBeRead = next && (!isInBundles || (published && _contents->IsPublished(*published, slot, *next)));
    _open->nextChapter = canBeRead ? next : nullptr;
}

Task<> ReadersChapter::LookAgain(std::stop_token stop) const
{
    const auto chapters = _catalogueChapters->GetStoryChapters(_open->currentStoryId());
    if (!chapters || !_open->currentChapter)
        co_return;
    // Searched by content id, because a chapter that TakeNewId has renamed keeps its old id in the
    // id field.
    if (const auto ended = FindChapter(*chapters, &ChapterModel::id, _open->currentChapter->ContentId()))
        co_await _contents->Ask(ended, stop);
}

Task<> ReadersChapter::LoadNews(std::stop_token token) const
{
    return OrLogged(_catalogue->LoadNews(std::move(token)));
}

Task<int> ReadersChapter::FindNewId(int contentId, std::stop_token stop)
{
    const auto slot = _open->Slot();
    const auto chapter = _open->currentChapter;
    // Each early return hands back the id that was asked about, which means no change.
    if (!chapter || chapter->ContentId() != contentId)
        co_return contentId;
    const auto chapters = co_await GetChapters(stop);
    if (!chapters)
        co_return contentId;
    const auto place = co_await _contents->FindPlace(*chapters, slot, nullptr, stop);
    // The chapter was replaced during the waits, so the place found no longer belongs to it.
    if (_open->currentChapter != chapter)
        co_return contentId;
    TakeNewId(place);
    co_return _open->currentChapter->ContentId();
}

// Takes over a new id that the studio has given to the open chapter. It is the same chapter if the reader's slide is in
// it.
void ReadersChapter::TakeNewId(const ReadingPlace& place)
{
    // The callers have checked that a chapter is open.
    const auto& chapter = *_open->currentChapter;
    const int slide = _slotsService->GetLastSavedSlide(_open->Slot(), chapter.id);
    const bool isSame = place.Current && place.Current->id == chapter.id && *place.Current->slides &&
                        (*place.Current->slides)->contains(slide);
    if (!isSame || place.Current->ContentId() == chapter.ContentId())
        return;
    // A copy is changed, not the shared model, so other holders keep what they had. The new
    // pointer also makes a LookForNext or FindNewId that is still waiting give up.
    auto renamed = std::make_shared<ChapterModel>(chapter);
    renamed->newId = place.Current->ContentId();
    _open->currentChapter = renamed;
}

} // namespace Code
