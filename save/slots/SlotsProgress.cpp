#include "save/slots/SlotsProgress.h"

#include "economy/ISubscriptionsService.h"
#include "save/IChapterDataManager.h"
#include "save/ISaverService.h"
#include "save/ISlotsProgress.h"

namespace Code {

void SlotsProgress::Construct(ISaverService& saver, IChapterDataManager& chapters, ISubscriptionsService* subscriptions)
{
    _saver = &saver;
    _chapters = &chapters;
    _subscriptions = subscriptions;
}

Task<> SlotsProgress::Refresh()
{
    co_await _chapters->SendUnsent();
    co_await _saver->UpdateSaveData();
}

Task<> SlotsProgress::Renew()
{
    co_await _chapters->SendUnsent();
    co_await _saver->RenewSaveData();
}

Task<> SlotsProgress::CountSlots(int storyId)
{
    return _saver->CountSlots(storyId);
}

UserStoriesProgressCache& SlotsProgress::Stories() const
{
    return _saver->GetUserStoriesProgressData();
}

std::set<int> SlotsProgress::GetSavedSlots(int storyId) const
{
    const auto* story = Stories().Find(storyId);
    if (!story)
        return {};
    auto saved = story->UnreadableSlots;
    for (const auto& [index, _] : story->Slots)
        saved.insert(index);
    saved.erase(saved.begin(), saved.lower_bound(ISlotsProgress::DEFAULT_START_SLOT));
    return saved;
}

std::optional<StoryProgressModel> SlotsProgress::GetStoryProgress(StorySlot slot) const
{
    const auto* progress = Stories().Find(slot);
    return progress ? std::optional(*progress) : std::optional<StoryProgressModel>();
}

OrderedMap<int, StoryProgressModel> SlotsProgress::GetStoryProgressModels(int storyId) const
{
    const auto* story = Stories().Find(storyId);
    return story ? story->Slots : OrderedMap<int, StoryProgressModel>();
}

int SlotsProgress::GetOpenSlotsCount(int storyId) const
{
    const auto* story = Stories().Find(storyId);
    return story ? story->SlotsCount : 0;
}

bool SlotsProgress::IsSubscribed() const
{
    return _subscriptions && _subscriptions->IsSubscriptionActive();
}

// One of the open slots is the subscriber's.
int SlotsProgress::GetPurchasedSlotsCount(int storyId) const
{
    const int open = GetOpenSlotsCount(storyId);
    return open > 0 && IsSubscribed() ? open - 1 : open;
}

std::optional<int> SlotsProgress::GetSlotPrice(int storyId) const
{
    const auto* story = Stories().Find(storyId);
    const int next = GetPurchasedSlotsCount(storyId) - 1;
    if (!story || next < 0 || next >= std::ssize(story->SlotPrices))
        return {};
    return story->SlotPrices[next];
}

bool SlotsProgress::IsChapterDone(StorySlot slot, int chapterId) const
{
    const auto* progress = Stories().Find(slot);
    return progress && progress->Chapters.contains(chapterId) && progress->Chapters.at(chapterId).done;
}

int SlotsProgress::GetLastChapter(StorySlot slot) const
{
    const auto* progress = Stories().Find(slot);
    return progress && !progress->Chapters.empty() ? progress->Chapters.back().second.chapterID : 0;
}

bool SlotsProgress::HasRegisteredChapter(StorySlot slot, int chapterId) const
{
    const auto* progress = Stories().Find(slot);
    return progress && progress->Chapters.contains(chapterId);
}

// Before the chapter's save has been loaded, its place among the slot's chapters stands in for the number.
int SlotsProgress::GetChapterNumber(StorySlot slot, int chapterId) const
{
    if (const auto place = _chapters->GetChapterPlace(slot, chapterId))
        return place->Order;
    if (!HasRegisteredChapter(slot, chapterId))
        return 0;
    const auto& chapters = Stories().Find(slot)->Chapters;
    return int(chapters.find(chapterId) - chapters.begin()) + 1;
}

ChapterPlace SlotsProgress::GetChapterPlace(StorySlot slot, int chapterId) const
{
    return _chapters->GetChapterPlace(slot, chapterId).value_or(ChapterPlace());
}

int SlotsProgress::GetNumberOfChaptersCompletedOverTime(int storyId) const
{
    int most = 0;
    for (const auto& [_, progress] : GetStoryProgressModels(storyId))
        most = std::max(most, progress.ChaptersCompletedOverTime);
    return most;
}

} // namespace Code
