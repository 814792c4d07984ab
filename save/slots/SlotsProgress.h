#pragma once

#include "save/ISlotsService.h"

namespace Code {

class ISaverService;
class ISubscriptionsService;

// The part of the slots' service that tells how far the stories got. It asks the last refresh anew each time.
class SlotsProgress : public ISlotsService
{
public:
    StorySlot GetActiveSlot(int storyId) const override;
    std::optional<StoryProgressModel> GetStoryProgress(StorySlot slot) const override;
    OrderedMap<int, StoryProgressModel> GetStoryProgressModels(int storyId) const override;
    int GetOpenSlotsCount(int storyId) const override;
    int GetPurchasedSlotsCount(int storyId) const override;
    std::optional<int> GetSlotPrice(int storyId) const override;
    bool IsChapterDone(StorySlot slot, int chapterId) const override;
    int GetLastChapter(StorySlot slot) const override;
    bool HasRegisteredChapter(StorySlot slot, int chapterId) const override;
    int GetNumberOfChaptersCompletedOverTime(StorySlot slot) const override;

protected:
    UserStoriesProgressCache& Progress() const;
    bool IsSubscribed() const;

    // The slot of each story that this device plays since the menu opened. The server knows only one for all devices.
    std::map<int, int> _playedSlots;
    ISaverService* _saver = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
};

} // namespace Code
