#include "save/slots/SlotsService.h"

#include "economy/ISubscriptionsService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "save/IChapterDataManager.h"
#include "save/ILocalStoryProgressService.h"
#include "save/ISaverService.h"
#include "save/SaveLanes.h"
#include "save/slots/StoryModelCache.h"
#include "story/gameplay/IRelationController.h"

namespace Code {

namespace {

constexpr Seconds DelayAfterClearing = 1s;

std::invalid_argument NoActiveSlot(int storyId)
{
    return std::invalid_argument("no active slot for story: " + std::to_string(storyId));
}

} // namespace

void SlotsService::Construct(ISaverService& saver, IChapterDataManager& chapters, IRelationController& relations,
    SlotPurchaseService& purchases, ISubscriptionsService* subscriptions, ILocalStoryProgressService& localProgress,
    StoryModelCache& cache, SaveLanes& lanes)
{
    _saver = &saver;
    _chapters = &chapters;
    _relations = &relations;
    _purchases = &purchases;
    _subscriptions = subscriptions;
    _localProgress = &localProgress;
    _cache = &cache;
    _lanes = &lanes;
}

void SlotsService::Initialize()
{
    if (_subscriptions)
        _statusChanges = _subscriptions->SubscriptionStatus().Watch([this](bool) { ClearSlotViewModelsCache(); });
}

void SlotsService::BeginPlayer()
{
    DeleteStoryDataLocalSaved();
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
    if (const auto* progress = ActiveProgress(storyId))
        return progress->SaveSlot;
    throw NoActiveSlot(storyId);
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
    Forget(equipping, "SlotsService");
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

Task<Optional<StorySave>> SlotsService::LoadUserStoryGameDataAsync(int storyId)
{
    if (_registration)
        co_await IsCancelled(*_registration);
    if (!ActiveProgress(storyId))
        co_return Optional<StorySave>();
    const auto save = co_await LoadStoryModelAsync(storyId, GetActiveSlotIndex(storyId));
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
    if (GetActiveSlotIndex(storyId) != slot)
        throw SaveError("another slot was chosen on another device");
    if (HasRegisteredChapter(storyId, currentChapter->id)) { // on another device meanwhile
        co_await _chapters->ReadRelations(storyId, slot, currentChapter->id);
        co_return ChapterSaveResult::Taken;
    }
    co_return co_await _chapters->SaveNewChapter(storyId, slot, currentChapter, previousChapter, slideId);
}

Task<ChapterSaveResult> SlotsService::SaveCurrentChapterAsync(int storyId, Shared<ChapterModel> chapterModel, int currentChoiceSlide)
{
    const int slot = RequireProgress(storyId);
    co_return co_await _chapters->SaveCurrentChapter(storyId, slot, chapterModel, currentChoiceSlide, true);
}

Task<ChapterSaveResult> SlotsService::SaveLastChapterAsync(int storyId, Shared<ChapterModel> currentModel, int slideId, bool isPaid)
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
    const auto* progress = ActiveProgress(storyId);
    if (!progress)
        throw std::invalid_argument(
            "no slot " + std::to_string(GetActiveSlotIndex(storyId)) + " for story: " + std::to_string(storyId));
    const int slot = progress->SaveSlot;
    co_await _chapters->ReadRelations(storyId, slot, chapterModel->id);
    co_await _relations->ApplyRelationOperationToCharacter(
        storyId, slot, chapterModel, currentChoiceSlide, charId, charName, points, operation, needSave, storyScreen);
}

Task<> SlotsService::AddRelationProgressAsync(std::vector<int> storiesId, Code::Progress progress)
{
    std::vector<StoryProgressModel> stories;
    for (const int id : storiesId)
        if (const auto* story = ActiveProgress(id))
            stories.push_back(*story);
    // Also without any: the points of another slot would stay.
    co_await _relations->LoadRelationProgress(std::move(stories), progress);
    Report(progress, 1);
    co_await NextFrame();
}

Task<> SlotsService::AddRelationProgressAsync(int storyId)
{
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

Task<> SlotsService::ResetToChapter(int storyId, int chapterOrder)
{
    const int slot = GetActiveSlotIndex(storyId);
    if (chapterOrder == 1)
        co_await SaveHeroNameAsync(storyId, "");
    co_await _chapters->ResetChapterData(storyId, slot, chapterOrder);
    _localProgress->ResetLocalProgressToChapter(storyId, slot);
    co_await Delay(DelayAfterClearing, _lanes->Player());
    co_await Refresh();
}

} // namespace Code
