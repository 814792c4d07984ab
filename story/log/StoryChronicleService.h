#pragma once

#include "platform/Json.h"
#include "save/IPlayerMemory.h"
#include "story/log/IStoryChronicleService.h"

namespace Code {

class ILocalSaveLoad;

// What was recorded of one slide.
struct ChoiceData
{
    std::optional<std::vector<int>> AllChoiceIds; // what was offered; absent when something was only said
    int SlideId = 0;                              // what was taken of it; else the slide itself
};
// The log of a save slot: never more than one chapter.
struct ChapterSlidesChoicesData
{
    int chapterId = -1;
    OrderedMap<int, ChoiceData> slidesChoices; // in the order in which they were read
};

// It begins with what the device keeps of a player whenever another one comes.
class StoryChronicleService : public IStoryChronicleService, public IPlayerMemory
{
public:
    void Construct(ILocalSaveLoad& device) { _device = &device; }
    void BeginPlayer() override;

    void SaveReplicaData(StorySlot slot, int chapterId, const SlideModel& slide) override;
    void SaveChoiceData(StorySlot slot, int chapterId, const SlideModel& slide, const ChoiceModel& choice) override;
    void SaveItemChoiceData(StorySlot slot, int chapterId, const SlideModel& slide, int itemId) override;
    void ClearData(StorySlot slot) override;

    // Empty when nothing of that chapter was read here.
    OrderedMap<int, ChoiceData> GetCache(StorySlot slot, int chapterId) const;

private:
    void Record(StorySlot slot, int chapterId, int slideId, ChoiceData data);
    void Keep();

    ILocalSaveLoad* _device = nullptr;
    OrderedMap<int, OrderedMap<int, ChapterSlidesChoicesData>> _stories; // by their slots
};

} // namespace Code
