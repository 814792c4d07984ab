#pragma once

#include "save/ChapterPlace.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"

namespace Code {

class ISlotsProgress;

bool Has(const ChapterModel& chapter, int slideId);
// As far as their slides are known. One that is closed may be a draft of the other.
bool DoShareNumbers(const ChapterModel& one, const ChapterModel& other);

// Which slides of today's chapters the reader of a slot has read and paid, by the notes of their last save. A slide
// counts in the chapter under which it was noted; in another one only if that has it no more, and never where chapters
// number their slides alike.
class ReadSlides
{
public:
    // `unknown`: chapters whose slides would tell more are added there.
    ReadSlides(const Chapters& chapters, const ISlotsProgress& slotsService, StorySlot slot, Chapters& unknown);

    std::set<int> Find(IdRows ChapterNote::* noted, const ChapterModel& chapter);
    bool CanBeIn(const ChapterModel& chapter, const ChapterNote& note) const;
    // Those that were noted there.
    std::set<int> FindPart(const ChapterNote& note, IdRows ChapterNote::* noted, const ChapterModel& chapter);
    bool IsNoted(int chapterId) const { return Note(chapterId); }
    bool HasPaidIn(int notedId, const ChapterModel& chapter);
    bool IsRead(const Shared<ChapterModel>& chapter);
    bool IsPaid(const ChapterModel& chapter);
    bool AreAllNoted(const ChapterModel& chapter) const; // as paid, while it is being read

    // False when its slides aren't known: it is one of those, then.
    bool LookInto(const Shared<ChapterModel>& chapter);

    const ChapterPlace& LastSave() const { return _last; }
    const ChapterNote& Last() const { return _last.Notes.back(); } // of what is being read, or was read last

private:
    const ChapterNote* Note(int chapterId) const;

    const Chapters& _chapters;
    Chapters& _unknown;
    ChapterPlace _last;
    bool _isAmid = false; // what is noted last
};

} // namespace Code
