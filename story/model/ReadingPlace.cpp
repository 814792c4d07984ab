#include "story/model/ReadingPlace.h"

#include "save/ISlotsProgress.h"
#include "story/model/ReadSlides.h"

#include <algorithm>
#include <ranges>

namespace Code {

namespace {

using Save = ChapterProgressDto;

constexpr int Near = 3; // as many chapters may lie between two parts of one that was split

int SlideOf(const Save& save)
{
    return save.slideID.value_or(0);
}

Chapters InOrder(Chapters chapters)
{
    // Of two chapters with the same number one may be a draft: the closed one comes last.
    std::ranges::stable_sort(
        chapters, {}, [](const auto& one) { return std::pair(one->order, !one->isEnabled || one->IsEmpty()); });
    return chapters;
}

std::set<int> FindBehind(const SlideLinks& links, int slideId)
{
    std::set<int> behind;
    for (std::vector<int> ways{slideId}; !ways.empty();) {
        const auto slide = links.find(ways.back());
        ways.pop_back();
        if (slide != links.end())
            for (const int next : slide->second)
                if (links.contains(next) && behind.insert(next).second)
                    ways.push_back(next);
    }
    behind.erase(slideId);
    return behind;
}

// Finds what a slot has saved among the chapters of today.
class SavedPlaces
{
public:
    SavedPlaces(const Chapters& chapters, const ChapterLinks& links, const ISlotsProgress& slotsService, StorySlot slot,
        Chapters& unknown)
        : _chapters(InOrder(chapters)), _links(links), Notes(chapters, slotsService, slot, unknown)
    {
        const auto progress = slotsService.GetStoryProgress(slot).value_or(StoryProgressModel());
        for (const auto& [_, save] : progress.Chapters)
            _saves.push_back(save);
        // The server's save changes only together with the points. The device knows on which slide the reader really
        // is.
        const int slide = _saves.empty() ? 0 : slotsService.GetLastSavedSlide(slot, _saves.back().chapterID);
        if (slide > 0 && !_saves.back().done)
            _saves.back().slideID = slide;
    }
    const Save& Last() const { return _saves.back(); }

    // The one of these slides that the fewest others follow. That is none, unless the last ones lead in a circle.
    int FindLast(const ChapterModel& chapter, const std::set<int>& slides) const
    {
        int last = 0;
        auto fewest = PTRDIFF_MAX;
        for (auto slide = slides.rbegin(); slide != slides.rend() && fewest > 0; ++slide) {
            const auto behind = FindBehind(LinksOf(chapter), *slide);
            const auto count = std::ranges::count_if(slides, [&](int id) { return behind.contains(id); });
            if (count < fewest)
                last = *slide, fewest = count;
        }
        return last;
    }

    // Where the reader's last save lies today. When its slide is gone, that is the last slide that is left of what they
    // have read with it.
    struct End
    {
        Shared<ChapterModel> Chapter{};
        int Slide = 0;
        // How many of the slides that they have read are gone: as many unread ones count as rewritten, not as new.
        int Gone = 0;
    };
    End FindEnd()
    {
        const auto& note = Notes.Last();
        const bool isDone = Last().done;
        const int slide = SlideOf(Last());
        const auto own = FindChapter(_chapters, &ChapterModel::id, note.Id);
        const bool isThere = own && !own->IsEmpty() && (own->isEnabled || !isDone);
        const bool isPassedOver = isDone && slide <= 0; // a chapter that was passed over without being read
        if (isThere && (isPassedOver || !Notes.LookInto(own) || Has(*own, slide)))
            return {own, slide};
        End end{.Gone = note.Read.Count()};
        const int number = own ? own->order : note.Number;
        int reach = INT_MAX - Near; // how far the nearest part lies: others are looked for only beside it
        for (const auto& chapter : FindNearest(number)) {
            const int distance = std::abs(chapter->order - number);
            if (distance > reach + Near || !Notes.CanBeIn(*chapter, note) || !Notes.LookInto(chapter))
                continue;
            const auto part = Notes.FindPart(note, isDone ? &ChapterNote::Read : &ChapterNote::Paid, *chapter);
            if (part.contains(slide))
                return isThere && isDone && HasMadeRoom(*own, *chapter) ? End{own} : End{chapter, slide};
            if (part.empty() || !(chapter->isEnabled || chapter == own)) // nobody has begun that yet
                continue;
            reach = distance;
            end.Gone -= int(part.size());
            if (!end.Chapter)
                end.Chapter = chapter, end.Slide = FindLast(*chapter, part);
        }
        if ((isThere && !isDone) || (isDone && !end.Chapter))
            end.Chapter = own;
        return end;
    }

