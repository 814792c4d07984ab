#pragma once

#include "core/AppSettingsConfig.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"

namespace Code {

class ISlotsService;

// Where the reader of a save slot stands in the chapters as they are today. While somebody reads, chapters get new ids,
// are closed and withdrawn. What a slot has begun keeps the id under which it was begun: its place, its points and the
// cup that it has cost stay together, and nothing has to be moved.
struct ReadingPlace
{
    Shared<ChapterModel> Current; // begun last, else the one to begin with; empty for a story without chapters
    Shared<ChapterModel> Next;    // what is read now: Current while it isn't finished or nothing follows yet; empty
                                  // while the story can't be begun
    bool IsAllRead = false;       // of what is out
};

ReadingPlace FindReadingPlace(
    const Chapters& chapters, const ISlotsService& slotsService, StorySlot slot, const AppSettingsConfig& settings);

// One without slides counts as closed.
bool IsOpen(const ChapterModel& chapter, const AppSettingsConfig& settings);
// The same chapter for a slot that has begun it under that id.
Shared<ChapterModel> KnownAs(int savedId, const Shared<ChapterModel>& chapter);
// What comes behind a chapter for the reader of that slot, who has read none of it yet. It may still be closed.
Shared<ChapterModel> FindFollowingChapter(
    const Chapters& chapters, const ISlotsService& slotsService, StorySlot slot, const ChapterModel& chapter);
// The one before a chapter of the slot, as the slot knows it. Empty for the first one.
Shared<ChapterModel> FindChapterBefore(
    const Chapters& chapters, const ISlotsService& slotsService, StorySlot slot, const ChapterModel& chapter);

} // namespace Code
