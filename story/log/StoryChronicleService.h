#pragma once

#include "platform/Json.h"
#include "save/IPlayerMemory.h"
#include "story/log/IStoryChronicleService.h"

namespace Code {

class ILocalSaveLoad;

// A slide as it was read once, and how it was left.
struct ChoiceData
{
    int Slide = 0;
    std::optional<std::vector<int>> AllChoiceIds{}; // what was offered; absent when something was only said
    int SlideId = 0;                                // what was taken of it; else the slide itself; 0: not answered yet
    int Next = 0;                                   // where that has led; 0: the reader is still there
    std::map<int, int> Earned{};                    // the points that leaving it has brought, by character
};
// The log of a save slot: never more than one chapter.
struct ChapterSlidesChoicesData
{
    int chapterId = -1; // as the saves know it
    std::vector<ChoiceData> steps;
};

// Keeps the log on the device. When another player comes, it goes on with theirs.
class StoryChronicleService : public IStoryChronicleService, public IPlayerMemory
{
public:
    void Construct(ILocalSaveLoad& device) { _device = &device; }
    void BeginPlayer() override;

    void SaveReplicaData(StorySlot slot, int chapterId, const SlideModel& slide) override;
    void SaveChoiceData(StorySlot slot, int chapterId, const SlideModel& slide, const ChoiceModel& choice) override;
    void SaveItemChoiceData(StorySlot slot, int chapterId, const SlideModel& slide, int itemId) override;
    std::map<int, int> GetEarned(StorySlot slot, const std::set<int>& slides) const override;
    void ClearData(StorySlot slot) override;

    // The reader is on that slide now.
    void SavePlace(StorySlot slot, int chapterId, int slideId);
    // The reader leaves a slide for another one, which has brought these points.
    void SaveStep(StorySlot slot, int chapterId, int slideId, int nextSlideId, std::map<int, int> earned);
    // Replaces all steps, when the studio has taken out slides on the reader's way.
    void SetWay(StorySlot slot, std::vector<ChoiceData> steps);

    // What was read, and answered. Empty when nothing of that chapter was read here.
    std::vector<ChoiceData> GetCache(StorySlot slot, int chapterId) const;
    // The steps that have led to that slide. If the reader came there on another device, the last one leads to another
    // slide.
    std::vector<ChoiceData> GetWayTo(StorySlot slot, int slideId) const;

private:
    const ChapterSlidesChoicesData* Find(StorySlot slot) const;
    ChoiceData& StepAt(StorySlot slot, int chapterId, int slideId);
    void Keep();

    ILocalSaveLoad* _device = nullptr;
    OrderedMap<int, OrderedMap<int, ChapterSlidesChoicesData>> _stories; // by their slots
};

} // namespace Code
