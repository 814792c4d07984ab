#include "story/model/ReadSlides.h"

#include "save/ISlotsProgress.h"

#include <algorithm>

namespace Code {

bool Has(const ChapterModel& chapter, int slideId)
{
    return *chapter.slides && (*chapter.slides)->contains(slideId);
}

bool DoShareNumbers(const ChapterModel& one, const ChapterModel& other)
{
    if (!one.isEnabled || !other.isEnabled || !*one.slides || !*other.slides)
        return false;
    // Leaps over whole rows of ids instead of comparing each: those of most chapters lie far apart, so few steps are
    // enough.
    const auto &slides = **one.slides, &others = **other.slides;
    for (auto slide = slides.begin(); slide != slides.end();) {
        const auto next = others.lower_bound(*slide);
        if (next == others.end() || *next == *slide)
            return next != others.end();
        slide = slides.lower_bound(*next);
    }
    return false;
}

static bool IsMost(int count, const std::set<int>& slides)
{
    return count > 0 && 2 * count >= int(slides.size());
}

ReadSlides::ReadSlides(const Chapters& chapters, const ISlotsProgress& slotsService, StorySlot slot, Chapters& unknown)
    : _chapters(chapters), _unknown(unknown),
      _last(slotsService.GetChapterPlace(slot, slotsService.GetLastChapter(slot))),
      _isAmid(!slotsService.IsChapterDone(slot, slotsService.GetLastChapter(slot)))
{
    // Older versions of the game have saved no notes. Each chapter that was begun gets an empty one, in front of the
    // others.
    int unnoted = 0;
    const auto progress = slotsService.GetStoryProgress(slot).value_or(StoryProgressModel());
    for (const auto& [id, _] : progress.Chapters)
        if (!Note(id))
            _last.Notes.insert(_last.Notes.begin() + unnoted++, {id, slotsService.GetChapterNumber(slot, id)});
    // A save learns that chapters share slide ids only when an open chapter follows. Whoever has just begun, or read
    // only before closed ones, has saved nothing of it, so today's chapters are compared as well.
    for (auto one = chapters.begin(); one != chapters.end() && !_last.AreNumbersShared; ++one)
        _last.AreNumbersShared =
            std::any_of(chapters.begin(), one, [&](const auto& other) { return DoShareNumbers(**one, *other); });
}

const ChapterNote* ReadSlides::Note(int chapterId) const
{
    const auto note = std::ranges::find(_last.Notes, chapterId, &ChapterNote::Id);
    return note == _last.Notes.end() ? nullptr : &*note;
}

bool ReadSlides::LookInto(const Shared<ChapterModel>& chapter)
{
    if (!*chapter->slides)
        _unknown.push_back(chapter);
    return chapter->slides->has_value();
}

bool ReadSlides::CanDecide(const Shared<ChapterModel>& chapter)
{
    const bool isKnown = LookInto(chapter);
    _isInDoubt |= !isKnown;
    return isKnown;
}

std::set<int> ReadSlides::Find(IdRows ChapterNote::* noted, const ChapterModel& chapter)
{
    std::set<int> found;
    for (const auto& note : _last.Notes)
        found.merge(FindPart(note, noted, chapter));
    return found;
}

bool ReadSlides::CanBeIn(const ChapterModel& chapter, const ChapterNote& note) const
{
    return note.Id == chapter.id || !_last.AreNumbersShared;
}

std::set<int> ReadSlides::FindPart(const ChapterNote& note, IdRows ChapterNote::* noted, const ChapterModel& chapter)
{
    if (!*chapter.slides || !CanBeIn(chapter, note))
        return {};
    const auto& slides = **chapter.slides;
    const bool isBeingRead = _isAmid && &note == &Last();
    auto part = (note.*noted).In(slides);
    if (note.Id == chapter.id) // a note without slides, from an older game, means the whole chapter
        return note.Paid.IsEmpty() && !(isBeingRead && noted == &ChapterNote::Read) ? slides : part;
    const auto own = FindChapter(_chapters, &ChapterModel::id, note.Id);
    if (part.empty() || !own || !(own->isEnabled || isBeingRead))
        return part;
    // Slides' ids are sure to be unique only within a chapter: where both share some, they tell nothing.
    const bool isMoved = LookInto(own) && std::ranges::none_of(slides, [&](int id) { return Code::Has(*own, id); });
    return isMoved ? part : std::set<int>();
}

bool ReadSlides::HasPaidIn(int notedId, const ChapterModel& chapter)
{
    const auto* note = Note(notedId);
    return note && !FindPart(*note, &ChapterNote::Paid, chapter).empty();
}

bool ReadSlides::IsRead(const Shared<ChapterModel>& chapter)
{
    if (*chapter->slides)
        return IsMost(int(Find(&ChapterNote::Read, *chapter).size()), **chapter->slides);
    // Its slides are wanted: the studio may have put something else there.
    return Note(chapter->id) && !LookInto(chapter);
}

std::optional<LeftChapter> ReadSlides::FindLeft(const Shared<ChapterModel>& chapter)
{
    const auto left = std::ranges::find(_last.Left, chapter->id, &LeftChapter::Id);
    if (left == _last.Left.end() || !CanDecide(chapter))
        return std::nullopt;
    const auto isReadSince = [&](const auto& note) { return !FindPart(note, &ChapterNote::Read, *chapter).empty(); };
    if (std::any_of(std::ranges::find(_last.Notes, chapter->id, &ChapterNote::Id), _last.Notes.end(),
            [&](const auto& note) { return note.Id != chapter->id && isReadSince(note); }))
        return std::nullopt;
    return Has(*chapter, left->Slide) ? *left : LeftChapter{.Id = chapter->id};
}

bool ReadSlides::IsPaid(const ChapterModel& chapter)
{
    return *chapter.slides && IsMost(int(Find(&ChapterNote::Paid, chapter).size()), **chapter.slides);
}

bool ReadSlides::AreAllNoted(const ChapterModel& chapter) const
{
    return !*chapter.slides || (Last().Id == chapter.id && Last().Paid.In(**chapter.slides) == **chapter.slides);
}

} // namespace Code
