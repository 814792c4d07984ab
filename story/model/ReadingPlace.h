#pragma once

#include "core/AppSettingsConfig.h"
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
    bool IsAllRead = false;       // of what is out
    bool IsBegun = false;         // Next has had its cup
    bool IsReadOn = false;        // the slot's last save has ended, and goes on in Next
    bool IsElsewhere = false;     // Current stands in the place of theirs: a slide there may have their slide's number
    bool IsNoted = true;          // the slot's notes have all slides of Current as paid
    int ReadBefore = 0;           // the slide of Next with which the chapter before ended: theirs begins behind it
    std::set<int> ReadAgain;      // slides of Current that belonged to a finished chapter: nothing counts there
    Chapters Unknown;             // whose slides would tell it for certain, the likeliest first
};

// Where each slide of a chapter leads.
using SlideLinks = std::map<int, std::vector<int>>;
// To what isn't published yet.
constexpr int LeadsToRest = -1;
// By the chapters' ids in the content.
using ChapterLinks = std::map<int, SlideLinks>;

ReadingPlace FindReadingPlace(const Chapters& chapters, const ChapterLinks& links, const ISlotsProgress& slotsService,
    StorySlot slot, const AppSettingsConfig& settings);

// One without slides counts as closed.
bool IsOpen(const ChapterModel& chapter, const AppSettingsConfig& settings);
// The same chapter for a slot that has begun it under that id.
Shared<ChapterModel> KnownAs(int savedId, const Shared<ChapterModel>& chapter);
// What comes behind a chapter for the reader of that slot, who has read none of it yet. It may still be closed.
Shared<ChapterModel> FindFollowingChapter(
    const Chapters& chapters, const ISlotsProgress& slotsService, StorySlot slot, const ChapterModel& chapter);
// A chapter that is to be begun anew, known as the first save that is given up with it. `unknown`: as above.
Shared<ChapterModel> FindRestart(const Chapters& chapters, const ISlotsProgress& slotsService, StorySlot slot,
    const Shared<ChapterModel>& chapter, Chapters& unknown);
// The one before a chapter of the slot, as the slot knows it. Empty for the first one.
Shared<ChapterModel> FindChapterBefore(
    const Chapters& chapters, const ISlotsProgress& slotsService, StorySlot slot, const ChapterModel& chapter);

} // namespace Code
