#pragma once

#include "save/StorySlot.h"

#include <map>
#include <set>

namespace Code {

struct ChoiceModel;
struct SlideModel;

// The story log: what the player has read in each save slot, kept on the device.
class IStoryChronicleService
{
public:
    virtual ~IStoryChronicleService() = default;

    // What was said, what was answered, and what was taken. A slide that is read twice is two steps. Another chapter
    // begins the slot's log anew.
    virtual void SaveReplicaData(StorySlot slot, int chapterId, const SlideModel& slide) = 0;
    virtual void SaveChoiceData(StorySlot slot, int chapterId, const SlideModel& slide, const ChoiceModel& choice) = 0;
    virtual void SaveItemChoiceData(StorySlot slot, int chapterId, const SlideModel& slide, int itemId) = 0;

    // The points that these slides have brought, by character.
    virtual std::map<int, int> GetEarned(StorySlot slot, const std::set<int>& slides) const = 0;

    virtual void ClearData(StorySlot slot) = 0;
};

} // namespace Code
