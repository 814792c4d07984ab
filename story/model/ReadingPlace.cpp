#include "story/model/ReadingPlace.h"

#include "save/ISlotsService.h"

#include <algorithm>
#include <functional>

namespace Code {

namespace {

// A chapter that is gone, when nothing stands in its place: with its own number, and what can be shown of an earlier
// one.
Shared<ChapterModel> Remember(const Chapters& chapters, int savedId, int order)
{
    auto near = chapters.front();
    for (const auto& chapter : chapters)
        if (chapter->order <= order && (near->order > order || chapter->order > near->order))
            near = chapter;
    auto lost = std::make_shared<ChapterModel>(*near);
    lost->orderInSeason += order - lost->order;
    lost->order = order;
    lost->name.clear();
    lost->slides = ChapterModel().slides;
    return KnownAs(savedId, lost);
}

// Whether a chapter was read with finished ones, under another id or as a part of them. A new one may begin with a
// scene that has ended an old one.
bool IsReadWith(const OrderedMap<int, ChapterProgressDto>& begun, const ChapterModel& chapter,
    const ISlotsService& slotsService, StorySlot slot)
{
    if (!*chapter.slides)
        return false;
    const auto& slides = **chapter.slides;
    // The last save tells of all: what is remembered of another chapter may be from before a restart elsewhere.
    const int known = slotsService.CountSlidesOf(slot, slotsService.GetLastChapter(slot), slides);
    if (known > 0)
        return 2 * known >= int(slides.size());
    // An older game saves only the last one.
    return std::ranges::any_of(begun,
        [&](const auto& one) { return one.second.done && one.second.slideID && slides.contains(*one.second.slideID); });
}

// Of those that the slot hasn't begun, the first from that number on; one that its save names as following may have
// come before it since. Where that one has another id by now, whatever is unread from the number of the reader's own
// chapter in that save on may be it.
Shared<ChapterModel> FindUnread(const Chapters& chapters, const ISlotsService& slotsService, StorySlot slot,
    int savedId, int order, const ChapterModel* current = nullptr)
{
    const int followingId = slotsService.GetFollowingChapter(slot, savedId);
    if (followingId != 0 && !FindChapter(chapters, &ChapterModel::id, followingId))
        order = std::min(order, slotsService.GetChapterNumber(slot, savedId));
    const auto begun = slotsService.GetStoryProgress(slot).value_or(StoryProgressModel()).Chapters;
    const auto isRead = [&](const ChapterModel& chapter) {
        const bool isCurrent = current && chapter.slides == current->slides; // whatever the saves call it
        return isCurrent || begun.contains(chapter.id) || IsReadWith(begun, chapter, slotsService, slot);
    };
    Shared<ChapterModel> first;
    for (const auto& chapter : chapters)
        if ((chapter->order >= order || chapter->id == followingId) && (!first || chapter->order < first->order) &&
            !isRead(*chapter))
            first = chapter;
    return first;
}

} // namespace

bool IsOpen(const ChapterModel& chapter, const AppSettingsConfig& settings)
{
    return (chapter.isEnabled || settings.ShowHiddenChapters) && !chapter.IsEmpty();
}

Shared<ChapterModel> KnownAs(int savedId, const Shared<ChapterModel>& chapter)
{
    if (chapter->id == savedId)
        return chapter;
    auto known = std::make_shared<ChapterModel>(*chapter);
    known->newId = chapter->ContentId();
    known->id = savedId;
    return known;
}

Shared<ChapterModel> FindFollowingChapter(
    const Chapters& chapters, const ISlotsService& slotsService, StorySlot slot, const ChapterModel& chapter)
{
    return FindUnread(chapters, slotsService, slot, chapter.id, chapter.order + 1, &chapter);
}

ReadingPlace FindReadingPlace(
    const Chapters& chapters, const ISlotsService& slotsService, StorySlot slot, const AppSettingsConfig& settings)
{
    const auto isOpen = [&](const Shared<ChapterModel>& one) { return one && IsOpen(*one, settings); };
    if (chapters.empty())
        return {};
    const int savedId = slotsService.GetLastChapter(slot);
    if (savedId == 0) {
        auto open = chapters;
        std::erase_if(open, std::not_fn(isOpen));
        const auto first = std::ranges::min_element(open, {}, &ChapterModel::order);
        return first == open.end() ? ReadingPlace{.Current = chapters.front()}
                                   : ReadingPlace{.Current = *first, .Next = *first};
    }
    const bool isDone = slotsService.IsChapterDone(slot, savedId);
    auto current = FindChapter(chapters, &ChapterModel::id, savedId);
    if (!current || (!isDone && current->IsEmpty())) {
        const int order = slotsService.GetChapterNumber(slot, savedId);
        const auto next = FindChapter(chapters, &ChapterModel::id, slotsService.GetFollowingChapter(slot, savedId));
        const bool haveMovedUp = isDone && next && next->order <= order; // those behind it
        const auto successor = haveMovedUp ? nullptr
                               : isDone    ? FindChapter(chapters, &ChapterModel::order, order)
                                           : FindUnread(chapters, slotsService, slot, savedId, order);
        // Also a closed one, as before.
        const bool isThere = successor && !successor->IsEmpty() && (successor->order == order || isOpen(successor));
        current = isThere ? KnownAs(savedId, successor)
                          : Remember(chapters, savedId, haveMovedUp ? std::max(1, next->order - 1) : order);
        if (!isDone)
            return {current, current, !isThere};
    }
    if (!isDone)
        return {current, current};
    const auto next = FindFollowingChapter(chapters, slotsService, slot, *current);
    return isOpen(next) ? ReadingPlace{current, next} : ReadingPlace{current, current, true};
}

Shared<ChapterModel> FindChapterBefore(
    const Chapters& chapters, const ISlotsService& slotsService, StorySlot slot, const ChapterModel& chapter)
{
    const auto before = FindChapter(chapters, &ChapterModel::order, chapter.order - 1);
    const auto progress = slotsService.GetStoryProgress(slot);
    if (!progress)
        return before;
    const auto begun = progress->Chapters.find(chapter.id);
    if (begun == progress->Chapters.end() || begun == progress->Chapters.begin())
        return before;
    const int savedId = std::prev(begun)->first;
    if (const auto same = FindChapter(chapters, &ChapterModel::id, savedId))
        return same;
    return before ? KnownAs(savedId, before) : Remember(chapters, savedId, chapter.order - 1);
}

} // namespace Code
