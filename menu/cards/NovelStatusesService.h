#pragma once

#include "menu/cards/StoryCardData.h"

namespace Code {

class ChaptersModelsStorage;

// Tells how far the player got with a story in one of its slots.
class NovelStatusesService
{
public:
    void Construct(ChaptersModelsStorage& chapters) { _chapters = &chapters; }
    StoryUserStatusEnum GetStatusNovel(const StoryModel& story, StorySlot slot) const;

private:
    ChaptersModelsStorage* _chapters = nullptr;
};

} // namespace Code
