#pragma once

#include "save/StorySaveRecords.h"

#include <map>

namespace Code {

// One save slot as the slot strip shows it.
struct SlotViewModel
{
    int StoryId = 0;
    int SlotIndex = 0;
    int ChaptersCompleted = 0;
    int ChaptersTotal = 0;
    int CurrentChapter = 0; // its order in the story
    // What the player types; the save takes it over when it is saved.
    QString SlotName{};
    QString SlotDescription{};
    StorySave StoryModel{}; // null when the save can't be read: the slot is closed then and never written
    SlotViewState ViewState = SlotViewState::Blocked;
    bool IsResting = false; // there are more saves than open slots: it waits for one
};
using SlotViewModels = std::map<int, std::shared_ptr<SlotViewModel>>;

} // namespace Code