    // Whether the studio has added something behind the end that the reader has come to, other than slides that they
    // have read before. Where nothing follows that end, and less than half of what the chapter has now was there
    // when they paid for it, it was written anew: then all of it lies ahead of them.
    bool LeadsOn(End& end)
    {
        const auto behind = FindBehind(LinksOf(*end.Chapter), end.Slide);
        const bool isPassedOver = SlideOf(Last()) <= 0;
        const bool isAnew = behind.empty() && !isPassedOver && IsOut(*end.Chapter) && *end.Chapter->slides &&
                            !Notes.IsPaid(*end.Chapter);
        const auto& ahead = isAnew ? **end.Chapter->slides : behind;
        const int known = int(std::ranges::count_if(
            ahead, [read = Notes.Find(&ChapterNote::Read, *end.Chapter)](int id) { return read.contains(id); }));
        const bool isMore = int(ahead.size()) - known > end.Gone;
        if (isAnew && isMore)
            end.Slide = 0;
        return isMore;
    }
    // Another chapter was joined to this one, and that version isn't published yet.
    bool IsToBeContinued(const End& end) const
    {
        const auto& links = LinksOf(*end.Chapter);
        const auto ways = links.find(end.Slide);
        return ways != links.end() && std::ranges::find(ways->second, LeadsToRest) != ways->second.end();
    }

    // The chapter that came next when the last save was written. Its slides tell which one that is; where none of them
    // is known or left, its id does.
    Shared<ChapterModel> FindFollowing()
    {
        const auto& save = Notes.LastSave();
        const auto isIt = [&](const auto& one) { return !save.NextSlides.In(**one->slides).empty(); };
        const auto same = FindChapter(_chapters, &ChapterModel::id, save.NextChapterId);
        if (save.AreNumbersShared || save.NextSlides.IsEmpty() || (same && (!Notes.LookInto(same) || isIt(same))))
            return same;
        bool areKnown = true;
        for (const auto& chapter : _chapters)
            if (!Notes.LookInto(chapter))
                areKnown = false;
            else if (isIt(chapter))
                return chapter;
        return areKnown ? same : nullptr;
    }

    // The first chapter that the reader hasn't read: from this number on, or an earlier one that was still ahead of
    // them when they saved, or was gone while they read it. The one that followed then counts as unread even if the
    // studio has moved slides into it that they have read.
    Shared<ChapterModel> FindUnread(int order, const ChapterModel* current)
    {
        const auto following = FindFollowing();
        const auto isUnread = [&](const Shared<ChapterModel>& one) {
            if (IsOut(*one) && Notes.FindLeft(one))
                return true;
            if (one->order >= order) {
                if (following && one->order < following->order && !Notes.LastSave().Ahead.Has(one->id))
                    Notes.CanDecide(one); // it has come between them since, and may be a part of what they have read
                return one == following || !Notes.IsRead(one);
            }
            return IsOut(*one) && (one == following || WasAhead(one)) && Notes.Find(&ChapterNote::Read, *one).empty();
        };
        for (const auto& chapter : _chapters)
            if (!(current && chapter->slides == current->slides) && isUnread(chapter))
                return chapter;
        return nullptr;
    }

