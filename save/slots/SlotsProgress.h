#pragma once

#include "save/ChapterPlace.h"
#include "save/IPlayerMemory.h"
#include "save/StoriesProgress.h"

#include <map>

namespace Code {

class IChapterDataManager;
class ISaverService;
class ISubscriptionsService;
class StoryModelCache;

// How far the stories got in each slot, and which slot of each this device plays. See ISlotsProgress.
class SlotsProgress : public IPlayerMemory
{
public:
    void Construct(ISaverService& saver, IChapterDataManager& chapters, ISubscriptionsService* subscriptions,
        StoryModelCache& saves);
    void BeginPlayer() override { ForgetPlayedSlots(); }

    // Sends what the server hasn't got yet, then loads the progress from there.
    Task<> Refresh();
    // The same, unless that was done a moment ago and nothing has changed since.
    Task<> Renew();
    // See ISaverService.
    Task<> CountSlots(int storyId);
    // As of the last refresh: to be asked for anew each time.
    UserStoriesProgressCache& Stories() const;

    void Play(StorySlot slot) { _playedSlots[slot.StoryId] = slot.Index; }
    void ForgetPlayedSlots() { _playedSlots.clear(); }
    StorySlot GetActiveSlot(int storyId) const; // which may rest: see ShownSlots

    int GetOpenSlotsCount(int storyId) const;
    // The subscription has changed since the server was asked how many are open.
    bool IsCountOutdated() const { return _isCountOutdated; }
    void OutdateCount();
    bool IsSubscribed() const;
    int GetPurchasedSlotsCount(int storyId) const;
    std::optional<int> GetSlotPrice(int storyId) const;

    std::optional<StoryProgressModel> GetStoryProgress(StorySlot slot) const;
    OrderedMap<int, StoryProgressModel> GetStoryProgressModels(int storyId) const;
    bool IsChapterDone(StorySlot slot, int chapterId) const;
    int GetLastChapter(StorySlot slot) const;
    bool HasRegisteredChapter(StorySlot slot, int chapterId) const;
    int GetChapterNumber(StorySlot slot, int chapterId) const;
    ChapterPlace GetChapterPlace(StorySlot slot, int chapterId) const;
    int GetNumberOfChaptersCompletedOverTime(StorySlot slot) const;

private:
    ISaverService* _saver = nullptr;
    IChapterDataManager* _chapters = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
    StoryModelCache* _saves = nullptr;
    std::map<int, int> _playedSlots; // by story, since the menu opened; the server knows only one for all devices
    bool _isCountOutdated = false;
};

} // namespace Code
