#include "save/slots/SlotsProgress.h"

#include "economy/ISubscriptionsService.h"
#include "save/ISaverService.h"

namespace Code {

UserStoriesProgressCache& SlotsProgress::Progress() const
{
    return _saver->GetUserStoriesProgressData();
}

bool SlotsProgress::IsSubscribed() const
{
    return _subscriptions && _subscriptions->IsSubscriptionActive();
}

StorySlot SlotsProgress::GetActiveSlot(int storyId) const
{
    const auto played = _playedSlots.find(storyId);
    return {storyId, played != _playedSlots.end() ? played->second : Progress().GetActiveSlot(storyId)};
}

std::optional<StoryProgressModel> SlotsProgress::GetStoryProgress(StorySlot slot) const
{
    const auto* progress = Progress().Find(slot);
    return progress ? std::optional(*progress) : std::optional<StoryProgressModel>();
}

OrderedMap<int, StoryProgressModel> SlotsProgress::GetStoryProgressModels(int storyId) const
{
    const auto* story = Progress().Find(storyId);
    return story ? story->Slots : OrderedMap<int, StoryProgressModel>();
}

int SlotsProgress::GetOpenSlotsCount(int storyId) const
{
    const auto* story = Progress().Find(storyId);
    return story ? story->SlotsCount : 0;
}

// One of the open slots is the subscriber's.
int SlotsProgress::GetPurchasedSlotsCount(int storyId) const
{
    const int open = GetOpenSlotsCount(storyId);
    return open > 0 && IsSubscribed() ? open - 1 : open;
}

std::optional<int> SlotsProgress::GetSlotPrice(int storyId) const
{
    const auto* story = Progress().Find(storyId);
    const int next = GetPurchasedSlotsCount(storyId) - 1;
    if (!story || next < 0 || next >= std::ssize(story->SlotPrices))
        return {};
    return story->SlotPrices[next];
}

bool SlotsProgress::IsChapterDone(StorySlot slot, int chapterId) const
{
    const auto* progress = Progress().Find(slot);
    return progress && progress->Chapters.contains(chapterId) && progress->Chapters.at(chapterId).done;
}

int SlotsProgress::GetLastChapter(StorySlot slot) const
{
    const auto* progress = Progress().Find(slot);
    return progress && !progress->Chapters.empty() ? progress->Chapters.back().second.chapterID : 0;
}

bool SlotsProgress::HasRegisteredChapter(StorySlot slot, int chapterId) const
{
    const auto* progress = Progress().Find(slot);
    return progress && progress->Chapters.contains(chapterId);
}

int SlotsProgress::GetNumberOfChaptersCompletedOverTime(StorySlot slot) const
{
    const auto* progress = Progress().Find(slot);
    return progress ? progress->ChaptersCompletedOverTime : 0;
}

} // namespace Code