    // An earlier chapter that is closed is passed over, as nobody would wait for it.
    static bool IsOut(const ChapterModel& chapter) { return chapter.isEnabled && !chapter.IsEmpty(); }
    // What they had come through in another chapter wasn't, whatever its id had stood for.
    bool WasAhead(const Shared<ChapterModel>& chapter)
    {
        return Notes.LastSave().Ahead.Has(chapter->id) && !Notes.IsNoted(chapter->id) && Notes.CanDecide(chapter) &&
               Notes.Find(&ChapterNote::Passed, *chapter).empty();
    }

    // An earlier chapter that was gone while it was read, if they have seen only the first slide of what they read
    // now.
    Shared<ChapterModel> FindLeftBefore(const End& end)
    {
        for (const auto& chapter : _chapters)
            if (end.Chapter && chapter->order < end.Chapter->order && IsOut(*chapter) && Notes.FindLeft(chapter))
                return IsAtBeginning(end) ? chapter : nullptr;
        return nullptr;
    }

    // What stands in the place of the last chapter, which is gone.
    Shared<ChapterModel> FindInItsPlace()
    {
        const auto empty = FindChapter(_chapters, &ChapterModel::id, Notes.Last().Id);
        return FindUnread(Notes.Last().Number, empty.get());
    }

    // The id of the first save that lies in the chapter. If none does, the chapter has come out since, and the first
    // save behind it is returned.
    int FindBeginning(const Shared<ChapterModel>& chapter)
    {
        const bool isKnown = Notes.LookInto(chapter);
        int behind = Last().chapterID;
        for (const auto& save : _saves)
            if (save.chapterID == chapter->id || (isKnown && Notes.HasPaidIn(save.chapterID, *chapter)))
                return save.chapterID;
        for (const auto& save : _saves | std::views::reverse)
            if (const auto own = FindChapter(_chapters, &ChapterModel::id, save.chapterID);
                own && own->order > chapter->order)
                behind = save.chapterID;
        return behind;
    }

private:
    // Whether what they have finished stands in a later chapter now, and something new in its place. As slides of
    // several chapters may have the same ids, that is certain only when all of them are known.
    bool HasMadeRoom(const ChapterModel& chapter, const ChapterModel& later)
    {
        return chapter.order < later.order && !Notes.IsPaid(chapter) &&
               std::ranges::all_of(_chapters, [&](const auto& one) { return !one->isEnabled || Notes.LookInto(one); });
    }
    // Whether nothing leads to the slide but what follows it.
    bool IsAtBeginning(const End& end) const
    {
        const auto& links = LinksOf(*end.Chapter);
        const auto behind = FindBehind(links, end.Slide);
        return links.contains(end.Slide) && std::ranges::all_of(links, [&](const auto& slide) {
            return slide.first == end.Slide || behind.contains(slide.first) ||
                   std::ranges::find(slide.second, end.Slide) == slide.second.end();
        });
    }
    const SlideLinks& LinksOf(const ChapterModel& chapter) const
    {
        static const SlideLinks none;
        const auto links = _links.find(chapter.id);
        return *chapter.slides && links != _links.end() ? links->second : none;
    }
    Chapters FindNearest(int number) const
    {
        auto near = _chapters;
        std::ranges::sort(near, {},
            [=](const auto& one) { return std::tuple(!one->isEnabled, std::abs(one->order - number), one->order); });
        return near;
    }

    const Chapters _chapters;
    const ChapterLinks& _links;
    std::vector<Save> _saves; // in the order in which the chapters were begun

public:
    ReadSlides Notes;
};

// Stands in for a chapter that is gone and has no successor. It has that chapter's number; whatever else can be shown
// is taken from the chapter before it.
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

ReadingPlace FindFirst(Chapters chapters, const AppSettingsConfig& settings)
{
    const auto any = chapters.front();
    std::erase_if(chapters, [&](const auto& one) { return !IsOpen(*one, settings); });
    const auto first = std::ranges::min_element(chapters, {}, &ChapterModel::order);
    if (first == chapters.end())
        return {.Current = any};
    ReadingPlace place{.Current = *first, .Next = *first};
    if (!*(*first)->slides)
        place.Unknown = {*first};
    return place;
}

// What a slot has when the saves from this chapter on are given up; all of them with the story's first chapter.
class EarlierSaves : public ISlotsProgress
{
public:
    EarlierSaves(const ISlotsProgress& all, StorySlot slot, const ChapterModel& from)
        : _all(all), _progress(all.GetStoryProgress(slot).value_or(StoryProgressModel()))
    {
        auto& chapters = _progress.Chapters;
        chapters.erase(from.order > 1 ? chapters.find(from.id) : chapters.begin(), chapters.end());
    }

