#include "save/slots/SlotsLoading.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "save/IChapterDataManager.h"
#include "save/ISaverService.h"
#include "save/SaveLanes.h"
#include "save/slots/SlotPurchaseService.h"
#include "save/slots/StoryModelCache.h"

namespace Code {

namespace {

constexpr int LEGACY_SUBSCRIPTION_SLOT = 0;
constexpr Seconds PatienceOfMenu = 5s; // for the slots of all stories together
constexpr Seconds PatienceOfBuyer = 5s;

} // namespace

// What the player has read counts before what the server knows of it.
Task<> SlotsLoading::Refresh()
{
    co_await _chapters->SendUnsent();
    co_await _saver->UpdateSaveData();
}

// The menu opens without what the server is silent to: whoever comes to such a story waits for its slots there.
Task<> SlotsLoading::CreateCache(std::map<int, int> chaptersCount, ContextProgress progress)
{
    _chaptersCount = std::move(chaptersCount);
    _playedSlots.clear();
    if (co_await _chapters->SendUnsent())
        co_await _saver->UpdateSaveData();
    co_await BuildAll(std::move(progress));
}

// Which slots are played is asked for at once: whoever chooses one while the saves come means that.
Task<> SlotsLoading::RenewCache(std::map<int, int> chaptersCount)
{
    _chaptersCount = std::move(chaptersCount);
    _playedSlots.clear();
    co_await Refresh();
    co_await BuildAll({});
}

Task<> SlotsLoading::BuildAll(ContextProgress progress)
{
    std::vector<Task<>> builds;
    for (const int storyId : Progress().GetStoryIds())
        builds.push_back(BuildAnew(storyId));
    const auto end = FrameLoop::Current().RealTime() + PatienceOfMenu;
    for (size_t i = 0; i < builds.size(); ++i) {
        co_await SettledWithin(end - FrameLoop::Current().RealTime(), builds[i], _lanes->Player());
        Report(progress, float(i + 1) / float(builds.size()), QString("%1 stories' slots loaded").arg(i + 1));
        if (builds[i].IsDone())
            co_await builds[i];
        else
            Forget(builds[i]);
    }
}

// The last menu may have opened without them.
Task<> SlotsLoading::BuildAnew(int storyId)
{
    co_await UntilBuilt(storyId);
    co_await Build(storyId, false);
}

Task<> SlotsLoading::LoadSlotsAsync(int storyId, SlotsLoadingMode mode)
{
    co_await UntilBuilt(storyId);
    if (mode == SlotsLoadingMode::ClearCache) {
        _viewModels.erase(storyId);
        _cache->Outdate(storyId);
    }
    if (_viewModels.contains(storyId))
        co_await ReadAgain(storyId);
    else
        co_await Build(storyId, true);
}

bool SlotsLoading::IsBeingBuilt(int storyId) const
{
    const auto build = _builds.find(storyId);
    return build != _builds.end() && !build->second.IsDone();
}

Task<> SlotsLoading::UntilBuilt(int storyId)
{
    const auto player = _lanes->Player();
    while (IsBeingBuilt(storyId)) {
        co_await Settled(Task<>(_builds.at(storyId)));
        ThrowIfStopped(player);
    }
}

// One at a time for each story: an older build would bring back slots that are closed by now.
Task<> SlotsLoading::Build(int storyId, bool isNeedUpdateProgressFromServer)
{
    return _builds.insert_or_assign(storyId, CreateSlotViewModelsForStoryAsync(storyId, isNeedUpdateProgressFromServer))
        .first->second;
}

// The slots that couldn't be read when they were built.
Task<> SlotsLoading::ReadAgain(int storyId)
{
    std::vector<Task<>> loads;
    for (const auto& [index, view] : GetSlotViewModels(storyId))
        if (!view->StoryModel && Progress().Find({storyId, index}))
            loads.push_back(LoadSlotViewModelAsync({storyId, index}));
    if (loads.empty())
        co_return;
    co_await WhenAll(std::move(loads));
    co_await SelectSlotModelView(GetActiveSlot(storyId), false);
}

Task<> SlotsLoading::ReadNewest(StorySlot slot)
{
    co_await _cache->Load(slot, std::nullopt);
}

Task<> SlotsLoading::PrepareSlot(StorySlot slot)
{
    // The story's page has asked a moment before its "Read" was tapped.
    const bool isBuiltNow = IsBeingBuilt(slot.StoryId) || !_viewModels.contains(slot.StoryId);
    co_await LoadSlotsAsync(slot.StoryId, SlotsLoadingMode::Default);
    if (!isBuiltNow)
        co_await Refresh();
    co_await OrLogged(ReadNewest(slot)); // also one that has been closed since
    if (!_cache->Find(slot))
        throw NoActiveSlot(slot);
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
    const auto activeSlot = [=, this] { return std::clamp(GetActiveSlot(storyId).Index, 1, slotsCount); };
    std::vector<Task<>> loads;
    for (int index = 1; index <= slotsCount; ++index) {
        const StorySlot slot{storyId, index};
        if (Progress().Find(slot))
            loads.push_back(LoadSlotViewModelAsync(slot));
        else if (Progress().Find(storyId)->UnreadableSlots.contains(index))
            AddView(slot, {});
        else
            CreateNewSlotViewModel(slot, activeSlot());
    }
    co_await WhenAll(std::move(loads));
    co_await SelectSlotModelView({storyId, activeSlot()}, isNeedUpdateProgressFromServer);
}

// The server may have lost the story: what this device knows of it is compared like any other.
Task<> SlotsLoading::BeginStory(int storyId)
{
    const StorySlot first{storyId, DEFAULT_START_SLOT};
    co_await _chapters->GetRemoteChapterProgress(first);
    CreateNewSlotViewModel(first, first.Index);
    if (IsSubscribed())
        CreateNewSlotViewModel({storyId, first.Index + 1}, first.Index);
    co_await _cache->Save(first);
    // Nothing has been read in it yet that an older answer could take back, so the reader needn't wait for a newer one:
    // it is enough that the server knows the story.
    _lanes->IsTold(first);
    co_await Refresh();
    if (GetOpenSlotsCount(storyId) > 0)
        co_return;
    co_await DelayRealtime(SaveLanes::TimeUntilTold, _lanes->Player());
    co_await Refresh();
}

Task<> SlotsLoading::MoveOldSubscribersSlot(int storyId)
{
    if (!Progress().Find({storyId, LEGACY_SUBSCRIPTION_SLOT}))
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
    const StorySlot slot{storyId, DEFAULT_START_SLOT};
    const auto* first = Progress().Find(slot);
    const int slotsCount = GetOpenSlotsCount(storyId);
    if (!first || first->ActiveSlot <= slotsCount)
        co_return;
    Log::Error(QString("active slot is %1 for story %2 is more than slots count %3, rewriting active slot")
            .arg(first->ActiveSlot)
            .arg(storyId)
            .arg(slotsCount));
    if (!co_await LoadStoryModelAsync(slot))
        co_return;
    _cache->Select(slot, slot.Index);
    co_await _cache->Save(slot);
    co_await Refresh();
}

Task<StorySave> SlotsLoading::LoadStoryModelAsync(StorySlot slot)
{
    const auto* progress = Progress().Find(slot);
    return _cache->Load(slot, progress ? std::optional(*progress) : std::nullopt);
}

// What can't be read is shown closed and never written over.
Task<> SlotsLoading::LoadSlotViewModelAsync(StorySlot slot)
{
    const auto progress = *Progress().Find(slot);
    const auto views = GetSlotViewModels(slot.StoryId);
    if (views.contains(slot.Index) && views.at(slot.Index)->StoryModel && _cache->IsCurrent(slot, progress))
        co_return;
    SlotViewModel view;
    try {
        view.StoryModel = co_await LoadStoryModelAsync(slot);
        if (!view.StoryModel) {
            Log::Error(QString("Failed to load story model for story %1, slot %2").arg(slot.StoryId).arg(slot.Index));
            co_return CreateNewSlotViewModel(slot, progress.ActiveSlot);
        }
        view.CurrentChapter = co_await _chapters->GetCurrentChapter(slot);
        view.ChaptersCompleted = progress.ChaptersCompleted;
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(
            QString("Slot %2 of story %1 can't be read: %3").arg(slot.StoryId).arg(slot.Index).arg(error.what()));
        view.StoryModel = nullptr;
    }
    AddView(slot, std::move(view));
}

void SlotsLoading::CreateNewSlotViewModel(StorySlot slot, int activeSlot)
{
    AddView(slot, {.CurrentChapter = 1, .StoryModel = _cache->AddNew(slot, activeSlot)});
}

void SlotsLoading::AddView(StorySlot slot, SlotViewModel view)
{
    view.StoryId = slot.StoryId;
    view.SlotIndex = slot.Index;
    const auto count = _chaptersCount.find(view.StoryId);
    view.ChaptersTotal = count == _chaptersCount.end() ? 1 : count->second;
    _viewModels[view.StoryId][view.SlotIndex] = std::make_shared<SlotViewModel>(std::move(view));
}

Task<> SlotsLoading::SelectSlotModelView(StorySlot selected, bool isNeedUpdateProgressFromServer)
{
    const auto views = GetSlotViewModels(selected.StoryId);
    if (!views.contains(selected.Index))
        co_return;
    _playedSlots[selected.StoryId] = selected.Index;
    std::vector<Task<>> saves;
    for (const auto& [index, view] : views) {
        const StorySlot slot{selected.StoryId, index};
        if (!view->StoryModel)
            continue;
        _cache->Select(slot, selected.Index);
        if (isNeedUpdateProgressFromServer && _cache->HasUnsentChange(slot))
            saves.push_back(_cache->Save(slot));
    }
    if (saves.empty())
        co_return;
    co_await WhenAll(std::move(saves));
    co_await Refresh();
}

// Whoever asks again before it is decided, from a strip that was closed and opened, waits for the same purchase.
Task<SlotPurchaseResult> SlotsLoading::BuySlotAsync(int storyId, int price)
{
    const auto last = _purchaseOfStory.find(storyId);
    if (last != _purchaseOfStory.end() && !last->second.IsDone())
        return last->second;
    return _purchaseOfStory.insert_or_assign(storyId, BuyNextSlot(storyId, price)).first->second;
}

// When the refresh tells of another price, or of a slot more, that purchase is off: the slot may have been bought on
// another device, or by a request whose answer was lost.
Task<SlotPurchaseResult> SlotsLoading::BuyNextSlot(int storyId, int price)
{
    const int slotsCount = GetPurchasedSlotsCount(storyId);
    const auto reading = Refresh();
    co_await SettledWithin(PatienceOfBuyer, reading, _lanes->Player());
    if (!reading.IsDone() || reading.IsFailed())
        co_return SlotPurchaseResult::Unreached;
    if (GetPurchasedSlotsCount(storyId) != slotsCount)
        co_return SlotPurchaseResult::None;
    if (GetSlotPrice(storyId) != price)
        co_return SlotPurchaseResult::PriceChanged;
    const auto result = co_await _purchases->BuySlotAsync(storyId, price);
    if (result == SlotPurchaseResult::Unreached)
        co_return result;
    co_await OrLogged(Refresh()); // what was paid stays so
    if (GetPurchasedSlotsCount(storyId) > slotsCount) {
        CreateNewSlotViewModel({storyId, GetOpenSlotsCount(storyId)}, GetActiveSlot(storyId).Index);
        co_return SlotPurchaseResult::HardCurrencyPurchase;
    }
    co_return result == SlotPurchaseResult::HardCurrencyPurchase ? SlotPurchaseResult::Unknown : result;
}

void SlotsLoading::OpenShop()
{
    _purchases->OpenShop();
}

// Named as the saves are now: other devices change that, too.
SlotViewModels SlotsLoading::GetSlotViewModels(int storyId) const
{
    const auto views = _viewModels.find(storyId);
    if (views == _viewModels.end())
        return {};
    for (const auto& [_, view] : views->second)
        if (view->StoryModel) {
            const auto& saved = *view->StoryModel->GameData->slotMetaData;
            view->SlotName = saved.Name;
            view->SlotDescription = saved.Description;
        }
    return views->second;
}

// Until its save has been read, it is the slot's first, second or third.
int SlotsLoading::GetChapterNumber(StorySlot slot, int chapterId) const
{
    if (const auto place = _chapters->GetChapterPlace(slot, chapterId))
        return place->Number;
    if (!HasRegisteredChapter(slot, chapterId))
        return 0;
    const auto& chapters = Progress().Find(slot)->Chapters;
    return int(chapters.find(chapterId) - chapters.begin()) + 1;
}

int SlotsLoading::GetFollowingChapter(StorySlot slot, int chapterId) const
{
    return _chapters->GetChapterPlace(slot, chapterId).value_or(ChapterPlace()).NextId;
}

// With those of the chapters before it, whose own saves nobody may have read since the start.
int SlotsLoading::CountSlidesOf(StorySlot slot, int chapterId, const std::set<int>& slides) const
{
    const auto place = _chapters->GetChapterPlace(slot, chapterId).value_or(ChapterPlace());
    std::set<int> known;
    for (const auto& rows : {place.Slides, place.ReadBefore})
        for (size_t i = 0; i + 1 < rows.size() && rows[i] <= rows[i + 1]; i += 2)
            known.insert(slides.lower_bound(rows[i]), slides.upper_bound(rows[i + 1]));
    return int(known.size());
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
