#include "save/slots/SlotsLoading.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "save/IChapterDataManager.h"
#include "save/ISaverService.h"
#include "save/SaveLanes.h"
#include "save/slots/SlotPurchaseService.h"
#include "save/slots/StoryModelCache.h"

namespace Code {

namespace {

constexpr int LEGACY_SUBSCRIPTION_SLOT = 0;

}

// What the player has read counts before what the server knows of it.
Task<> SlotsLoading::Refresh()
{
    co_await _chapters->SendUnsent();
    co_await _saver->UpdateSaveData();
}

Task<> SlotsLoading::CreateCache(std::map<int, int> chaptersCount, ContextProgress progress)
{
    _chaptersCount = std::move(chaptersCount);
    _playedSlots.clear();
    if (co_await _chapters->SendUnsent())
        co_await _saver->UpdateSaveData();
    const auto stories = Progress().GetStoryIds();
    for (size_t i = 0; i < stories.size(); ++i) {
        Report(progress, float(i + 1) / float(stories.size()), QString("load slots for story [%1]").arg(stories[i]));
        co_await NextFrame(_lanes->Player());
        co_await CreateSlotViewModelsForStoryAsync(stories[i], false);
    }
}

Task<> SlotsLoading::LoadSlotsAsync(int storyId, SlotsLoadingMode mode)
{
    if (mode == SlotsLoadingMode::ClearCache) {
        _viewModels.erase(storyId);
        _cache->Outdate(storyId);
    } else if (const auto found = _creating.find(storyId); found != _creating.end() && !found->second.IsDone()) {
        // The story's page has asked a moment before its "Read" was tapped.
        const auto creating = found->second;
        co_await Settled(creating);
        if (!creating.IsFailed())
            co_return;
    }
    if (!_viewModels.contains(storyId))
        co_await _creating.insert_or_assign(storyId, CreateSlotViewModelsForStoryAsync(storyId, true)).first->second;
    else if (mode == SlotsLoadingMode::Newest)
        co_await Refresh();
}

Task<> SlotsLoading::CreateSlotViewModelsForStoryAsync(int storyId, bool isNeedUpdateProgressFromServer)
{
    // A story that seems new may have been begun on another device since.
    if (isNeedUpdateProgressFromServer) {
        co_await Refresh();
        if (GetOpenSlotsCount(storyId) == 0)
            co_return co_await BeginStory(storyId);
    }
    co_await MoveOldSubscribersSlot(storyId);
    co_await RepairActiveSlot(storyId);

    const int slotsCount = GetOpenSlotsCount(storyId);
    const int activeSlot = std::clamp(GetActiveSlotIndex(storyId), 1, slotsCount);
    std::vector<Task<>> loads;
    for (int slot = 1; slot <= slotsCount; ++slot)
        if (Progress().Find(storyId, slot))
            loads.push_back(LoadSlotViewModelAsync(storyId, slot));
        else if (Progress().Find(storyId)->UnreadableSlots.contains(slot))
            AddView({.StoryId = storyId, .SlotIndex = slot});
        else
            CreateNewSlotViewModel(storyId, slot, activeSlot);
    co_await WhenAll(std::move(loads));
    co_await SelectSlotModelView(storyId, activeSlot, isNeedUpdateProgressFromServer);
}

// The server may have lost the story: what this device knows of it is compared like any other.
Task<> SlotsLoading::BeginStory(int storyId)
{
    co_await _chapters->GetRemoteChapterProgress(storyId, DEFAULT_START_SLOT);
    CreateNewSlotViewModel(storyId, DEFAULT_START_SLOT, DEFAULT_START_SLOT);
    if (IsSubscribed())
        CreateNewSlotViewModel(storyId, DEFAULT_START_SLOT + 1, DEFAULT_START_SLOT);
    co_await _cache->Save(storyId, DEFAULT_START_SLOT);
    // Nothing has been read in it yet that an older answer could take back, so the reader needn't wait for a newer one:
    // it is enough that the server knows the story.
    _lanes->IsTold(storyId, DEFAULT_START_SLOT);
    co_await Refresh();
    if (GetOpenSlotsCount(storyId) > 0)
        co_return;
    co_await DelayRealtime(SaveLanes::TimeUntilTold, _lanes->Player());
    co_await Refresh();
}

Task<> SlotsLoading::MoveOldSubscribersSlot(int storyId)
{
    if (!Progress().Find(storyId, LEGACY_SUBSCRIPTION_SLOT))
        co_return;
    Log::Error(QString("Migrating %1, from %2 to %3")
            .arg(storyId)
            .arg(LEGACY_SUBSCRIPTION_SLOT)
            .arg(GetOpenSlotsCount(storyId)));
    co_await _saver->MigrateSaveData();
    co_await Refresh();
}

Task<> SlotsLoading::RepairActiveSlot(int storyId)
{
    const auto* first = Progress().Find(storyId, DEFAULT_START_SLOT);
    const int slotsCount = GetOpenSlotsCount(storyId);
    if (!first || first->ActiveSlot <= slotsCount)
        co_return;
    Log::Error(QString("active slot is %1 for story %2 is more than slots count %3, rewriting active slot")
            .arg(first->ActiveSlot)
            .arg(storyId)
            .arg(slotsCount));
    if (!co_await LoadStoryModelAsync(storyId, DEFAULT_START_SLOT))
        co_return;
    _cache->Select(storyId, DEFAULT_START_SLOT, DEFAULT_START_SLOT);
    co_await _cache->Save(storyId, DEFAULT_START_SLOT);
    co_await Refresh();
}

Task<StorySave> SlotsLoading::LoadStoryModelAsync(int storyId, int slotIndex)
{
    const auto* progress = Progress().Find(storyId, slotIndex);
    return _cache->Load(storyId, slotIndex, progress ? std::optional(*progress) : std::nullopt);
}

// What can't be read is shown closed and never written over.
Task<> SlotsLoading::LoadSlotViewModelAsync(int storyId, int slotIndex)
{
    const auto progress = *Progress().Find(storyId, slotIndex);
    const auto views = GetSlotViewModels(storyId);
    if (views.contains(slotIndex) && views.at(slotIndex)->StoryModel && _cache->IsCurrent(storyId, slotIndex, progress))
        co_return;
    SlotViewModel view{.StoryId = storyId, .SlotIndex = slotIndex};
    try {
        view.StoryModel = co_await LoadStoryModelAsync(storyId, slotIndex);
        if (!view.StoryModel) {
            Log::Error(QString("Failed to load story model for story %1, slot %2").arg(storyId).arg(slotIndex));
            co_return CreateNewSlotViewModel(storyId, slotIndex, progress.ActiveSlot);
        }
        view.CurrentChapter = co_await _chapters->GetCurrentChapter(storyId, slotIndex);
        view.ChaptersCompleted = progress.ChaptersCompleted;
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("Slot %2 of story %1 can't be read: %3").arg(storyId).arg(slotIndex).arg(error.what()));
        view.StoryModel = nullptr;
    }
    AddView(std::move(view));
}

