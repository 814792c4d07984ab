#pragma once

#include "core/AppSettingsConfig.h"
#include "save/ChapterPlace.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"

#include <map>

namespace Code {

class ISlotsProgress;

// Where the reader of a save slot stands: on the slide of their save, in whichever chapter it is today. While somebody
// reads, chapters are renamed, closed, withdrawn, split and made one. Only where that slide is gone do ids and numbers
// help. What a slot has begun keeps the id under which it was begun: its place, its points and the cup that it has cost
// stay together, and nothing has to be moved.
struct ReadingPlace
{
    Shared<ChapterModel> Current; // in which they stand, else the one to begin with; empty for a story without chapters
    Shared<ChapterModel> Next;    // what is read now: Current while it isn't finished or nothing follows yet; empty
                                  // while the story can't be begun
    bool IsAllRead = false;       // nothing is left to read of what is published
    bool IsBegun = false;         // Next is paid, and costs no cup any more
    bool IsReadOn = false;        // the slot's last save is of a finished chapter, and goes on in Next
    // Their chapter is gone and Current stands in for it: a slide there may have the id of theirs without being it.
    bool IsElsewhere = false;
    bool IsNoted = true; // the slot's notes have all slides of Current as paid
    int ReadBefore = 0;  // the slide of Next behind which their unread part begins; 0: it is the whole chapter
    std::optional<LeftChapter> Left{}; // Next was gone while they read it, and is back: there they go on
    // Slides of Current that they have read in a finished chapter: read again, they bring no points.
    std::set<int> ReadAgain;
    // An earlier chapter is back that was gone while they read on, or has come out since: whether they read that now,
    // only the slides of the unknown ones tell.
    bool IsInDoubt = false;
    Chapters Unknown; // chapters whose slides would have to be known to be certain, the likeliest first
};

// Where each slide of a chapter leads.
using SlideLinks = std::map<int, std::vector<int>>;
// Stands in a slide's links for what isn't published yet.
constexpr int LeadsToRest = -1;
// By the chapters' ids in the content.
using ChapterLinks = std::map<int, SlideLinks>;
// The slides that lead to this one, sooner or later.
std::set<int> FindBefore(const SlideLinks& links, int slideId);

ReadingPlace FindReadingPlace(const Chapters& chapters, const ChapterLinks& links, const ISlotsProgress& slotsService,
    StorySlot slot, const AppSettingsConfig& settings);

// Whether the chapter can be read. One without slides counts as closed.
bool IsOpen(const ChapterModel& chapter, const AppSettingsConfig& settings);
// The same chapter, under the id with which a slot has begun it.
Shared<ChapterModel> KnownAs(int savedId, const Shared<ChapterModel>& chapter);
// The first chapter behind this one that the slot's reader hasn't read. It may still be closed.
Shared<ChapterModel> FindFollowingChapter(
    const Chapters& chapters, const ISlotsProgress& slotsService, StorySlot slot, const ChapterModel& chapter);
// For a restart: the chapter under the id of the first save that is given up with it. Adds to `unknown` the chapters
// whose slides would have to be known for that.
Shared<ChapterModel> FindRestart(const Chapters& chapters, const ISlotsProgress& slotsService, StorySlot slot,
    const Shared<ChapterModel>& chapter, Chapters& unknown);
// Where the reader stands after a restart from the chapter that FindRestart tells. What begins then may be another one:
// the first part of a chapter that was split, or one that has come out before it.
ReadingPlace FindPlaceAfterRestart(const Chapters& chapters, const ChapterLinks& links,
    const ISlotsProgress& slotsService, StorySlot slot, const ChapterModel& restart, const AppSettingsConfig& settings);
// The one before a chapter of the slot, as the slot knows it. Empty for the first one.
Shared<ChapterModel> FindChapterBefore(
    const Chapters& chapters, const ISlotsProgress& slotsService, StorySlot slot, const ChapterModel& chapter);

} // namespace Code
