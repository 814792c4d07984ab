#include "save/slots/ShownSlots.h"

#include "economy/ISubscriptionsService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/MachineSleep.h"
#include "platform/SettledWithin.h"
#include "save/ICatalogueMemory.h"
#include "save/IChapterDataManager.h"
#include "save/ISaverService.h"
#include "save/IShownSlots.h"
#include "save/ISlotsProgress.h"
#include "save/SaveLanes.h"
#include "save/SaveNotices.h"
#include "save/slots/ActiveSlots.h"
#include "save/slots/SlotsProgress.h"
#include "save/slots/StoryModelCache.h"

#include <ranges>

namespace Code {

namespace {

constexpr int LEGACY_SUBSCRIPTION_SLOT = 0;
constexpr Seconds PatienceForList = 5s;
constexpr Seconds PatienceForRest = 1min; // with a save that nobody waits for, before the next one is asked for

} // namespace

void ShownSlots::Construct(SlotsProgress& progress, ActiveSlots& active, StoryModelCache& cache, ISaverService& saver,
    IChapterDataManager& chapters, ISubscriptionsService* subscriptions, SaveLanes& lanes, SaveNotices& notices,
    const ICatalogueMemory& catalogueMemory)
{
    _progress = &progress;
    _active = &active;
    _cache = &cache;
    _saver = &saver;
    _chapters = &chapters;
    _subscriptions = subscriptions;
    _lanes = &lanes;
    _notices = &notices;
    _catalogueMemory = &catalogueMemory;
}

void ShownSlots::Initialize()
{
    _lists = _saver->ListRead.Subscribe([this] { EnterChoices(); });
    if (_subscriptions) // what the device remembers of it before the server has told doesn't change the number of slots
        _statusChanges = _subscriptions->SubscriptionStatus().Watch([this](bool) {
            if (_subscriptions->IsTold())
                _saver->OutdateCount();
            CountOutdated();
        });
}

void ShownSlots::BeginPlayer()
{
    _loads.clear();
    _rest.reset();
}

// The one answer about all slots tells which stories are begun, and the device how they stand. The saves themselves
// come behind the menu.
Task<> ShownSlots::CreateCache(std::map<int, int> chaptersCount, ContextProgress progress)
{
    _chaptersCount = std::move(chaptersCount);
    co_await _chapters->RecallPlaces();
    const bool isListOutdated = co_await _chapters->SendUnsent();
    Report(progress, 1);
    if (isListOutdated)
        Forget(RenewCache(_chaptersCount));
    else
        BeginRest();
}

Task<> ShownSlots::RenewCache(std::map<int, int> chaptersCount)
{
    _chaptersCount = std::move(chaptersCount);
    co_await _progress->Refresh();
    BeginRest();
}

void ShownSlots::BeginRest()
{
    _isRestOutdated = true;
    if (!_rest || _rest->IsDone())
        Forget(*(_rest = LoadRest()));
}

// One question after another. What the device knows already isn't asked for.
Task<> ShownSlots::LoadRest()
{
    while (std::exchange(_isRestOutdated, false))
        for (const int storyId : LastReadFirst()) {
            co_await LearnStory(storyId);
            if (_isRestOutdated)
                break;
        }
}

// What was changed here and never reached the server comes first.
std::vector<int> ShownSlots::LastReadFirst() const
{
    std::vector<std::tuple<bool, qint64, int>> order;
    for (const int storyId : _progress->Stories().GetStoryIds()) {
        const auto isUnsent = [&](int index) { return _cache->HasUnsentChange({storyId, index}); };
        const auto openedAt = _catalogueMemory->GetLaunchData(storyId);
        order.emplace_back(std::ranges::none_of(_progress->GetSavedSlots(storyId), isUnsent),
            openedAt ? -openedAt->toMSecsSinceEpoch() : 0, storyId);
    }
    std::ranges::sort(order);
    const auto stories = order | std::views::elements<2>;
    return {stories.begin(), stories.end()};
}

Task<> ShownSlots::LearnStory(int storyId)
{
    bool isNew = false;
    for (const int index : _progress->GetSavedSlots(storyId)) {
        const StorySlot slot{storyId, index};
        if (IsKnown(slot))
            continue;
        const auto loading = LoadSlot(slot, _cache->HasUnsentChange(slot) ? Haste::Highest : Haste::None);
        co_await SettledWithin(PatienceForRest, loading, _lanes->Player());
        isNew = true;
    }
    if (isNew)
        Learned(storyId);
}

bool ShownSlots::IsKnown(StorySlot slot) const
{
    return _cache->CanShow(slot) && !_cache->HasUnsentChange(slot) && _chapters->IsLastPlaceKnown(slot);
}

// Who comes while the slots are being loaded waits for the same answers.
Task<> ShownSlots::LoadSlotsAsync(int storyId, SlotsLoadingMode mode)
{
    const auto last = _loads.find(storyId);
    if (mode == SlotsLoadingMode::Default && last != _loads.end() && !last->second.IsDone())
        return last->second;
    if (mode == SlotsLoadingMode::ClearCache) // none is shown before they have been counted
        _saver->OutdateCount();
    const auto loading = LoadStory(storyId);
    _loads.insert_or_assign(storyId, loading);
    return loading;
}

Task<> ShownSlots::LoadStory(int storyId)
{
    const auto shown = _active->Get(storyId);
    FillOpenSlots(storyId);
    std::map<int, Task<bool>> loads;
    if (_progress->Stories().Find(shown)) // needn't wait for the list
        loads.emplace(shown.Index, LoadSlot(shown));
    co_await _progress->Renew();
    if (_progress->GetOpenSlotsCount(storyId) == 0)
        co_return co_await BeginStory(storyId);
    co_await MoveOldSubscribersSlot(storyId);
    FillOpenSlots(storyId);
    const auto active = _active->Get(storyId);
    auto asked = _progress->GetSavedSlots(storyId);
    for (const auto& [index, _] : GetSlotViewModels(storyId))
        if (!_cache->IsNew({storyId, index})) // the list may not tell of it yet, or another device has given it up
            asked.insert(index);
    for (const int index : asked)
        if (!loads.contains(index))
            loads.emplace(index, LoadSlot({storyId, index}, index == active.Index ? Haste::Highest : Haste::Little));
    for (const auto& [_, load] : loads)
        co_await load;
    if (_saver->IsCountOutdated()) // the subscription has changed meanwhile
        co_return co_await LoadStory(storyId);
    TellIfOther(shown);
}

void ShownSlots::TellIfOther(StorySlot shown)
{
    if (const auto active = _active->Get(shown.StoryId); active != shown)
        Selected(active);
}

// All that the reader waits for is asked for at once. Who reads in a slot has chosen it, whatever was chosen elsewhere
// since it was shown here.
Task<StorySlot> ShownSlots::PrepareSlot(StorySlot slot)
{
    std::optional<Task<bool>> loading;
    if (_progress->GetOpenSlotsCount(slot.StoryId) > 0) { // else it is a guess without the list
        Choose(slot);
        _lanes->MakeWay();
        loading = LoadSlot(slot);
    }
    co_await _progress->Renew();
    if (_progress->GetOpenSlotsCount(slot.StoryId) == 0)
        co_await LoadSlotsAsync(slot.StoryId, SlotsLoadingMode::Default);
    if (!_active->IsOpen(slot))
        co_return co_await PrepareSlot(_active->Get(slot.StoryId));
    const bool isRead = loading && co_await *loading;
    if (!loading || (isRead && !_chapters->IsLastPlaceKnown(slot))) // another device has read on since the menu opened
        co_await LoadSlot(slot);
    _cache->Get(slot); // throws while it can't be loaded
    co_return slot;
}

// Asks for the slot's save and for its last chapter's. False when one of them can't be read: what can't be read is
// shown closed, and never written over.
Task<bool> ShownSlots::LoadSlot(StorySlot slot, Haste haste)
{
    const auto player = _lanes->Player();
    try {
        for (;; haste = Haste::None) { // after somebody in a hurry has called it off
            const auto turn = co_await (haste == Haste::Highest ? _lanes->EnterSoon(slot) : _lanes->EnterLast(slot));
            if (!co_await IsCancelled(LoadInTurn(slot, {turn.Player, haste})))
                co_return true;
            ThrowIfStopped(player);
            if (!turn.Player.stop_requested())
                throw Cancelled();
        }
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(
            QString("Slot %2 of story %1 can't be read: %3").arg(slot.StoryId).arg(slot.Index).arg(error.what()));
        co_return false;
    }
}

Task<> ShownSlots::LoadInTurn(StorySlot slot, Question question)
{
    const auto save = _cache->LoadInTurn(slot, question);
    if (question.Haste != Haste::Highest)
        co_await Settled(save); // one after another
    const auto place = _progress->GetLastChapter(slot) == 0 ? Finished() : _chapters->LoadLastPlace(slot, question);
    co_await Settled(save);
    co_await place;
    co_await save;
    if (!_cache->Find(slot))
        _cache->AddNew(slot);
    const auto last = _progress->GetChapterPlace(slot, _progress->GetLastChapter(slot));
    _active->TakeOver(slot, std::max(_cache->Find(slot)->GameData->slotMetaData->ChosenAt, last.BegunAt));
}

void ShownSlots::FillOpenSlots(int storyId)
{
    const auto saved = _progress->GetSavedSlots(storyId);
    for (const auto& [index, view] : GetSlotViewModels(storyId))
        if (!view->IsResting && !saved.contains(index))
            _cache->AddNew({storyId, index});
}

// Empty while the number of open slots isn't known.
SlotViewModels ShownSlots::GetSlotViewModels(int storyId) const
{
    SlotViewModels views;
    const bool isBegun =
        _progress->GetOpenSlotsCount(storyId) > 0 ||
        _cache->CanShow({storyId, ISlotsProgress::DEFAULT_START_SLOT}); // the server hasn't taken it yet
    if (!isBegun || _saver->IsCountOutdated())
        return views;
    for (const int index : _active->GetOpen(storyId))
        views[index] = MakeView({storyId, index}, true);
    for (const int index : _progress->GetSavedSlots(storyId))
        if (!views.contains(index))
            views[index] = MakeView({storyId, index}, false);
    return views;
}

std::shared_ptr<SlotViewModel> ShownSlots::MakeView(StorySlot slot, bool isOpen) const
{
    const auto progress = _progress->GetStoryProgress(slot).value_or(StoryProgressModel());
    const bool isNew = isOpen && !_progress->GetSavedSlots(slot.StoryId).contains(slot.Index);
    const auto known = _cache->Find(slot), save = known || !isNew ? known : _cache->AddNew(slot);
    const auto total = _chaptersCount.find(slot.StoryId);
    auto view = std::make_shared<SlotViewModel>(SlotViewModel{
        .StoryId = slot.StoryId,
        .SlotIndex = slot.Index,
        .ChaptersCompleted = progress.ChaptersCompleted,
        .ChaptersTotal = total == _chaptersCount.end() ? 1 : total->second,
        .CurrentChapter = std::max(1, _progress->GetChapterNumber(slot, _progress->GetLastChapter(slot))),
        .StoryModel = save,
        .IsResting = !isOpen,
    });
    if (view->StoryModel) {
        const auto& saved = *view->StoryModel->GameData->slotMetaData;
        view->SlotName = saved.Name;
        view->SlotDescription = saved.Description;
        if (isOpen)
            view->ViewState = _active->StateOf(*view->StoryModel, _active->Get(slot.StoryId));
    }
    return view;
}

// The server has nothing of this story. Perhaps it has lost it: so what this device knows of it is compared first, as
// for any other.
Task<> ShownSlots::BeginStory(int storyId)
{
    const StorySlot first{storyId, ISlotsProgress::DEFAULT_START_SLOT};
    co_await _chapters->GetRemoteChapterProgress(first);
    _cache->AddNew(first);
    FillOpenSlots(storyId);
    co_await _cache->Save(first);
    // Nothing has been read in it yet that an older answer could take back, so the reader needn't wait for a newer one:
    // it is enough that the server knows the story.
    _lanes->NoteTold(first);
    co_await _progress->Refresh();
    if (_progress->GetOpenSlotsCount(storyId) == 0) {
        co_await DelayRealtime(SaveLanes::TimeUntilTold, _lanes->Player());
        co_await _progress->Refresh();
    }
    FillOpenSlots(storyId);
}

Task<> ShownSlots::MoveOldSubscribersSlot(int storyId)
{
    if (!_progress->Stories().Find({storyId, LEGACY_SUBSCRIPTION_SLOT}))
        co_return;
    Log::Error(QString("Migrating %1, from %2 to %3")
            .arg(storyId)
            .arg(LEGACY_SUBSCRIPTION_SLOT)
            .arg(_progress->GetOpenSlotsCount(storyId)));
    co_await _saver->MigrateSaveData();
    co_await _progress->Refresh();
}

void ShownSlots::Choose(StorySlot slot)
{
    const auto before = _active->Get(slot.StoryId);
    _active->Choose(slot);
    TellIfOther(before);
}

// An empty place has nothing to rest: it has only closed.
void ShownSlots::TellResting(StorySlot slot) const
{
    const auto* story = _progress->Stories().Find(slot.StoryId);
    const bool isReadable = !story || !story->UnreadableSlots.contains(slot.Index);
    if (_progress->GetLastChapter(slot) != 0 || !isReadable)
        _notices->TellResting(slot, _active->Get(slot.StoryId));
}

Task<bool> ShownSlots::IsStillOpen(StorySlot slot)
{
    co_await _progress->Renew();
    const bool isOpen = _active->IsOpen(slot);
    if (!isOpen)
        TellResting(slot);
    co_return isOpen;
}

// A new list tells what is open, and what other devices have chosen: before this, whatever their clocks say. Older
// games go by the slot's own save, so it leaves at once.
void ShownSlots::EnterChoices()
{
    for (const auto& [storyId, choice] : _active->TakeChoices()) {
        const StorySlot slot{storyId, choice.Slot}, before = _active->Get(storyId);
        if (_active->IsOpen(slot)) {
            const auto playedAt = _active->Play(storyId, choice);
            const auto note = [&](StoryGameData& data) { data.slotMetaData->ChosenAt = *playedAt; };
            if (playedAt && slot != before && _cache->Change(slot, note))
                Forget(_cache->Save(slot));
        } else {
            TellResting(slot);
            if (_subscriptions) // it may have ended
                Forget(_subscriptions->LoadDataAndCheckStoreAsync(false, true));
        }
        TellIfOther(slot);
    }
    _active->LeaveClosed();
}

Task<> ShownSlots::SelectSlotModelView(StorySlot selected, bool isNeedUpdateProgressFromServer)
{
    if (!_active->IsOpen(selected))
        co_return TellResting(selected);
    FillOpenSlots(selected.StoryId);
    Choose(selected);
    if (!isNeedUpdateProgressFromServer)
        co_return;
    co_await _progress->Renew();
    if (_active->IsOpen(selected))
        co_await _cache->Save(selected);
}

// Each save tells the server in which slot the story goes on, and another device may have chosen one since the page was
// opened.
Task<> ShownSlots::SaveNames(std::shared_ptr<SlotViewModel> view)
{
    const StorySlot slot{view->StoryId, view->SlotIndex};
    const auto rename = [&](StoryGameData& data) {
        data.slotMetaData->Name = view->SlotName;
        data.slotMetaData->Description = view->SlotDescription;
    };
    if (!view->StoryModel || !_cache->Change(slot, rename))
        co_return;
    co_await SettledWithin(PatienceForList, OrLogged(_progress->Renew()), _lanes->Player());
    co_await _cache->Save(slot);
}

} // namespace Code