    StorySlot GetActiveSlot(int storyId) const override { return _all.GetActiveSlot(storyId); }
    bool IsOpen(StorySlot slot) const override { return _all.IsOpen(slot); }
    std::optional<StoryProgressModel> GetStoryProgress(StorySlot) const override { return _progress; }
    OrderedMap<int, StoryProgressModel> GetStoryProgressModels(int storyId) const override
    {
        return _all.GetStoryProgressModels(storyId);
    }
    int GetNumberOfChaptersCompletedOverTime(int storyId) const override
    {
        return _all.GetNumberOfChaptersCompletedOverTime(storyId);
    }
    int GetLastChapter(StorySlot) const override
    {
        return _progress.Chapters.empty() ? 0 : _progress.Chapters.back().second.chapterID;
    }
    bool IsChapterDone(StorySlot, int chapterId) const override
    {
        return HasRegisteredChapter({}, chapterId) && _progress.Chapters.at(chapterId).done;
    }
    bool HasRegisteredChapter(StorySlot, int chapterId) const override
    {
        return _progress.Chapters.contains(chapterId);
    }
    int GetChapterNumber(StorySlot slot, int chapterId) const override
    {
        return _all.GetChapterNumber(slot, chapterId);
    }
    ChapterPlace GetChapterPlace(StorySlot slot, int chapterId) const override
    {
        return _all.GetChapterPlace(slot, chapterId);
    }
    int GetLastSavedSlide(StorySlot, int) const override { return -1; }
    std::optional<int> GetLastSlideWithZoom(StorySlot, int) const override { return std::nullopt; }

private:
    const ISlotsProgress& _all;
    StoryProgressModel _progress;
};

} // namespace

std::set<int> FindBefore(const SlideLinks& links, int slideId)
{
    SlideLinks back;
    for (const auto& [id, ways] : links) {
        back[id];
        for (const int next : ways)
            back[next].push_back(id);
    }
    return FindBehind(back, slideId);
}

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
    const Chapters& chapters, const ISlotsProgress& slotsService, StorySlot slot, const ChapterModel& chapter)
{
    Chapters unknown;
    return SavedPlaces(chapters, {}, slotsService, slot, unknown).FindUnread(chapter.order + 1, &chapter);
}

