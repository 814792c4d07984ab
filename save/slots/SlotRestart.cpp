#include "save/slots/SlotRestart.h"

#include "save/IChapterDataManager.h"
#include "save/ILocalStoryProgressService.h"
#include "save/IResetProgressService.h"
#include "save/SaveLanes.h"
#include "save/slots/ShownSlots.h"
#include "save/slots/SlotsProgress.h"
#include "save/slots/SlotsWardrobe.h"
#include "save/slots/StoryModelCache.h"
#include "story/model/IStatsCostumesService.h"

#include <ranges>

namespace Code {

void SlotRestart::Construct(SlotsProgress& progress, ShownSlots& shown, SlotsWardrobe& wardrobe, StoryModelCache& cache,
    IChapterDataManager& chapters, ILocalStoryProgressService& localProgress, IStatsCostumesService* statsCostumes,
    SaveLanes& lanes)
{
    _progress = &progress;
    _shown = &shown;
    _wardrobe = &wardrobe;
    _cache = &cache;
    _chapters = &chapters;
    _localProgress = &localProgress;
    _statsCostumes = statsCostumes;
    _lanes = &lanes;
}

void SlotRestart::ForgetLeftovers(StorySlot slot, int chapterOrder)
{
    if (IsBegunAnew(slot, chapterOrder))
        ForgetFrom(slot, chapterOrder);
    else // the studio may have renumbered what was read
        _cache->Change(slot, [&](StoryGameData& data) {
            if (data.chaptersEquippedItems)
                data.chaptersEquippedItems->ForgetFrom(slot.StoryId, chapterOrder);
        });
    ForgetLostGrants(slot);
}

// Whether the slot still tells what was worn in a chapter that is only beginning. Then the server has restarted the
// story, and the game that asked for that ended before it heard so. It means nothing where an earlier chapter had this
// number when it was read, and the studio has renumbered it since.
bool SlotRestart::IsBegunAnew(StorySlot slot, int chapterOrder)
{
    const auto save = _cache->Find(slot);
    if (!save || !save->GameData->chaptersEquippedItems)
        return false;
    const auto& worn = save->GameData->chaptersEquippedItems->Data;
    if (!worn.contains(slot.StoryId) || !worn.at(slot.StoryId).contains(chapterOrder))
        return false;
    const int last = _progress->GetLastChapter(slot);
    return last == 0 || _progress->GetChapterNumber(slot, last) < chapterOrder;
}

void SlotRestart::ForgetFrom(StorySlot slot, int chapterOrder)
{
    if (chapterOrder == 1)
        _cache->Change(slot, [](auto& data) { data.heroName = ""; });
    _wardrobe->WearAsBefore(slot, chapterOrder);
}

// Clothes bring points once in each chapter. In chapters that were given up since, perhaps on another device, they may
// do so again.
void SlotRestart::ForgetLostGrants(StorySlot slot)
{
    _cache->Change(slot, [&](StoryGameData& data) {
        if (!data.statsCostumes || !data.statsCostumes->DataByChapters)
            return;
        auto& chapters = *data.statsCostumes->DataByChapters;
        for (auto one = chapters.begin(); one != chapters.end();)
            one = _progress->HasRegisteredChapter(slot, one->first) ? std::next(one) : chapters.erase(one);
    });
}

Task<> SlotRestart::ClearStoryData(StorySlot slot)
{
    const auto shown = co_await Prepare(slot);
    co_await ResetToChapter(slot, shown, 1, 1);
}

Task<> SlotRestart::ClearToChapterData(StorySlot slot, Shared<ChapterModel> chapterModel)
{
    if (!chapterModel)
        co_return;
    const auto shown = co_await Prepare(slot);
    // Whoever goes back to today's first chapter begins the whole story anew.
    const int order = chapterModel->order;
    const bool isSaved = order > 1 && _progress->HasRegisteredChapter(slot, chapterModel->id);
    const auto saved = isSaved ? co_await FindPlaceToReset(slot, chapterModel->id) : std::nullopt;
    co_await ResetToChapter(slot, shown, saved ? saved->Order : order, saved ? saved->SavedAs : order);
}

// The page may have stood open for long, so all is asked for anew before anything goes.
Task<SlotRestart::Shown> SlotRestart::Prepare(StorySlot slot)
{
    const Shown shown{_progress->GetLastChapter(slot), _lanes->Visit()};
    // Everybody will wear again what they wore before the chapter, perhaps on another device.
    const auto save = _cache->LoadOrAdd(slot);
    const auto isOpen = _shown->IsStillOpen(slot);
    co_await _lanes->WhileAnswered(Settled(isOpen));
    if (!isOpen.IsDone() || isOpen.IsFailed())
        throw NeverSent("nobody knows whether the save rests");
    if (!isOpen.Result())
        throw SaveRests("the save rests");
    co_await _lanes->WhileAnswered(save);
    _cache->Get(slot); // throws while it can't be loaded
    co_return shown;
}

// Older games saved a chapter under the number that it had that day, also when the one before it had been saved under
// the same. The server would forget both.
Task<std::optional<ChapterPlace>> SlotRestart::FindPlaceToReset(StorySlot slot, int chapterId)
{
    const auto& begun = _progress->Stories().Find(slot)->Chapters;
    const auto own = begun.find(chapterId);
    const bool isLast = std::next(own) == begun.end();
    std::vector<int> chapters{chapterId};
    if (isLast && own != begun.begin())
        chapters.push_back(std::prev(own)->first);
    co_await LoadNumbers(slot, chapters);
    auto place = _chapters->GetChapterPlace(slot, chapterId);
    const auto before = _chapters->GetChapterPlace(slot, chapters.back());
    if (chapters.size() > 1 && place && before && before->SavedAs >= place->SavedAs)
        place->SavedAs = co_await _chapters->SaveAbove(slot, before->SavedAs);
    co_return place;
}

Task<> SlotRestart::LoadNumbers(StorySlot slot, std::vector<int> chapterIds)
{
    const auto loading = _chapters->LoadPlaces(slot, std::move(chapterIds));
    co_await _lanes->WhileAnswered(loading);
    if (!loading.IsDone())
        throw SaveError("the chapters' saves can't be read");
    co_await loading;
}

// What clothes have brought is noted by chapter, and cleared by the chapters' numbers. The server forgets those
// together with the chapters, so they are loaded before.
Task<> SlotRestart::LoadNumbersOfGrants(StorySlot slot)
{
    std::vector<int> chapters;
    if (const auto& granted = _cache->Find(slot)->GameData->statsCostumes; granted && granted->DataByChapters)
        std::ranges::copy(*granted->DataByChapters | std::views::keys, std::back_inserter(chapters));
    std::erase_if(chapters, [&](int id) { return !_progress->HasRegisteredChapter(slot, id); });
    return LoadNumbers(slot, std::move(chapters));
}

// The server's chapters first. At its answer all that belongs to them goes from the device in one step: a game that
// ends on the way leaves no half of a restart.
Task<> SlotRestart::ResetToChapter(StorySlot slot, Shown shown, int order, int savedAs)
{
    const auto player = _lanes->Player();
    if (savedAs > 1)
        co_await LoadNumbersOfGrants(slot);
    // The player gives up the chapters that they were shown, whichever device has read them. If there are more by now,
    // they have to decide anew.
    const auto last = co_await _chapters->GetRemoteChapterProgress(slot);
    if (shown.Visit.stop_requested())
        throw NeverSent("the player was away since the restart was asked for");
    if (last && last->ChapterId != shown.Chapter)
        throw ReadOnElsewhere("another device has gone on to the next chapter since the restart was asked for");
    co_await _chapters->ResetChapterData(slot, savedAs);
    ThrowIfStopped(player);
    ForgetFrom(slot, order);
    _localProgress->ResetLocalProgressToChapter(slot);
    std::vector<Task<>> rest;
    if (_statsCostumes)
        rest.push_back(_statsCostumes->ClearDataForStory(slot, savedAs));
    rest.push_back(_cache->Save(slot));
    rest.push_back(_progress->Refresh());
    co_await WhenAll(std::move(rest));
    if (_progress->GetLastChapter(slot) != 0) // what is the last save now tells where the story goes on
        co_await _lanes->WhileAnswered(Settled(_shown->LoadSlot(slot)));
    _shown->Learned(slot.StoryId); // to a menu that was opened meanwhile
}

} // namespace Code
