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

    // The device's slide only counts while the server stands where this device has left it. Otherwise the player has
    // read on elsewhere, or the game ended before the device could write: the server's slide counts then.
    virtual void SlideIsSaved(int storyId, int slot, int chapterId, int slideId) = 0; // to be sent
    virtual void SlideIsOnServer(int storyId, int slot, int chapterId, int slideId) = 0;
    // Whether the server stands there because of this device; 0 and 0 when it has no save.
    virtual bool HasLeftServerAt(int storyId, int slot, int chapterId, int slideId) = 0;
    // The story is opened anew, from what the server names.
    virtual void GoOnFromServer(int storyId, int slot, int chapterId, int slideId) = 0;
};

} // namespace Code
