#pragma once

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

    virtual void AddCurrentSlide(
        int storyId, int activeSlot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom) = 0;
    virtual std::optional<int> GetCurrentSlide(int storyId, int activeSlot, int chapterId) const = 0;
    virtual std::optional<int> GetLastSlideWithZoom(int storyId, int activeSlot, int chapterId) const = 0;
    virtual void ResetLocalProgressToChapter(int storyId, int activeSlot) = 0;
};

} // namespace Code
