#include "save/slots/SlotsService.h"

#include "economy/ISubscriptionsService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "save/IChapterDataManager.h"
#include "save/ILocalStoryProgressService.h"
#include "save/ISaverService.h"
#include "save/SaveError.h"
#include "save/SaveLanes.h"
#include "save/slots/StoryModelCache.h"
#include "story/gameplay/IRelationController.h"
#include "story/model/IStatsCostumesService.h"

#include <ranges>

namespace Code {

namespace {

constexpr Seconds PatienceForSave = 10s; // the player waits for the restart

}

void SlotsService::Construct(ISaverService& saver, IChapterDataManager& chapters, IRelationController& relations,
    SlotPurchaseService& purchases, ISubscriptionsService* subscriptions, ILocalStoryProgressService& localProgress,
    StoryModelCache& cache, SaveLanes& lanes, IStatsCostumesService* statsCostumes)
{
    _saver = &saver;
    _chapters = &chapters;
    _relations = &relations;
    _purchases = &purchases;
    _subscriptions = subscriptions;
    _localProgress = &localProgress;
    _cache = &cache;
    _lanes = &lanes;
    _statsCostumes = statsCostumes;
}

void SlotsService::Initialize()
{
    if (_subscriptions)
        _statusChanges = _subscriptions->SubscriptionStatus().Watch([this](bool) { ClearSlotViewModelsCache(); });
}

void SlotsService::BeginPlayer()
{
    DeleteStoryDataLocalSaved();
    _playedSlots.clear();
    _purchaseOfStory.clear();
    _builds.clear();
    _equipping.clear();
    _registration.reset();
    _readingBefore.reset();
}

void SlotsService::RequireChange(StorySlot slot, const std::function<void(StoryGameData&)>& change)
{
    if (!_cache->Change(slot, change))
        throw NoActiveSlot(slot);
}

void SlotsService::RequireProgress(StorySlot slot) const
{
    if (!Progress().Find(slot) && !_cache->Find(slot)) // the server may have refused a new one
        throw NoActiveSlot(slot);
}

std::optional<std::vector<int>> SlotsService::GetWardrobeCharactersOrder(StorySlot slot)
{
    return DataOf(slot).wardrobeCharactersOrder;
}

std::optional<ChaptersEquippedItemsData> SlotsService::GetChaptersEquippedItemsData(StorySlot slot)
{
    return DataOf(slot).chaptersEquippedItems;
}

void SlotsService::SetChaptersEquippedItemsData(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems)
{
    if (_cache->Change(slot, [&](auto& data) { data.chaptersEquippedItems = chaptersEquippedItems; }))
        return;
    const auto equipping = LoadAndEquip(slot, std::move(chaptersEquippedItems));
    _equipping.insert_or_assign(slot, equipping);
    Forget(equipping);
}

Task<> SlotsService::LoadAndEquip(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems)
{
    if (!co_await LoadStoryModelAsync(slot))
        CreateNewSlotViewModel(slot, slot.Index);
    _cache->Change(slot, [&](auto& data) { data.chaptersEquippedItems = chaptersEquippedItems; });
}

void SlotsService::SaveSlide(
    StorySlot slot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom, bool needLocalSave)
{
    _localProgress->AddCurrentSlide(slot, chapterId, slideId, lastSlideWithZoom);
    Progress().SetSlide(slot, chapterId, slideId);
    if (needLocalSave)
        _localProgress->SaveLocalProgress();
}

int SlotsService::GetLastSavedSlide(StorySlot slot, int chapterId) const
{
    const auto slide = _localProgress->GetCurrentSlide(slot, chapterId);
    return slide ? *slide : _relations->GetLastSaveSlideId(slot, chapterId);
}

std::optional<int> SlotsService::GetLastSlideWithZoom(StorySlot slot, int chapterId) const
{
    return _localProgress->GetLastSlideWithZoom(slot, chapterId);
}

Task<> SlotsService::UntilRegistered()
{
    if (_registration)
        co_await IsCancelled(*_registration);
}

Task<Optional<StorySave>> SlotsService::LoadUserStoryGameDataAsync(StorySlot slot)
{
    co_await UntilRegistered();
    if (!Progress().Find(slot))
        co_return Optional<StorySave>();
    co_await _cache->Load(slot, std::nullopt);
    const auto save = _cache->Find(slot); // also one that the server has refused
    co_return save ? Optional(save) : Optional<StorySave>();
}

Task<> SlotsService::SaveSlot(StorySlot slot)
{
    if (const auto equipping = _equipping.extract(slot))
        co_await equipping.mapped();
    if (!_cache->Find(slot))
        throw NoActiveSlot(slot);
    co_await _cache->Save(slot);
}

// Both at once: the device keeps what is on its way, and neither waits for the other there.
Task<> SlotsService::SaveStoryAndGameData(StorySlot slot)
{
    const auto saving = SaveSlot(slot);
    if (saving.IsFailed())
        co_await saving;
    co_await WhenAll(std::vector{saving, _saver->SaveGameData()});
}

Task<> SlotsService::SaveStoryData(std::shared_ptr<SlotViewModel> model)
{
    const StorySlot slot{model->StoryId, model->SlotIndex};
    const auto rename = [&](StoryGameData& data) {
        data.slotMetaData->Name = model->SlotName;
        data.slotMetaData->Description = model->SlotDescription;
    };
    if (model->StoryModel && _cache->Change(slot, rename))
        co_await _cache->Save(slot);
}

Task<> SlotsService::SaveHeroNameAsync(StorySlot slot, QString name)
{
    RequireChange(slot, [&](auto& data) { data.heroName = name; });
    co_await SaveSlot(slot);
}

Task<> SlotsService::SaveStatsDataForStoryAsync(StorySlot slot, StatsCostumesDataChapters statsCostumeData)
{
    RequireChange(slot, [&](auto& data) { data.statsCostumes = statsCostumeData; });
    co_await SaveSlot(slot);
}

Task<> SlotsService::SaveWardrobeCharactersOrder(StorySlot slot, std::vector<int> saveData)
{
    RequireChange(slot, [&](auto& data) { data.wardrobeCharactersOrder = saveData; });
    co_await SaveStoryAndGameData(slot);
}

Task<> SlotsService::SaveChaptersEquippedItemsData(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems)
{
    SetChaptersEquippedItemsData(slot, std::move(chaptersEquippedItems));
    co_await SaveStoryAndGameData(slot);
}

void SlotsService::ReadForNewChapter(StorySlot slot)
{
    _readingBefore = ReadBeforeChapter(slot);
}

Task<SlotsService::BeforeChapter> SlotsService::ReadBeforeChapter(StorySlot slot)
{
    const auto player = _lanes->Player();
    const auto askedAt = FrameLoop::Current().RealTime();
    // Opening the story has read no save where none is listed: this device would go by what has been forgotten since.
    const bool isNew = GetLastChapter(slot) == 0;
    const auto reading =
        isNew ? _chapters->GetRemoteChapterProgress(slot) : Finished(std::optional<ChapterProgressData>());
    co_await Refresh();
    auto last = co_await reading;
    if (!isNew && GetLastChapter(slot) == 0)
        last = co_await _chapters->GetRemoteChapterProgress(slot);
    ThrowIfStopped(player);
    // Where no save is listed, the slot's own reading tells that, too, and it is the newer one.
    co_return BeforeChapter{slot, GetLastChapter(slot) == 0 ? _chapters->ReadAt(slot) : askedAt, last.has_value()};
}

// What was read ahead counts once.
Task<SlotsService::BeforeChapter> SlotsService::TakeReadingBefore(StorySlot slot)
{
    const auto player = _lanes->Player();
    if (const auto ahead = std::exchange(_readingBefore, std::nullopt)) {
        co_await Settled(*ahead);
        ThrowIfStopped(player);
        if (!ahead->IsFailed() && ahead->Result().Slot == slot && _lanes->MayGoBy(ahead->Result().AskedAt))
            co_return ahead->Result();
    }
    co_return co_await ReadBeforeChapter(slot);
}

Task<ChapterSaveResult> SlotsService::SaveNewChapterAsync(
    StorySlot slot, Shared<ChapterModel> currentChapter, Shared<ChapterModel> previousChapter, int slideId)
{
    const TaskSource<> registration; // ends on every way out
    _registration = registration.GetTask();
    const auto before = co_await TakeReadingBefore(slot);
    if (HasRegisteredChapter(slot, currentChapter->id)) // meanwhile, here or on another device
        co_return _relations->GetAllCharactersRelations(slot, currentChapter->id) ? ChapterSaveResult::Taken
                                                                                  : ChapterSaveResult::ReadOnElsewhere;
    if (before.IsBegunElsewhere)
        co_return ChapterSaveResult::ReadOnElsewhere;
    if (GetLastChapter(slot) == 0 && previousChapter) // so there are no points, either
        _relations->AddChapterRelations(slot, previousChapter->id, {});
    if (IsBegunAnew(slot, currentChapter->order))
        ForgetFrom(slot, currentChapter->order);
    else // the studio may have renumbered what was read
        _cache->Change(slot, [&](StoryGameData& data) {
            if (data.chaptersEquippedItems)
                data.chaptersEquippedItems->ForgetFrom(slot.StoryId, currentChapter->order);
        });
    ForgetLostGrants(slot);
    const auto result = co_await _chapters->SaveNewChapter(slot, currentChapter, previousChapter, slideId);
    if (result != ChapterSaveResult::ReadOnElsewhere)
        Progress().SetChapter(slot, {currentChapter->id, slideId, false});
    co_return result;
}

// The server has restarted it, and the game that asked for that ended before it heard so: the save still tells what was
// worn in it. Unless the chapter before had that number when it was read, and the studio has renumbered it since.
bool SlotsService::IsBegunAnew(StorySlot slot, int chapterOrder)
{
    const auto save = _cache->Find(slot);
    if (!save || !save->GameData->chaptersEquippedItems)
        return false;
    const auto& worn = save->GameData->chaptersEquippedItems->Data;
    if (!worn.contains(slot.StoryId) || !worn.at(slot.StoryId).contains(chapterOrder))
        return false;
    const int last = GetLastChapter(slot);
    return last == 0 || GetChapterNumber(slot, last) < chapterOrder;
}

void SlotsService::ForgetFrom(StorySlot slot, int chapterOrder)
{
    if (chapterOrder == 1)
        RequireChange(slot, [](auto& data) { data.heroName = ""; });
    WearAsBefore(slot, chapterOrder);
}

// What clothes have brought in chapters that were forgotten since, perhaps on another device, they bring again.
void SlotsService::ForgetLostGrants(StorySlot slot)
{
    _cache->Change(slot, [&](StoryGameData& data) {
        if (!data.statsCostumes || !data.statsCostumes->DataByChapters)
            return;
        auto& chapters = *data.statsCostumes->DataByChapters;
        for (auto one = chapters.begin(); one != chapters.end();)
            one = HasRegisteredChapter(slot, one->first) ? std::next(one) : chapters.erase(one);
    });
}

Task<ChapterSaveResult> SlotsService::SaveCurrentChapterAsync(
    StorySlot slot, Shared<ChapterModel> chapterModel, int currentChoiceSlide)
{
    RequireProgress(slot);
    Progress().SetChapter(slot, {chapterModel->id, currentChoiceSlide, false});
    co_return co_await _chapters->SaveCurrentChapter(slot, chapterModel, currentChoiceSlide, true);
}

Task<ChapterSaveResult> SlotsService::SaveLastChapterAsync(
    StorySlot slot, Shared<ChapterModel> currentModel, int slideId, bool isPaid)
{
    RequireProgress(slot);
    Progress().SetChapter(slot, {currentModel->id, slideId, true}); // the menu may open before the server has it
    co_return co_await _chapters->SaveLastChapter(slot, currentModel, slideId, isPaid);
}

Task<std::optional<ChapterRelations>> SlotsService::LoadRemoteChapterDataById(StorySlot slot, int chapterId)
{
    RequireProgress(slot);
    co_return co_await _chapters->LoadRemoteChapterDataById(slot, chapterId);
}

Task<> SlotsService::ApplyRelationOperationToCharacterAsync(StorySlot slot, Shared<ChapterModel> chapterModel,
    int currentChoiceSlide, int charId, QString charName, int points, RelationOperation operation, bool needSave,
    IChangeStatPopup* storyScreen)
{
    RequireProgress(slot);
    co_await _chapters->ReadRelations(slot, chapterModel->id);
    co_await _relations->ApplyRelationOperationToCharacter(
        slot, chapterModel, currentChoiceSlide, charId, charName, points, operation, needSave, storyScreen);
}

Task<> SlotsService::AddRelationProgressAsync(std::vector<StorySlot> slots_, Code::Progress progress)
{
    co_await UntilRegistered();
    auto missing = co_await ReadRelations(slots_, progress);
    if (!missing.Outdated.empty()) {
        co_await OrLogged(Refresh()); // it may be another story's
        missing = co_await ReadRelations(slots_, progress);
    }
    auto& all = missing.NotRead;
    std::ranges::copy(missing.Outdated, std::back_inserter(all));
    if (!all.empty())
        throw RelationsNotRead(std::move(all));
}

Task<SlotsService::MissingRelations> SlotsService::ReadRelations(std::vector<StorySlot> slots_, Code::Progress progress)
{
    std::vector<StoryProgressModel> stories;
    for (const auto& slot : slots_)
        if (const auto* story = Progress().Find(slot))
            stories.push_back(*story);
        else
            stories.push_back({.StoryId = slot.StoryId, .SaveSlot = slot.Index});
    // Also without any: the points of another slot would stay.
    MissingRelations missing;
    try {
        co_await _relations->LoadRelationProgress(std::move(stories), progress);
    } catch (const RelationsNotRead& error) {
        missing.NotRead = error.storyIds;
    }
    Report(progress, 1);
    co_await NextFrame();
    for (const auto& slot : slots_) {
        const int last = GetLastChapter(slot);
        const bool isRead = std::ranges::find(missing.NotRead, slot.StoryId) == missing.NotRead.end();
        if (isRead && last != 0 && !_relations->GetAllCharactersRelations(slot, last))
            missing.Outdated.push_back(slot.StoryId);
    }
    co_return missing;
}

Task<> SlotsService::ClearStoryData(StorySlot slot)
{
    return ResetToChapter(slot, 1, 1);
}

Task<> SlotsService::ClearToChapterData(StorySlot slot, Shared<ChapterModel> chapterModel)
{
    if (!chapterModel)
        co_return;
    // The first of today's begins the story anew.
    const int order = chapterModel->order;
    const bool isSaved = order > 1 && HasRegisteredChapter(slot, chapterModel->id);
    const auto saved = isSaved ? co_await FindPlaceToReset(slot, chapterModel->id) : std::nullopt;
    co_await ResetToChapter(slot, saved ? saved->Order : order, saved ? saved->SavedAs : order);
}

// Older games saved a chapter under the number that it had that day, also when the one before it had been saved under
// the same. The server would forget both.
Task<std::optional<ChapterPlace>> SlotsService::FindPlaceToReset(StorySlot slot, int chapterId)
{
    const auto& begun = Progress().Find(slot)->Chapters;
    const auto own = begun.find(chapterId);
    const bool isLast = std::next(own) == begun.end();
    std::vector<int> chapters{chapterId};
    if (isLast && own != begun.begin())
        chapters.push_back(std::prev(own)->first);
    co_await ReadNumbers(slot, chapters);
    auto place = _chapters->GetChapterPlace(slot, chapterId);
    const auto before = _chapters->GetChapterPlace(slot, chapters.back());
    if (chapters.size() > 1 && place && before && before->SavedAs >= place->SavedAs)
        place->SavedAs = co_await _chapters->SaveAbove(slot, before->SavedAs);
    co_return place;
}

Task<> SlotsService::ReadNumbers(StorySlot slot, std::vector<int> chapterIds)
{
    const auto reading = _chapters->ReadPlaces(slot, std::move(chapterIds));
    co_await SettledWithin(PatienceForSave, reading, _lanes->Player());
    if (!reading.IsDone())
        throw SaveError("the chapters' saves can't be read");
    co_await reading;
}

// With its chapters the server forgets these.
Task<> SlotsService::ReadNumbersOfGrants(StorySlot slot)
{
    std::vector<int> chapters;
    if (const auto& granted = _cache->Find(slot)->GameData->statsCostumes; granted && granted->DataByChapters)
        std::ranges::copy(*granted->DataByChapters | std::views::keys, std::back_inserter(chapters));
    std::erase_if(chapters, [&](int id) { return !HasRegisteredChapter(slot, id); });
    return ReadNumbers(slot, std::move(chapters));
}

// The server's chapters first. At its answer all that belongs to them goes from the device in one step: a game that
// ends on the way leaves no half of a restart.
Task<> SlotsService::ResetToChapter(StorySlot slot, int order, int savedAs)
{
    const auto player = _lanes->Player();
    const int shown = GetLastChapter(slot);
    if (!_cache->Find(slot)) // the menu may have opened before it was read
        co_await SettledWithin(PatienceForSave, LoadSlotsAsync(slot.StoryId, SlotsLoadingMode::Default), player);
    if (!_cache->Find(slot))
        throw NoActiveSlot(slot);
    // People will wear what they wore before, perhaps on another device.
    co_await SettledWithin(PatienceForSave, _cache->Load(slot, std::nullopt), player);
    if (savedAs > 1)
        co_await ReadNumbersOfGrants(slot);
    // The player gives up what they have been shown, whichever device has read that.
    const auto last = co_await _chapters->GetRemoteChapterProgress(slot);
    if (last && last->ChapterId != shown)
        throw SaveError("another device has gone on to the next chapter since the restart was asked for");
    co_await _chapters->ResetChapterData(slot, savedAs);
    ThrowIfStopped(player);
    ForgetFrom(slot, order);
    _localProgress->ResetLocalProgressToChapter(slot);
    std::vector<Task<>> saves;
    if (_statsCostumes)
        saves.push_back(_statsCostumes->ClearDataForStory(slot, savedAs));
    saves.push_back(SaveSlot(slot));
    co_await WhenAll(std::move(saves));
    co_await Refresh();
    // The last save that is left names what comes next.
    co_await SettledWithin(PatienceForSave, _chapters->GetCurrentChapter(slot), player);
}

} // namespace Code
