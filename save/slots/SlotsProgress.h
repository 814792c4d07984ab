#pragma once

#include "save/ISlotsService.h"

namespace Code {

class ISaverService;
class ISubscriptionsService;

// The part of the slots' service that tells how far the stories got. It asks the last refresh anew each time.
class SlotsProgress : public ISlotsService
{
public:
    int GetActiveSlotIndex(int storyId) const override;
    std::optional<StoryProgressModel> GetStoryProgress(int storyId) const override;
    OrderedMap<int, StoryProgressModel> GetStoryProgressModels(int storyId) const override;
    int GetOpenSlotsCount(int storyId) const override;
    int GetPurchasedSlotsCount(int storyId) const override;
    std::optional<int> GetSlotPrice(int storyId) const override;
    bool IsChapterDone(int storyId, int chapterId) const override;
    bool IsChapterDone(int storyId, int slot, int chapterId) const override;
    int GetLastChapter(int storyId) const override;
    int GetLastChapterInSlot(int storyId, int slot) const override;
    OrderedMap<int, int> GetLastChaptersInAllSlots(int storyId) const override;
    bool HasRegisteredChapter(int storyId, int chapterId) const override;
    int GetNumberOfChaptersCompletedOverTime(int storyId) const override;

protected:
    UserStoriesProgressCache& Progress() const;
    const StoryProgressModel* ActiveProgress(int storyId) const;
    bool IsSubscribed() const;

    // The slot of each story that this device plays since the menu opened. The server knows only one for all devices.
    std::map<int, int> _playedSlots;
    ISaverService* _saver = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
};

} // namespace Code