ReadingPlace FindReadingPlace(const Chapters& chapters, const ChapterLinks& links, const ISlotsProgress& slotsService,
    StorySlot slot, const AppSettingsConfig& settings)
{
    if (chapters.empty())
        return {};
    if (slotsService.GetLastChapter(slot) == 0)
        return FindFirst(chapters, settings);
    ReadingPlace place;
    SavedPlaces saves(chapters, links, slotsService, slot, place.Unknown);
    const int savedId = saves.Last().chapterID;
    const auto stayIn = [&](const Shared<ChapterModel>& now) {
        place.Current = place.Next = KnownAs(savedId, now);
        place.IsInDoubt = saves.Notes.IsInDoubt();
        place.ReadAgain = saves.Notes.Find(&ChapterNote::Read, *now);
        return place;
    };
    const auto readOnIn = [&](const Shared<ChapterModel>& now) {
        place.IsBegun = place.IsReadOn = true;
        place.Left = saves.Notes.FindLeft(now);
        return stayIn(now);
    };
    const auto remember = [&] { return Remember(chapters, savedId, slotsService.GetChapterNumber(slot, savedId)); };
    auto end = saves.FindEnd();

    // The reader is in the middle of a chapter. It opens for them even if it has been closed since.
    if (!saves.Last().done) {
        if (const auto left = saves.FindLeftBefore(end))
            end.Chapter = left;
        if (!end.Chapter) {
            end.Chapter = saves.FindInItsPlace();
            place.IsAllRead = !end.Chapter || !IsOpen(*end.Chapter, settings);
        }
        if (place.IsAllRead)
            return stayIn(remember());
        place.Left = saves.Notes.FindLeft(end.Chapter);
        place.IsElsewhere = place.Left || !saves.Notes.CanBeIn(*end.Chapter, saves.Notes.Last());
        if (!place.IsElsewhere && Has(*end.Chapter, SlideOf(saves.Last())))
            place.IsNoted = saves.Notes.AreAllNoted(*end.Chapter);
        else
            place.ReadBefore = saves.FindLast(*end.Chapter, saves.Notes.Find(&ChapterNote::Read, *end.Chapter));
        place.IsBegun = true;
        place.IsReadOn = place.ReadBefore != 0 && SlideOf(saves.Last()) <= 0;
        return stayIn(end.Chapter);
    }

    Shared<ChapterModel> next;
    if (!end.Chapter) {
        // The chapter that they have finished is gone. Either it was withdrawn, and `next` comes after it, or `next` is
        // its new version. Where nobody can tell, they read `next` without paying again.
        next = saves.FindInItsPlace();
        const auto following = saves.FindFollowing();
        if (next && IsOpen(*next, settings) && (!following || saves.Notes.FindLeft(next)))
            return readOnIn(next);
        // What lay ahead of them then, or comes behind that, isn't theirs.
        const auto& save = saves.Notes.LastSave();
        const bool isBehind = next && following && next->order > following->order;
        if (next && next != following && next->id != save.NextChapterId && !save.Ahead.Has(next->id) && !isBehind)
            end.Chapter = next;
    } else if (saves.LeadsOn(end)) {
        place.IsAllRead = !IsOpen(*end.Chapter, settings);
        place.ReadBefore = end.Slide;
        return place.IsAllRead ? stayIn(end.Chapter) : readOnIn(end.Chapter);
    } else if (saves.IsToBeContinued(end)) {
        place.IsAllRead = true;
        return stayIn(end.Chapter);
    }
    if (end.Chapter)
        next = saves.FindUnread(end.Chapter->order + 1, end.Chapter.get());
    const bool isOut = next && IsOpen(*next, settings);
    if (isOut && !*next->slides)
        place.Unknown.push_back(next);
    // It costs nothing more: most of its slides are paid, or the slot has paid another chapter under its id.
    if (isOut &&
        (slotsService.HasRegisteredChapter(slot, next->id) || saves.Notes.IsPaid(*next) || saves.Notes.FindLeft(next)))
        return readOnIn(next);
    place.IsAllRead = !isOut;
    stayIn(end.Chapter ? end.Chapter : remember());
    if (isOut)
        place.Next = next;
    return place;
}

Shared<ChapterModel> FindRestart(const Chapters& chapters, const ISlotsProgress& slotsService, StorySlot slot,
    const Shared<ChapterModel>& chapter, Chapters& unknown)
{
    const auto listed = FindChapter(chapters, &ChapterModel::id, chapter->ContentId());
    if (!listed || slotsService.GetLastChapter(slot) == 0)
        return chapter;
    return KnownAs(SavedPlaces(chapters, {}, slotsService, slot, unknown).FindBeginning(listed), listed);
}

ReadingPlace FindPlaceAfterRestart(const Chapters& chapters, const ChapterLinks& links,
    const ISlotsProgress& slotsService, StorySlot slot, const ChapterModel& restart, const AppSettingsConfig& settings)
{
    return FindReadingPlace(chapters, links, EarlierSaves(slotsService, slot, restart), slot, settings);
}

Shared<ChapterModel> FindChapterBefore(
    const Chapters& chapters, const ISlotsProgress& slotsService, StorySlot slot, const ChapterModel& chapter)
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
