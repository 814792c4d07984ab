#pragma once

#include "save/ChapterPlace.h"
#include "save/StoriesProgress.h"

#include <set>

namespace Code {

class IChapterDataManager;
class ISaverService;
class ISubscriptionsService;

// How far the stories got in each slot. See ISlotsProgress.
class SlotsProgress
{
public:
    void Construct(ISaverService& saver, IChapterDataManager& chapters, ISubscriptionsService* subscriptions);

    // Sends what the server hasn't got yet, then loads the progress from there.
    Task<> Refresh();
    // The same, unless that was done a moment ago and nothing has changed since.
    Task<> Renew();
    // See ISaverService.
    Task<> CountSlots(int storyId);
    // As of the last refresh: to be asked for anew each time.
    UserStoriesProgressCache& Stories() const;

    std::set<int> GetSavedSlots(int storyId) const; // from 1 on, also those that can't be read
    int GetOpenSlotsCount(int storyId) const;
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
    int GetNumberOfChaptersCompletedOverTime(int storyId) const;

private:
    ISaverService* _saver = nullptr;
    IChapterDataManager* _chapters = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
};

} // namespace Code
