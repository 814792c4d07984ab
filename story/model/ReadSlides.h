#pragma once

#include "save/ChapterPlace.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"

namespace Code {

class ISlotsProgress;

bool Has(const ChapterModel& chapter, int slideId);
// Whether two chapters have slides with the same ids, as far as their slides are known. A closed chapter doesn't count:
// it may be a draft of the other one.
bool DoShareNumbers(const ChapterModel& one, const ChapterModel& other);

// Which slides of today's chapters the reader of a slot has read and paid. The notes in their last save name slides by
// the chapter in which they were read. A slide that the studio has moved to another chapter since counts there, unless
// the story uses the same slide ids in several chapters: then nobody can tell whether it was moved.
class ReadSlides
{
public:
    // Adds to `unknown` the chapters of which the slides aren't known, but would tell more.
    ReadSlides(const Chapters& chapters, const ISlotsProgress& slotsService, StorySlot slot, Chapters& unknown);

    std::set<int> Find(IdRows ChapterNote::* noted, const ChapterModel& chapter);
    bool CanBeIn(const ChapterModel& chapter, const ChapterNote& note) const;
    // The slides of the chapter that this one note has.
    std::set<int> FindPart(const ChapterNote& note, IdRows ChapterNote::* noted, const ChapterModel& chapter);
    bool IsNoted(int chapterId) const { return Note(chapterId); }
    bool HasPaidIn(int notedId, const ChapterModel& chapter);
    bool IsRead(const Shared<ChapterModel>& chapter);
    // Where the reader goes on in a chapter that was gone while they read it. Nothing for any other one, and when they
    // have read of it in another chapter since.
    std::optional<LeftChapter> FindLeft(const Shared<ChapterModel>& chapter);
    bool IsPaid(const ChapterModel& chapter);
    // Whether the notes have each slide of what is being read as paid.
    bool AreAllNoted(const ChapterModel& chapter) const;

    // False when the chapter's slides aren't known: then it is added to `unknown`.
    bool LookInto(const Shared<ChapterModel>& chapter);
    // The same where they decide whether the reader goes on in this chapter instead of another one.
    bool CanDecide(const Shared<ChapterModel>& chapter);
    bool IsInDoubt() const { return _isInDoubt; }

    const ChapterPlace& LastSave() const { return _last; }
    // The note of the chapter that is being read, or was read last.
    const ChapterNote& Last() const { return _last.Notes.back(); }

private:
    const ChapterNote* Note(int chapterId) const;

    const Chapters& _chapters;
    Chapters& _unknown;
    ChapterPlace _last;
    bool _isInDoubt = false;
    bool _isAmid = false; // the reader is in the middle of the chapter that was noted last
};

} // namespace Code
