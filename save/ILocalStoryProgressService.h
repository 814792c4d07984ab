#pragma once

#include "save/StorySlot.h"

#include <optional>

namespace Code {

// The slide last shown in each save slot, kept on the device: the server only learns it now and then.
class ILocalStoryProgressService
{
public:
    virtual ~ILocalStoryProgressService() = default;

    virtual void LoadLocalProgress() = 0;
    // At most every five seconds; what comes in between is written when they are over.
    virtual void SaveLocalProgress() = 0;
    virtual void ClearProgress() = 0;

    virtual void AddCurrentSlide(StorySlot slot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom) = 0;
    virtual std::optional<int> GetCurrentSlide(StorySlot slot, int chapterId) const = 0;
    virtual std::optional<int> GetLastSlideWithZoom(StorySlot slot, int chapterId) const = 0;
    virtual void ResetLocalProgressToChapter(StorySlot slot) = 0;
};

} // namespace Code
