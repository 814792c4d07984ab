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
    std::map<int, int> Earned{};                  // the points that leaving it has brought, by character
};
// The log of a save slot: never more than one chapter.
struct ChapterSlidesChoicesData
{
    int chapterId = -1;
    OrderedMap<int, ChoiceData> slidesChoices; // in the order in which they were read
    int place = 0;                             // the slide to which they have led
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

    // The reader stands there now. The chapter may have another id since they came there.
    void SavePlace(StorySlot slot, int chapterId, int slideId);
    void SaveEarned(StorySlot slot, int chapterId, int slideId, const std::map<int, int>& points);
    // What follows in the log is void.
    void ForgetAfter(StorySlot slot, int slideId);

    // Empty when nothing of that chapter was read here.
    OrderedMap<int, ChoiceData> GetCache(StorySlot slot, int chapterId) const;
    // Also when the reader has come to that slide elsewhere.
    OrderedMap<int, ChoiceData> GetWayTo(StorySlot slot, int chapterId, int slideId) const;

private:
    const ChapterSlidesChoicesData* Find(StorySlot slot, int chapterId) const;
    ChapterSlidesChoicesData& LogOf(StorySlot slot, int chapterId);
    void Record(StorySlot slot, int chapterId, int slideId, ChoiceData data);
    void Keep();

    ILocalSaveLoad* _device = nullptr;
    OrderedMap<int, OrderedMap<int, ChapterSlidesChoicesData>> _stories; // by their slots
};

} // namespace Code
