#include "story/model/ReadingPlace.h"

#include "save/ISlotsService.h"

#include <algorithm>
#include <functional>

namespace Code {

namespace {

using Save = ChapterProgressDto;

int SlideOf(const Save& save)
{
    return save.slideID.value_or(0);
}

bool Has(const ChapterModel& chapter, int slideId)
{
    return *chapter.slides && (*chapter.slides)->contains(slideId);
}

bool IsMost(int count, const std::set<int>& slides)
{
    return count > 0 && 2 * count >= int(slides.size());
}

// Of two with the same number one may be a draft of the other.
bool IsBefore(const ChapterModel& chapter, const ChapterModel& other)
{
    const auto placeOf = [](const auto& one) { return std::pair(one.order, !one.isEnabled || one.IsEmpty()); };
    return placeOf(chapter) < placeOf(other);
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

// A slot's saves, in the order in which it has begun its chapters, among those of today.
class SavedPlaces
{
public:
    SavedPlaces(const Chapters& chapters, const ChapterLinks& links, const ISlotsService& slotsService, StorySlot slot)
        : _chapters(chapters), _links(links), _slotsService(slotsService), _slot(slot)
    {
        const auto progress = slotsService.GetStoryProgress(slot).value_or(StoryProgressModel());
        for (const auto& [_, save] : progress.Chapters)
            _saves.push_back(save);
        if (_saves.empty() || _saves.back().done)
            return;
        // What is on the screen is saved only with its points.
        if (const int slide = slotsService.GetLastSavedSlide(slot, _saves.back().chapterID); slide > 0)
            _saves.back().slideID = slide;
    }
    const std::vector<Save>& All() const { return _saves; }

    // Whether the chapter goes on behind the slide with which it once ended, and not with what was read before.
    bool LeadsOn(const ChapterModel& chapter, const Save& save) const
    {
        const auto rest = FindRest(chapter, save);
        Chapters unknown;
        return !rest.empty() && (!IsMost(CountRead(rest), rest) || AreNumberedAlike(unknown));
    }

    // Another chapter was joined to it, and nobody can read that there yet.
    bool IsToBeContinued(const ChapterModel& chapter, const Save& save) const
    {
        const auto links = _links.find(chapter.ContentId());
        if (links == _links.end() || !links->second.contains(SlideOf(save)))
            return false;
        const auto& ways = links->second.at(SlideOf(save));
        return std::ranges::find(ways, LeadsToRest) != ways.end();
    }

    // The chapter with the save's slide: its own, else the nearest, because their ids are unique only within a chapter.
    // As long as the slides of its own aren't known, or where that slide is gone, its own.
    Shared<ChapterModel> Find(const Save& save, Chapters& unknown) const
    {
        const auto own = OwnOf(save);
        if (own && !*own->slides)
            unknown.push_back(own);
        if (const auto chapter = own && !*own->slides ? own : FindSlide(save, own, unknown))
            return chapter;
        return own && !own->IsEmpty() ? own : nullptr;
    }

    // Of those that the reader hasn't read, the first from that number on; one that a save names as following may have
    // come before it since. Where that one has another id by now, whatever is unread from the number of the save's own
    // chapter on may be it.
    Shared<ChapterModel> FindUnread(int savedId, int order, const ChapterModel* current, Chapters& unknown) const
    {
        const int followingId = _slotsService.GetFollowingChapter(_slot, savedId);
        if (followingId != 0 && !FindChapter(_chapters, &ChapterModel::id, followingId))
            order = std::min(order, _slotsService.GetChapterNumber(_slot, savedId));
        Shared<ChapterModel> first;
        for (const auto& chapter : _chapters)
            if ((chapter->order >= order || chapter->id == followingId) && (!first || IsBefore(*chapter, *first)) &&
                !(current && chapter->slides == current->slides) && !IsRead(*chapter, unknown))
                first = chapter;
        return first;
    }

    // What comes behind those saves of which the last one is gone.
    struct Way
    {
        Shared<ChapterModel> Chapter;
        bool IsAmidIt = false; // the last save that is left ends there, and the chapter goes on
    };
    Way FindBehindOthers(Chapters& unknown) const
    {
        auto way = FindBehindLastLeft(unknown);
        const int followingId = _slotsService.GetFollowingChapter(_slot, _saves.back().chapterID);
        const auto following = FindChapter(_chapters, &ChapterModel::id, followingId);
        if (following && !way.IsAmidIt && (!way.Chapter || following->order < way.Chapter->order) &&
            !IsRead(*following, unknown))
            way.Chapter = following;
        return way;
    }
    Way FindBehindLastLeft(Chapters& unknown) const
    {
        for (auto save = std::next(_saves.rbegin()); save != _saves.rend(); ++save)
            if (const auto chapter = Find(*save, unknown)) {
                if (LeadsOn(*chapter, *save))
                    return {chapter, true};
                return {FindUnread(save->chapterID, chapter->order + 1, chapter.get(), unknown)};
            }
        const int gone = _saves.back().chapterID;
        return {FindUnread(gone, _slotsService.GetChapterNumber(_slot, gone), nullptr, unknown)};
    }
    // Until it is certain, an unread one may be the one that is gone, under another id.
    bool MayBeGoneOne(const ChapterModel& chapter, bool isUncertain = false) const
    {
        return (isUncertain || !*chapter.slides) &&
               chapter.id != _slotsService.GetFollowingChapter(_slot, _saves.back().chapterID);
    }
    // It was a part of the last one when that was begun.
    bool IsPaid(const ChapterModel& chapter, Chapters& unknown) const
    {
        return *chapter.slides &&
               IsMost(
                   _slotsService.CountPaidSlides(_slot, _saves.back().chapterID, **chapter.slides), **chapter.slides) &&
               !AreNumberedAlike(unknown);
    }

    std::set<int> FindReadAgain(const ChapterModel& chapter, Chapters& unknown) const
    {
        auto again = FindJoined(chapter, unknown);
        const auto finished = _slotsService.GetFinishedPart(_slot, _saves.back().chapterID);
        if (!finished || !*chapter.slides)
            return again;
        std::ranges::copy_if(
            **chapter.slides, std::inserter(again, again.end()), std::bind_front(&FinishedPart::Has, *finished));
        return again;
    }

    bool IsAmid(const ChapterModel& chapter, const Save& save) const
    {
        Chapters unknown;
        const auto place = Find(save, unknown);
        return place && place->slides == chapter.slides && !FindRest(chapter, save).empty();
    }
    // The id of the first save that stands in the chapter. Where none does, it has come since, and what was read behind
    // it is given up.
    int FindBeginning(const Shared<ChapterModel>& chapter, Chapters& unknown) const
    {
        const bool isBegun = std::ranges::find(_saves, chapter->id, &Save::chapterID) != _saves.end();
        for (const auto& save : _saves) {
            const auto own = OwnOf(save);
            if (own == chapter)
                return save.chapterID;
            if (own && isBegun)
                continue;
            if (!*chapter->slides)
                unknown.push_back(chapter);
            else if (Has(*chapter, SlideOf(save)) && Find(save, unknown) == chapter)
                return save.chapterID;
        }
        const auto isBehind = [&](const Save& save) {
            const auto own = OwnOf(save);
            return own && own->order > chapter->order;
        };
        auto first = std::prev(_saves.end());
        while (first != _saves.begin() && isBehind(*std::prev(first)))
            --first;
        return first->chapterID;
    }

    // Slides' ids are sure to be unique only within a chapter. Where two share most of them, they tell nothing of
    // others; unless one is closed, which may be a draft of the other, or what that has replaced.
    bool AreNumberedAlike(Chapters& unknown) const
    {
        const ChapterModel* other = nullptr;
        int known = 0;
        for (const auto& chapter : _chapters) {
            if (!chapter->isEnabled || !*chapter->slides || chapter->IsEmpty())
                continue;
            if (++known > 1) {
                const auto& [few, many] = std::minmax(**chapter->slides, **other->slides,
                    [](const auto& a, const auto& b) { return a.size() < b.size(); });
                const auto isInBoth = [&](int id) { return many.contains(id); };
                if (IsMost(int(std::ranges::count_if(few, isInBoth)), few))
                    return true;
            }
            other = chapter.get();
        }
        const auto next =
            std::ranges::find_if(_chapters, [](const auto& one) { return one->isEnabled && !*one->slides; });
        if (known < 2 && next != _chapters.end())
            unknown.push_back(*next);
        return false;
    }

private:
    Shared<ChapterModel> OwnOf(const Save& save) const
    {
        return FindChapter(_chapters, &ChapterModel::id, save.chapterID);
    }

    // Slides of a finished chapter that is a part of this one now.
    std::set<int> FindJoined(const ChapterModel& chapter, Chapters& unknown) const
    {
        const auto countPaid = [&](const std::set<int>& slides) {
            return _slotsService.CountPaidSlides(_slot, _saves.back().chapterID, slides);
        };
        auto joined = chapter.slides->value_or(std::set<int>());
        const int paid = countPaid(joined);
        if (paid == 0 || paid == int(joined.size())) // an older game hasn't noted them, or none was added
            return {};
        std::erase_if(joined, [&](int slide) { return countPaid({slide}) > 0 || CountRead({slide}) == 0; });
        return joined.empty() || AreNumberedAlike(unknown) ? std::set<int>() : joined;
    }

    Shared<ChapterModel> FindSlide(const Save& save, const Shared<ChapterModel>& own, Chapters& unknown) const
    {
        if (SlideOf(save) <= 0)
            return nullptr;
        if (own && Has(*own, SlideOf(save)))
            return own->isEnabled ? own : FindInPlaceOf(own, save, unknown);
        const int order = own ? own->order : _slotsService.GetChapterNumber(_slot, save.chapterID);
        auto near = _chapters;
        std::ranges::sort(
            near, {}, [=](const auto& one) { return std::pair(std::abs(one->order - order), one->order); });
        for (const auto& chapter : near)
            if (!*chapter->slides)
                unknown.push_back(chapter);
            else if (Has(*chapter, SlideOf(save)))
                return AreNumberedAlike(unknown) ? nullptr : chapter;
        return nullptr;
    }

    // What is closed may have been replaced by a chapter that holds it, perhaps together with others. All that the
    // reader has begun was there before.
    Shared<ChapterModel> FindInPlaceOf(const Shared<ChapterModel>& closed, const Save& save, Chapters& unknown) const
    {
        const int number = _slotsService.GetChapterNumber(_slot, save.chapterID);
        for (const auto& chapter : _chapters) {
            const bool isBegun = std::ranges::find(_saves, chapter->id, &Save::chapterID) != _saves.end();
            if (!chapter->isEnabled || chapter->order > number || isBegun)
                continue;
            if (!*chapter->slides)
                unknown.push_back(chapter);
            else if (Has(*chapter, SlideOf(save)) && !AreNumberedAlike(unknown))
                return chapter;
        }
        return closed;
    }

    // None where an older game has saved it: that has saved any slide there.
    std::set<int> FindRest(const ChapterModel& chapter, const Save& save) const
    {
        const auto links = _links.find(chapter.ContentId());
        const bool isKnown = Has(chapter, SlideOf(save)) && links != _links.end() && CountRead(**chapter.slides) > 0;
        return isKnown ? FindBehind(links->second, SlideOf(save)) : std::set<int>();
    }

    // Under its id something else may have been read, which stands in another chapter now; or itself under another id,
    // or as a part of others. The last save tells of all: what is remembered of another may be from before a restart
    // elsewhere.
    bool IsRead(const ChapterModel& chapter, Chapters& unknown) const
    {
        if (const auto save = std::ranges::find(_saves, chapter.id, &Save::chapterID); save != _saves.end()) {
            Chapters others;
            const auto place = Find(*save, others);
            if (!place || place->slides == chapter.slides)
                return true;
        }
        return *chapter.slides && IsMost(CountRead(**chapter.slides), **chapter.slides) && !AreNumberedAlike(unknown);
    }
    // With chapters that have ended.
    int CountRead(const std::set<int>& slides) const
    {
        return _saves.empty() ? 0 : _slotsService.CountSlidesOf(_slot, _saves.back().chapterID, slides);
    }

    const Chapters& _chapters;
    const ChapterLinks& _links;
    const ISlotsService& _slotsService;
    const StorySlot _slot;
    std::vector<Save> _saves;
};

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
    Chapters unknown;
    return SavedPlaces(chapters, {}, slotsService, slot).FindUnread(chapter.id, chapter.order + 1, &chapter, unknown);
}

ReadingPlace FindReadingPlace(const Chapters& chapters, const ChapterLinks& links, const ISlotsService& slotsService,
    StorySlot slot, const AppSettingsConfig& settings)
{
    if (chapters.empty())
        return {};
    if (slotsService.GetLastChapter(slot) == 0)
        return FindFirst(chapters, settings);
    const SavedPlaces saves(chapters, links, slotsService, slot);
    const auto& last = saves.All().back();
    const int savedId = last.chapterID;
    ReadingPlace place;
    auto chapter = saves.Find(last, place.Unknown);
    const auto stayIn = [&](const Shared<ChapterModel>& now) {
        place.Current = place.Next = KnownAs(savedId, now);
        place.ReadAgain = saves.FindReadAgain(*now, place.Unknown);
        return place;
    };
    const auto remember = [&] { return Remember(chapters, savedId, slotsService.GetChapterNumber(slot, savedId)); };

    // A closed one opens only for whoever stands amid it.
    if (!last.done) {
        if (!chapter) {
            chapter = saves.FindBehindOthers(place.Unknown).Chapter;
            place.IsAllRead = !chapter || !(IsOpen(*chapter, settings) || saves.MayBeGoneOne(*chapter));
        }
        if (place.IsAllRead)
            return stayIn(remember());
        if (const auto& all = saves.All(); all.size() > 1 && saves.IsAmid(*chapter, all[all.size() - 2]))
            place.ReadBefore = SlideOf(all[all.size() - 2]);
        place.IsBegun = true;
        place.IsReadOn = place.ReadBefore != 0 && SlideOf(last) <= 0;
        return stayIn(chapter);
    }

    if (chapter && saves.LeadsOn(*chapter, last)) {
        place.IsAllRead = !IsOpen(*chapter, settings);
        place.IsBegun = place.IsReadOn = !place.IsAllRead;
        place.ReadBefore = SlideOf(last);
        return stayIn(chapter);
    }
    if (chapter && saves.IsToBeContinued(*chapter, last)) {
        place.IsAllRead = true;
        return stayIn(chapter);
    }
    Shared<ChapterModel> next;
    if (!chapter) {
        const auto behind = saves.FindBehindOthers(place.Unknown);
        next = behind.Chapter;
        if (next && (behind.IsAmidIt || saves.MayBeGoneOne(*next, saves.AreNumberedAlike(place.Unknown))))
            chapter = next;
    }
    if (chapter)
        next = saves.FindUnread(savedId, chapter->order + 1, chapter.get(), place.Unknown);
    const bool isOut = next && IsOpen(*next, settings);
    if (isOut && !*next->slides)
        place.Unknown.push_back(next);
    // A part of it, which stands in another one now.
    if (isOut && (slotsService.HasRegisteredChapter(slot, next->id) || saves.IsPaid(*next, place.Unknown))) {
        place.IsBegun = place.IsReadOn = true;
        return stayIn(next);
    }
    place.IsAllRead = !isOut;
    stayIn(chapter ? chapter : remember());
    if (isOut)
        place.Next = next;
    return place;
}

Shared<ChapterModel> FindRestart(const Chapters& chapters, const ISlotsService& slotsService, StorySlot slot,
    const Shared<ChapterModel>& chapter, Chapters& unknown)
{
    const auto listed = FindChapter(chapters, &ChapterModel::id, chapter->ContentId());
    if (!listed || slotsService.GetLastChapter(slot) == 0)
        return chapter;
    return KnownAs(SavedPlaces(chapters, {}, slotsService, slot).FindBeginning(listed, unknown), listed);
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
