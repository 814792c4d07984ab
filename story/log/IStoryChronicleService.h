#pragma once

namespace Code {

struct ChoiceModel;
struct SlideModel;

// The story log: what the player has read in each save slot, kept on the device.
class IStoryChronicleService
{
public:
    virtual ~IStoryChronicleService() = default;

    // What was said, what was answered, and what was taken. Another chapter begins the slot's log anew.
    virtual void SaveReplicaData(int storyId, int slotId, int chapterId, const SlideModel& slide) = 0;
    virtual void SaveChoiceData(
        int storyId, int slotId, int chapterId, const SlideModel& slide, const ChoiceModel& choice) = 0;
    virtual void SaveItemChoiceData(int storyId, int slotId, int chapterId, const SlideModel& slide, int itemId) = 0;

    virtual void ClearData(int storyId, int slotId) = 0;
};

} // namespace Code
