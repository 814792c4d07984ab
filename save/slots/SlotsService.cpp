#include "save/slots/SlotsService.h"

#include "economy/ISubscriptionsService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "save/IChapterDataManager.h"
#include "save/IChaptersEquippedItemsService.h"
#include "save/ILocalStoryProgressService.h"
#include "save/ISaverService.h"
#include "save/SaveLanes.h"
#include "save/slots/StoryModelCache.h"
#include "story/gameplay/IRelationController.h"
#include "story/model/IStatsCostumesService.h"

namespace Code {

namespace {

std::invalid_argument NoActiveSlot(int storyId)
{
    return std::invalid_argument("no active slot for story: " + std::to_string(storyId));
}

} // namespace

void SlotsService::Construct(ISaverService& saver, IChapterDataManager& chapters, IRelationController& relations,
    SlotPurchaseService& purchases, ISubscriptionsService* subscriptions, ILocalStoryProgressService& localProgress,
    StoryModelCache& cache, SaveLanes& lanes, IResetChaptersEquippedItemsService& equippedItems,
    IStatsCostumesService* statsCostumes)
{
    _saver = &saver;
    _chapters = &chapters;
    _relations = &relations;
    _purchases = &purchases;
    _subscriptions = subscriptions;
    _localProgress = &localProgress;
    _cache = &cache;
    _lanes = &lanes;
    _equippedItems = &equippedItems;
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
    _equipping.clear();
    _registration.reset();
}

void SlotsService::RequireChange(int storyId, const std::function<void(StoryGameData&)>& change)
{
    if (!ChangeActiveData(storyId, change))
        throw NoActiveSlot(storyId);
}

// The slot whose chapters are saved.
int SlotsService::RequireProgress(int storyId) const
{
    const int slot = GetActiveSlotIndex(storyId);
    if (!ActiveProgress(storyId) && !_cache->Find(storyId, slot)) // the server may have refused a new one
        throw NoActiveSlot(storyId);
    return slot;
}

std::optional<std::vector<int>> SlotsService::GetWardrobeCharactersOrder(int storyId)
{
    return ActiveData(storyId).wardrobeCharactersOrder;
}

std::optional<ChaptersEquippedItemsData> SlotsService::GetChaptersEquippedItemsData(int storyId)
{
    return ActiveData(storyId).chaptersEquippedItems;
}

void SlotsService::SetChaptersEquippedItemsData(int storyId, ChaptersEquippedItemsData chaptersEquippedItems)
{
    if (ChangeActiveData(storyId, [&](auto& data) { data.chaptersEquippedItems = chaptersEquippedItems; }))
        return;
    const auto equipping = LoadAndEquip(storyId, std::move(chaptersEquippedItems));
    _equipping.insert_or_assign(storyId, equipping);
    Forget(equipping);
}

Task<> SlotsService::LoadAndEquip(int storyId, ChaptersEquippedItemsData chaptersEquippedItems)
{
    const int slot = GetActiveSlotIndex(storyId);
    if (!co_await LoadStoryModelAsync(storyId, slot))
        CreateNewSlotViewModel(storyId, slot, slot);
    _cache->Change(storyId, slot, [&](auto& data) { data.chaptersEquippedItems = chaptersEquippedItems; });
}

void SlotsService::SaveSlide(
    int storyId, int chapterId, int slideId, std::optional<int> lastSlideWithZoom, bool needLocalSave)
{
    const int slot = GetActiveSlotIndex(storyId);
    _localProgress->AddCurrentSlide(storyId, slot, chapterId, slideId, lastSlideWithZoom);
    Progress().SetSlide(storyId, slot, chapterId, slideId);
    if (needLocalSave)
        _localProgress->SaveLocalProgress();
}

int SlotsService::GetLastSavedSlide(int storyId, int chapterId) const
{
    const auto slide = _localProgress->GetCurrentSlide(storyId, GetActiveSlotIndex(storyId), chapterId);
    return slide ? *slide : _relations->GetLastSaveSlideId(chapterId);
}

std::optional<int> SlotsService::GetLastSlideWithZoom(int storyId, int chapterId) const
{
    return _localProgress->GetLastSlideWithZoom(storyId, GetActiveSlotIndex(storyId), chapterId);
}

// A load that was called off still registers its chapter. Whoever reads the slot before that takes it for another
// device's.
Task<> SlotsService::UntilRegistered()
{
    if (_registration)
        co_await IsCancelled(*_registration);
}

Task<Optional<StorySave>> SlotsService::LoadUserStoryGameDataAsync(int storyId)
{
    co_await UntilRegistered();
    if (!ActiveProgress(storyId))
        co_return Optional<StorySave>();
    const int slot = GetActiveSlotIndex(storyId);
    co_await _cache->Load(storyId, slot, std::nullopt);
    const auto save = _cache->Find(storyId, slot); // also one that the server has refused
    co_return save ? Optional(save) : Optional<StorySave>();
}

Task<> SlotsService::SaveActiveSlot(int storyId)
{
    if (const auto equipping = _equipping.extract(storyId))
        co_await equipping.mapped();
    const int slot = GetActiveSlotIndex(storyId);
    if (!_cache->Find(storyId, slot))
        throw NoActiveSlot(storyId);
    co_await _cache->Save(storyId, slot);
}

// Both at once: the device keeps what is on its way, and neither waits for the other there.
Task<> SlotsService::SaveStoryAndGameData(int storyId)
{
    const auto slot = SaveActiveSlot(storyId);
    if (slot.IsFailed())
        co_await slot;
    co_await WhenAll(std::vector{slot, _saver->SaveGameData()});
}

Task<> SlotsService::SaveStoryData(std::shared_ptr<SlotViewModel> model)
{
    const auto rename = [&](StoryGameData& data) {
        data.slotMetaData->Name = model->SlotName;
        data.slotMetaData->Description = model->SlotDescription;
    };
    if (model->StoryModel && _cache->Change(model->StoryId, model->SlotIndex, rename))
        co_await _cache->Save(model->StoryId, model->SlotIndex);
}

Task<> SlotsService::SaveHeroNameAsync(int storyId, QString name)
{
    RequireChange(storyId, [&](auto& data) { data.heroName = name; });
    co_await SaveActiveSlot(storyId);
}

Task<> SlotsService::SaveStatsDataForStoryAsync(int storyId, StatsCostumesDataChapters statsCostumeData)
{
    RequireChange(storyId, [&](auto& data) { data.statsCostumes = statsCostumeData; });
    co_await SaveActiveSlot(storyId);
}

Task<> SlotsService::SaveWardrobeCharactersOrder(int storyId, std::vector<int> saveData)
{
    RequireChange(storyId, [&](auto& data) { data.wardrobeCharactersOrder = saveData; });
    co_await SaveStoryAndGameData(storyId);
}

Task<> SlotsService::SaveChaptersEquippedItemsData(int storyId, ChaptersEquippedItemsData chaptersEquippedItems)
{
    SetChaptersEquippedItemsData(storyId, std::move(chaptersEquippedItems));
    co_await SaveStoryAndGameData(storyId);
}

Task<ChapterSaveResult> SlotsService::SaveNewChapterAsync(
    int storyId, Shared<ChapterModel> currentChapter, Shared<ChapterModel> previousChapter, int slideId)
{
    const TaskSource<> registration; // ends on every way out
    _registration = registration.GetTask();
    const int slot = GetActiveSlotIndex(storyId);
    co_await Refresh();
    if (HasRegisteredChapter(storyId, currentChapter->id)) // meanwhile, here or on another device
        co_return _relations->IsChapterContainsRelations(currentChapter->id) ? ChapterSaveResult::Taken
                                                                             : ChapterSaveResult::ReadOnElsewhere;
    const auto result = co_await _chapters->SaveNewChapter(storyId, slot, currentChapter, previousChapter, slideId);
    if (result != ChapterSaveResult::ReadOnElsewhere)
        Progress().SetChapter(storyId, slot, {currentChapter->id, slideId, false});
    co_return result;
}

Task<ChapterSaveResult> SlotsService::SaveCurrentChapterAsync(
    int storyId, Shared<ChapterModel> chapterModel, int currentChoiceSlide)
{
    const int slot = RequireProgress(storyId);
    co_return co_await _chapters->SaveCurrentChapter(storyId, slot, chapterModel, currentChoiceSlide, true);
}

Task<ChapterSaveResult> SlotsService::SaveLastChapterAsync(
    int storyId, Shared<ChapterModel> currentModel, int slideId, bool isPaid)
{
    const int slot = RequireProgress(storyId);
    co_return co_await _chapters->SaveLastChapter(storyId, slot, currentModel, slideId, isPaid);
}

Task<std::optional<ChapterRelations>> SlotsService::LoadRemoteChapterDataById(int storyId, int chapterId)
{
    const int slot = RequireProgress(storyId);
    co_return co_await _chapters->LoadRemoteChapterDataById(storyId, slot, chapterId);
}

Task<> SlotsService::ApplyRelationOperationToCharacterAsync(int storyId, Shared<ChapterModel> chapterModel,
    int currentChoiceSlide, int charId, QString charName, int points, RelationOperation operation, bool needSave,
    IChangeStatPopup* storyScreen)
{
    const int slot = RequireProgress(storyId);
    co_await _chapters->ReadRelations(storyId, slot, chapterModel->id);
    co_await _relations->ApplyRelationOperationToCharacter(
        storyId, slot, chapterModel, currentChoiceSlide, charId, charName, points, operation, needSave, storyScreen);
}

Task<> SlotsService::AddRelationProgressAsync(std::vector<int> storiesId, Code::Progress progress)
{
    co_await UntilRegistered();
    std::vector<StoryProgressModel> stories;
    for (const int id : storiesId)
        if (const auto* story = ActiveProgress(id))
            stories.push_back(*story);
    // Also without any: the points of another slot would stay.
    co_await _relations->LoadRelationProgress(std::move(stories), progress);
    Report(progress, 1);
    co_await NextFrame();

    // Another device has gone on to the next chapter meanwhile: what this one would open is behind that.
    std::vector<int> outdated;
    for (const int id : storiesId)
        if (const int last = GetLastChapter(id); last != 0 && !_relations->IsChapterContainsRelations(last))
            outdated.push_back(id);
    if (!outdated.empty())
        throw RelationsNotRead(std::move(outdated));
}

Task<> SlotsService::AddRelationProgressAsync(int storyId)
{
    co_await UntilRegistered();
    const auto* progress = ActiveProgress(storyId);
    co_await _relations->LoadRelationProgress(progress ? *progress : StoryProgressModel());
}

Task<> SlotsService::ClearStoryData(int storyId)
{
    return ResetToChapter(storyId, 1);
}

Task<> SlotsService::ClearToChapterData(int storyId, Shared<ChapterModel> chapterModel)
{
    return chapterModel ? ResetToChapter(storyId, chapterModel->order) : Finished();
}

// The server's chapters first. At its answer all that belongs to them goes from the device in one step: a game that
// ends on the way leaves no half of a restart.
Task<> SlotsService::ResetToChapter(int storyId, int chapterOrder)
{
    const auto player = _lanes->Player();
    const int slot = GetActiveSlotIndex(storyId);
    if (!_cache->Find(storyId, slot))
        throw NoActiveSlot(storyId);
    co_await _chapters->ResetChapterData(storyId, slot, chapterOrder);
    ThrowIfStopped(player);
    if (chapterOrder == 1)
        RequireChange(storyId, [](auto& data) { data.heroName = ""; });
    _localProgress->ResetLocalProgressToChapter(storyId, slot);
    std::vector saves{_equippedItems->ResetToChapter(storyId, chapterOrder)};
    if (_statsCostumes)
        saves.push_back(_statsCostumes->ClearDataForStory(storyId, chapterOrder));
    saves.push_back(SaveActiveSlot(storyId));
    co_await WhenAll(std::move(saves));
    co_await Refresh();
}

} // namespace Code
