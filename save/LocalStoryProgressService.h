/*
 * Declares the device's own record of where each slot was left, which is read anew for each
 * player. Whoever asks has to name the chapter as well as the slot, as a slot holds the place of
 * one chapter only.
 */
#pragma once

#include "platform/FrameLoop.h"
#include "platform/Json.h"
#include "save/ILocalStoryProgressService.h"
#include "save/IPlayerMemory.h"

namespace Code {

class ILocalSaveLoad;

class LocalStoryProgressService : public ILocalStoryProgressService, public IPlayerMemory
{
public:
    struct LocalGameData
    {
        // The chapter that the slide belongs to; -1 after a reset.
        int ChapterId = 0;
        int SlideId = 0;
        std::optional<int> LastSlideWithZoom;
    };

    void Construct(ILocalSaveLoad& device) { _device = &device; }
    void BeginPlayer() override { LoadLocalProgress(); }

    void LoadLocalProgress() override;
    void SaveLocalProgress() override;
    void ClearProgress() override;

    void AddCurrentSlide(StorySlot slot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom) override;
    std::optional<int> GetCurrentSlide(StorySlot slot, int chapterId) const override;
    std::optional<int> GetLastSlideWithZoom(StorySlot slot, int chapterId) const override;
    void ResetLocalProgressToChapter(StorySlot slot) override;

private:
    // Points into _progress, so it mustn't be kept across a change of the map. Null when the
    // slot's record is of another chapter.
    const LocalGameData* Find(StorySlot slot, int chapterId) const;
    void Changed();

    ILocalSaveLoad* _device = nullptr;
    OrderedMap<int, OrderedMap<int, LocalGameData>> _progress; // by story and slot
    // Empty until the first write, which therefore never has to wait.
    std::optional<Seconds> _lastSave;
};

} // namespace Code