void SlotsLoading::CreateNewSlotViewModel(int storyId, int slotIndex, int activeSlot)
{
    AddView({
        .StoryId = storyId,
        .SlotIndex = slotIndex,
        .CurrentChapter = 1,
        .StoryModel = _cache->AddNew(storyId, slotIndex, activeSlot),
    });
}

void SlotsLoading::AddView(SlotViewModel view)
{
    const auto count = _chaptersCount.find(view.StoryId);
    view.ChaptersTotal = count == _chaptersCount.end() ? 1 : count->second;
    if (view.StoryModel) {
        view.SlotName = view.StoryModel->GameData->slotMetaData->Name;
        view.SlotDescription = view.StoryModel->GameData->slotMetaData->Description;
    }
    _viewModels[view.StoryId][view.SlotIndex] = std::make_shared<SlotViewModel>(std::move(view));
}

Task<> SlotsLoading::SelectSlotModelView(int storyId, int selectedSlotIndex, bool isNeedUpdateProgressFromServer)
{
    const auto views = GetSlotViewModels(storyId);
    if (!views.contains(selectedSlotIndex))
        co_return;
    _playedSlots[storyId] = selectedSlotIndex;
    std::vector<Task<>> saves;
    for (const auto& [slot, view] : views) {
        if (!view->StoryModel)
            continue;
        _cache->Select(storyId, slot, selectedSlotIndex);
        if (isNeedUpdateProgressFromServer && _cache->HasUnsentChange(storyId, slot))
            saves.push_back(_cache->Save(storyId, slot));
    }
    if (saves.empty())
        co_return;
    co_await WhenAll(std::move(saves));
    co_await Refresh();
}

// Whoever asks again before it is decided, from a strip that was closed and opened, waits for the same purchase.
Task<SlotPurchaseResult> SlotsLoading::BuySlotAsync(int storyId)
{
    const auto last = _purchaseOfStory.find(storyId);
    if (last != _purchaseOfStory.end() && !last->second.IsDone())
        return last->second;
    return _purchaseOfStory.insert_or_assign(storyId, BuyNextSlot(storyId)).first->second;
}

// The player agreed to the price that was shown for this slot. When the refresh tells of another price, or of a slot
// more, that purchase is off: the slot may have been bought on another device, or by a request whose answer was lost.
Task<SlotPurchaseResult> SlotsLoading::BuyNextSlot(int storyId)
{
    const auto shownPrice = GetSlotPrice(storyId);
    const int slotsCount = GetOpenSlotsCount(storyId);
    co_await Refresh();
    const auto price = GetSlotPrice(storyId);
    if (!price) {
        Log::Error(QString("No slots for story %1.").arg(storyId));
        co_return SlotPurchaseResult::None;
    }
    if (GetOpenSlotsCount(storyId) != slotsCount || shownPrice != price)
        co_return SlotPurchaseResult::None;
    const auto result = co_await _purchases->BuySlotAsync(storyId, *price);
    co_await Refresh();
    if (const int bought = GetOpenSlotsCount(storyId); bought > slotsCount) {
        CreateNewSlotViewModel(storyId, bought, GetActiveSlotIndex(storyId));
        co_return SlotPurchaseResult::HardCurrencyPurchase;
    }
    co_return result == SlotPurchaseResult::None ? result : SlotPurchaseResult::Failed;
}

void SlotsLoading::OpenShop()
{
    _purchases->OpenShop();
}

SlotViewModels SlotsLoading::GetSlotViewModels(int storyId) const
{
    const auto views = _viewModels.find(storyId);
    return views == _viewModels.end() ? SlotViewModels() : views->second;
}

void SlotsLoading::ClearSlotViewModelsCache()
{
    _viewModels.clear();
    OnSlotModelsCacheCleared();
}

void SlotsLoading::DeleteStoryDataLocalSaved()
{
    _viewModels.clear();
    _cache->OutdateAll();
}

} // namespace Code
