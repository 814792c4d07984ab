/*
 * Loads the chapters of all stories, keeps them in memory and answers where a save slot stands,
 * what follows and what may be played. FetchChapters prefers the common list and falls back to one
 * request per story; FillWith then turns the delivery into two maps, one of all chapters and one
 * of the open ones. Queries about a slot start from the full list and test IsOpen with the
 * settings of that moment, whereas the open map keeps the outcome of the last fill. Construct has
 * to come first, since fetching and filling dereference the pointers that it sets.
 */
#include "story/model/ChaptersModelsStorage.h"

#include "core/ILocalizationManager.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/StopAfter.h"
#include "save/ISlotsProgress.h"
#include "story/model/OrNothing.h"
#include "story/model/ReadSlides.h"

#include <algorithm>

namespace Code {

void ChaptersModelsStorage::Construct(IChaptersModelService& modelService, ILocalizationManager& localization,
    const AppSettingsConfig& settings, ISlotsProgress& slotsService)
{
    _modelService = &modelService;
    _localization = &localization;
    _settings = &settings;
    _slots = &slotsService;
}

Task<Shared<ChaptersModelsStorage::StoryChapters>> ChaptersModelsStorage::FetchChapters(
    std::vector<int> storyIds, std::stop_token stop) const
{
    const auto delivered = co_await OrNothing(
        _modelService->GetAllChaptersModels(_localization->CurrentLocaleCode(), _settings->ContentDelivery, stop));
    // A null result and an empty dictionary count alike: both lead to the fetch story by story.
    if (delivered && !delivered->empty())
        co_return delivered;
    Log::Error("The chapter model dictionary for all stories is empty!");
    const auto found = std::make_shared<StoryChapters>(co_await FetchOneByOne(std::move(storyIds), stop));
    // The exception leaves FillChaptersModels before FillWith is entered, so chapters already held
    // are not replaced by an empty set.
    if (found->empty())
        throw std::runtime_error("the server has sent no chapters");
    co_return found;
}

Task<ChaptersModelsStorage::StoryChapters> ChaptersModelsStorage::FetchOneByOne(
    std::vector<int> storyIds, std::stop_token stop) const
{
    constexpr Seconds patience = 15s;
    // One token goes to all requests, so the 15 seconds are shared by the whole batch and not
    // granted to each story.
    const auto enough = StopAfter(patience, stop);
    std::vector<Task<Shared<Chapters>>> fetching;
    for (const int id : storyIds)
        fetching.push_back(OrNothing(_modelService->GetChaptersModels(
            id, _localization->CurrentLocaleCode(), _settings->ContentDelivery, enough)));
    StoryChapters found;
    // Task i belongs to storyIds[i], so neither list may be reordered or thinned out before this
    // loop ends. A request that failed or gave null only leaves its story out of the result.
    for (size_t i = 0; i < storyIds.size(); ++i) {
        co_await Settled(fetching[i]);
        if (!fetching[i].IsFailed() && fetching[i].Result())
            found[storyIds[i]] = fetching[i].Result();
    }
    // This asks the caller's token, not the one with the deadline: when the time runs out, the
    // stories found so far are still returned, but a stop by the caller discards them.
    ThrowIfStopped(stop);
    co_return found;
}

void ChaptersModelsStorage::FillWith(
    const StoryChapters& delivered, const Stories& storyModels, const ContextProgress& progress)
{
    // Both maps are built aside and swapped in at the end. An exception on the way leaves the old
    // ones in place, and a story missing from this delivery is gone afterwards.
    StoryChapters chapters;
    ChaptersById openChapters;
    for (size_t i = 0; i < storyModels.size(); ++i) {
        const int storyId = storyModels[i]->id;
        const auto found = delivered.find(storyId);
        // Skips stories without delivered chapters and repeated ids. They report no progress of
        // their own, but still count in the total: with 4 stories the second one reports 0.5 even
        // if the first was skipped.
        if (found == delivered.end() || chapters.contains(storyId))
            continue;
        Report(progress, float(i + 1) / float(storyModels.size()),
            QString("story [%1], %2 chapters downloaded").arg(storyId).arg(found->second->size()));
        chapters[storyId] = found->second;
        openChapters[storyId] = GetOpenChapters(storyId, *found->second);
    }
    _chapters = std::move(chapters);
    _openChapters = std::move(openChapters);
}

// The stories and the progress are held by value because they are used again after the co_await,
// when a caller's temporaries may be gone.
Task<> ChaptersModelsStorage::FillChaptersModels(Stories storyModels, ContextProgress progress, std::stop_token stop)
{
    std::vector<int> ids;
    std::ranges::transform(
        storyModels, std::back_inserter(ids), &StoryModel::id, [](const auto& s) -> auto& { return *s; });
    FillWith(*co_await FetchChapters(std::move(ids), stop), storyModels, progress);
}

OrderedMap<int, Shared<ChapterModel>> ChaptersModelsStorage::GetOpenChapters(
    int storyId, const Chapters& chapters) const
{
    OrderedMap<int, Shared<ChapterModel>> open;
    // IsOpen is tested first, so a closed chapter neither takes up an id nor counts as a
    // duplicate. Of two open ones with the same id, try_emplace keeps the earlier.
    for (const auto& chapter : chapters)
        if (IsOpen(*chapter, *_settings) && !open.try_emplace(chapter->id, chapter).second)
            Log::Error(QString("Story %1 has two chapters %2, the first counts").arg(storyId).arg(chapter->id));
    return open;
}

Shared<Chapters> ChaptersModelsStorage::GetStoryChapters(int storyId) const
{
    const auto found = _chapters.find(storyId);
    return found == _chapters.end() ? nullptr : found->second;
}

Shared<Chapters> ChaptersModelsStorage::GetEnabledStoryChapters(int storyId) const
{
    const auto chapters = GetStoryChapters(storyId);
    // With hidden chapters shown, the caller gets the stored list itself, not a copy. Otherwise it
    // is a new list whose entries are still the shared chapter objects. Null for an unknown story
    // is passed on.
    if (!chapters || _settings->ShowHiddenChapters)
        return chapters;
    auto enabled = std::make_shared<Chapters>();
    std::ranges::copy_if(*chapters, std::back_inserter(*enabled), &ChapterModel::isEnabled,
        [](const auto& chapter) -> auto& { return *chapter; });
    return enabled;
}

// Counts the open chapters as of the last fill, so a story with only closed ones gives 0, like an
// unknown story.
int ChaptersModelsStorage::GetChaptersCount(int storyId) const
{
    const auto found = _openChapters.find(storyId);
    return found == _openChapters.end() ? 0 : int(found->second.size());
}

ReadingPlace ChaptersModelsStorage::FindPlace(StorySlot slot) const
{
    const auto chapters = GetStoryChapters(slot.StoryId);
    return chapters ? FindReadingPlace(*chapters, _links, *_slots, slot, *_settings) : ReadingPlace();
}

void ChaptersModelsStorage::Learn(const ChapterModel& chapter, SlideLinks slides)
{
    // The keys are a view into `slides`, so they have to be copied into the set before `slides` is
    // moved away below. The set is written through the chapter's pointer and so reaches all models
    // that share it.
    const auto ids = slides | std::views::keys;
    *chapter.slides = std::set(ids.begin(), ids.end());
    _links[chapter.ContentId()] = std::move(slides);
}

int ChaptersModelsStorage::GetCurrentChapterId(StorySlot slot) const
{
    if (const auto current = GetCurrentChapter(slot))
        return current->ContentId();
    Log::Error("Empty chapter models list for story " + QString::number(slot.StoryId));
    return -1;
}

Chapters ChaptersModelsStorage::GetReachedChapters(StorySlot slot) const
{
    const auto current = GetCurrentChapter(slot);
    const auto chapters = GetStoryChapters(slot.StoryId);
    Chapters reached;
    if (!current || !chapters)
        return reached;
    const auto isOpen = [this](const auto& chapter) { return IsOpen(*chapter, *_settings); };
    // Two passes put the earlier chapters before the current one, whatever the order of the list.
    // With orders 1, 2 and 3, the reader in 3 and 2 closed, the result is 1 and 3.
    std::ranges::copy_if(*chapters, std::back_inserter(reached),
        [&](const auto& chapter) { return chapter->order < current->order && isOpen(chapter); });
    // Compares the pointers to the slides, not the sets: that finds the listed chapter even if the
    // current one is another model that shares them.
    std::ranges::copy_if(*chapters, std::back_inserter(reached),
        [&](const auto& chapter) { return chapter->slides == current->slides && isOpen(chapter); });
    return reached;
}

std::optional<OrderedMap<int, Shared<ChapterModel>>> ChaptersModelsStorage::GetNextChaptersForAllSlots(
    int storyId) const
{
    const auto chapters = GetStoryChapters(storyId);
    if (!chapters || chapters->empty())
        return std::nullopt;
    OrderedMap<int, Shared<ChapterModel>> next;
    // Every slot with progress gets an entry, even if its next chapter is null.
    for (const auto& [index, _] : _slots->GetStoryProgressModels(storyId))
        next[index] = GetNextChapter({storyId, index});
    return next;
}

ChaptersModelsStorage::Opened ChaptersModelsStorage::GetOpened(const ChapterModel& chapter) const
{
    const auto opened = _opened.find(chapter.ContentId());
    if (opened != _opened.end())
        return opened->second;
    // For a chapter without a noted opening, the slides known today stand in, each with an empty
    // entry for its links. If they aren't known either, Slides stays empty.
    Opened own{chapter.ContentId(), {}};
    for (const int id : chapter.slides->value_or(std::set<int>()))
        own.Slides[id];
    return own;
}

Shared<ChapterModel> ChaptersModelsStorage::GetFollowingChapter(StorySlot slot, const ChapterModel& chapter) const
{
    const auto chapters = GetStoryChapters(slot.StoryId);
    if (!chapters)
        return nullptr;
    // The search goes by the id in the content, which may differ from the model's own id. A
    // chapter that this list lacks is passed on as the caller gave it.
    const auto listed = FindChapter(*chapters, &ChapterModel::id, chapter.ContentId());
    return FindFollowingChapter(*chapters, *_slots, slot, listed ? *KnownAs(chapter.id, listed) : chapter);
}

Shared<ChapterModel> ChaptersModelsStorage::GetFollowingOpenChapter(StorySlot slot, const ChapterModel& chapter) const
{
    const auto next = GetFollowingChapter(slot, chapter);
    if (!next || IsOpen(*next, *_settings))
        return next;
    Shared<ChapterModel> open;
    // The list can't be null here, or there would be no `next`. The lowest order behind the closed
    // chapter wins: if that has order 4 and 7 and 5 are open, 5 is taken. Of equal orders the
    // first listed stays.
    for (const auto& one : *GetStoryChapters(slot.StoryId))
        if (one->order > next->order && IsOpen(*one, *_settings) && !(open && open->order <= one->order))
            open = one;
    return open;
}

std::set<int> ChaptersModelsStorage::GetIdsBehind(int storyId, const ChapterModel& chapter) const
{
    std::set<int> ids;
    if (const auto chapters = GetStoryChapters(storyId))
        for (const auto& one : *chapters)
            if (one->order > chapter.order && IsOpen(*one, *_settings))
                ids.insert(one->id);
    return ids;
}

bool ChaptersModelsStorage::DoesShareNumbers(StorySlot slot, const ChapterModel& chapter) const
{
    const auto chapters = GetStoryChapters(slot.StoryId);
    const auto listed = chapters ? FindChapter(*chapters, &ChapterModel::id, chapter.ContentId()) : nullptr;
    const auto next = GetFollowingOpenChapter(slot, chapter);
    return listed && next && DoShareNumbers(*listed, *next);
}

Shared<ChapterModel> ChaptersModelsStorage::GetPreviousChapterModel(int storyId, int chapterId) const
{
    const auto chapters = GetStoryChapters(storyId);
    const auto chapter = chapters ? FindChapter(*chapters, &ChapterModel::id, chapterId) : nullptr;
    if (!chapter || chapter->order <= 1)
        return nullptr;
    // Only the order directly before is looked for, open or not: if 2 is missing, chapter 3 has no
    // previous one, even though there is a 1.
    return FindChapter(*chapters, &ChapterModel::order, chapter->order - 1);
}

std::optional<int> ChaptersModelsStorage::GetPreviousChapterId(int storyId, int chapterId) const
{
    const auto previous = GetPreviousChapterModel(storyId, chapterId);
    return previous ? std::optional(previous->id) : std::nullopt;
}

} // namespace Code
