#include "story/model/ReadingPlace.h"

#include "save/ISlotsService.h"

#include <algorithm>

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
    return KnownAs(savedId, lost);
}

} // namespace

bool IsOpen(const ChapterModel& chapter, const AppSettingsConfig& settings)
{
    return chapter.isEnabled || settings.ShowHiddenChapters;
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

Shared<ChapterModel> FindChapterFrom(const Chapters& chapters, int order)
{
    Shared<ChapterModel> found;
    for (const auto& chapter : chapters)
        if (chapter->order >= order && (!found || chapter->order < found->order))
            found = chapter;
    return found;
}

ReadingPlace FindReadingPlace(
    const Chapters& chapters, const ISlotsService& slotsService, StorySlot slot, const AppSettingsConfig& settings)
{
    const auto isOpen = [&](const Shared<ChapterModel>& one) { return one && IsOpen(*one, settings); };
    if (chapters.empty())
        return {};
    const int savedId = slotsService.GetLastChapter(slot);
    if (savedId == 0) {
        const auto first = std::ranges::find_if(chapters, isOpen);
        return first == chapters.end() ? ReadingPlace{.Current = chapters.front()}
                                       : ReadingPlace{.Current = *first, .Next = *first};
    }
    const bool isDone = slotsService.IsChapterDone(slot, savedId);
    const auto goOnIn = [&](const Shared<ChapterModel>& last, const Shared<ChapterModel>& next) {
        return isOpen(next) ? ReadingPlace{last, next} : ReadingPlace{last, last, true};
    };
    auto current = FindChapter(chapters, &ChapterModel::id, savedId);
    if (!current) {
        const int order = slotsService.GetChapterNumber(slot, savedId);
        const auto next = FindChapter(chapters, &ChapterModel::id, slotsService.GetFollowingChapter(slot, savedId));
        if (isDone && next && next->order <= order) // those behind it have moved up
            return goOnIn(Remember(chapters, savedId, std::max(1, next->order - 1)), next);
        auto successor = FindChapter(chapters, &ChapterModel::order, order); // also a closed one, as before
        if (!successor && !isDone)
            successor = FindChapterFrom(chapters, order);
        const bool isThere = successor && (successor->order == order || isOpen(successor));
        current = isThere ? KnownAs(savedId, successor) : Remember(chapters, savedId, order);
        if (!isDone)
            return {current, current, !isThere};
    }
    if (!isDone)
        return {current, current};
    return goOnIn(current, FindChapterFrom(chapters, current->order + 1));
}

Shared<ChapterModel> FindChapterBefore(
    const Chapters& chapters, const ISlotsService& slotsService, StorySlot slot, const ChapterModel& chapter)
{
    const auto before = FindChapter(chapters, &ChapterModel::order, chapter.order - 1);
    const auto progress = slotsService.GetStoryProgress(slot);
    if (!progress || (before && progress->Chapters.contains(before->id)))
        return before;
    const auto begun = progress->Chapters.find(chapter.id);
    if (begun == progress->Chapters.end() || begun == progress->Chapters.begin())
        return before;
    const int savedId = std::prev(begun)->first;
    return before ? KnownAs(savedId, before) : Remember(chapters, savedId, chapter.order - 1);
}

} // namespace Code
