#include "save/slots/ShownSlots.h"

#include "economy/ISubscriptionsService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/SettledInTurn.h"
#include "platform/SettledWithin.h"
#include "save/IChapterDataManager.h"
#include "save/ISaverService.h"
#include "save/IShownSlots.h"
#include "save/ISlotsProgress.h"
#include "save/SaveLanes.h"
#include "save/slots/SlotsProgress.h"
#include "save/slots/StoryModelCache.h"

#include <ranges>

namespace Code {

namespace {

constexpr int LEGACY_SUBSCRIPTION_SLOT = 0;
constexpr Seconds PatienceOfMenu = 5s;    // for the slots of all stories together
constexpr Seconds PatienceForSlots = 10s; // of a story, after the last one that was loaded
constexpr Seconds PatienceForOldNotes = 5s;

} // namespace

void ShownSlots::Construct(SlotsProgress& progress, StoryModelCache& cache, ISaverService& saver,
    IChapterDataManager& chapters, ISubscriptionsService* subscriptions, SaveLanes& lanes)
{
    _progress = &progress;
    _cache = &cache;
    _saver = &saver;
    _chapters = &chapters;
    _subscriptions = subscriptions;
    _lanes = &lanes;
}

void ShownSlots::Initialize()
{
    if (_subscriptions)
        _statusChanges = _subscriptions->SubscriptionStatus().Watch([this](bool) { Clear(); });
}

void ShownSlots::BeginPlayer()
{
    Outdate();
    _builds.clear();
}

// The menu waits only some seconds for the slots. Where the server is silent, whoever comes to the story waits for them
// there.
Task<> ShownSlots::CreateCache(std::map<int, int> chaptersCount, ContextProgress progress)
{
    _chaptersCount = std::move(chaptersCount);
    _progress->ForgetPlayedSlots();
    if (co_await _chapters->SendUnsent())
        co_await _saver->UpdateSaveData();
    co_await BuildAll(std::move(progress));
}

// Which slot of each story is active is asked for before the saves are loaded: if the player chooses another one
// meanwhile, that stays.
Task<> ShownSlots::RenewCache(std::map<int, int> chaptersCount)
{
    _chaptersCount = std::move(chaptersCount);
    _progress->ForgetPlayedSlots();
    co_await _progress->Refresh();
    co_await BuildAll({});
}

Task<> ShownSlots::BuildAll(ContextProgress progress)
{
    std::vector<Task<>> builds;
    for (const int storyId : _progress->Stories().GetStoryIds())
        builds.push_back(BuildAnew(storyId));
    const auto end = FrameLoop::Current().RealTime() + PatienceOfMenu;
    for (size_t i = 0; i < builds.size(); ++i) {
        if (const auto left = end - FrameLoop::Current().RealTime(); left > 0s) // each further wait would take a frame
            co_await SettledWithin(left, builds[i], _lanes->Player());
        Report(progress, float(i + 1) / float(builds.size()), QString("%1 stories' slots loaded").arg(i + 1));
        if (builds[i].IsDone())
            co_await builds[i];
        else
            Forget(builds[i]);
    }
}

// One that was begun for the last menu may still be running.
Task<> ShownSlots::BuildAnew(int storyId)
{
    co_await UntilBuilt(storyId);
    if (!_progress->IsCountOutdated()) // else whoever comes to the story asks anew
        co_await Build(storyId, false);
}

Task<> ShownSlots::LoadSlotsAsync(int storyId, SlotsLoadingMode mode)
{
    co_await LoadReadableSlots(storyId, mode);
    if (const auto late = _lateSlots.find(storyId); late != _lateSlots.end())
        co_await Settled(late->second);
}

Task<> ShownSlots::LoadReadableSlots(int storyId, SlotsLoadingMode mode)
{
    const auto player = _lanes->Player();
    co_await UntilBuilt(storyId);
    if (mode == SlotsLoadingMode::ClearCache) {
        _viewModels.erase(storyId);
        _cache->Outdate(storyId);
    }
    if (!IsWhole(storyId))
        co_await Build(storyId, !_viewModels.contains(storyId));
    ThrowIfStopped(player);
    if (!_viewModels.contains(storyId)) // the subscription has changed meanwhile
        co_await LoadReadableSlots(storyId, SlotsLoadingMode::Default);
}

bool ShownSlots::IsBeingBuilt(int storyId) const
{
    const auto build = _builds.find(storyId);
    return build != _builds.end() && !build->second.IsDone();
}

Task<> ShownSlots::UntilBuilt(int storyId)
{
    const auto player = _lanes->Player();
    while (IsBeingBuilt(storyId)) {
        co_await Settled(Task<>(_builds.at(storyId)));
        ThrowIfStopped(player);
    }
}

// One at a time for each story: an older build would bring back slots that are closed by now.
Task<> ShownSlots::Build(int storyId, bool isNeedUpdateProgressFromServer)
{
    return _builds.insert_or_assign(storyId, CreateSlotViewModelsForStoryAsync(storyId, isNeedUpdateProgressFromServer))
        .first->second;
}

// Whether all of a story's saves have been loaded: some may have been too late when its slots were built.
bool ShownSlots::IsWhole(int storyId) const
{
    const auto views = _viewModels.find(storyId);
    return views != _viewModels.end() && std::ranges::none_of(views->second, [&](const auto& view) {
        return !view.second->StoryModel && _progress->Stories().Find({storyId, view.first});
    });
}

Task<> ShownSlots::LoadNewest(StorySlot slot)
{
    co_await _cache->Load(slot, std::nullopt);
}

Task<> ShownSlots::PrepareSlot(StorySlot slot)
{
    // If the slots are only being built now, for the story's page, the server has just been asked and needn't be asked
    // again.
    const bool isBuiltNow = IsBeingBuilt(slot.StoryId) || !_viewModels.contains(slot.StoryId);
    co_await UntilBuilt(slot.StoryId);
    if (const auto views = GetSlotViewModels(slot.StoryId);
        !views.contains(slot.Index) || !views.at(slot.Index)->StoryModel)
        co_await LoadReadableSlots(slot.StoryId, SlotsLoadingMode::Default);
    if (!isBuiltNow)
        co_await _progress->Refresh();
    co_await OrLogged(LoadNewest(slot)); // also one that has been closed since
    co_await LoadOldNotes(slot);
    _cache->Get(slot);                // throws while it can't be loaded
    _cache->Select(slot, slot.Index); // the server may still name another one as the active one
}

// Older games have noted what was read of a chapter only in that chapter's own save, so all of them are loaded.
Task<> ShownSlots::LoadOldNotes(StorySlot slot)
{
    const auto notes = _progress->GetChapterPlace(slot, _progress->GetLastChapter(slot)).Notes;
    if (notes.empty() || notes.front().Id != 0)
        co_return;
    const auto ids = _progress->Stories().Find(slot)->Chapters | std::views::keys;
    const auto loading = OrLogged(_chapters->LoadPlaces(slot, {ids.begin(), ids.end()}));
    co_await SettledWithin(PatienceForOldNotes, loading, _lanes->Player());
}

Task<> ShownSlots::CreateSlotViewModelsForStoryAsync(int storyId, bool isNeedUpdateProgressFromServer)
{
    // A story that seems new may have been begun on another device since.
    if (isNeedUpdateProgressFromServer) {
        co_await _progress->Refresh();
        if (_progress->GetOpenSlotsCount(storyId) == 0)
            co_return co_await BeginStory(storyId);
    }
    co_await MoveOldSubscribersSlot(storyId);

    const auto known = GetSlotViewModels(storyId);
    const auto saved = SavedSlots(storyId);
    _viewModels[storyId].clear();
    for (const int index : saved)
        if (known.contains(index))
            _viewModels[storyId][index] = known.at(index);
        else
            AddView({storyId, index}, {});
    OpenAsManyAsCounted(storyId);
    std::vector<Task<>> loads;
    for (const int index : saved)
        if (_progress->Stories().Find({storyId, index}))
            loads.push_back(LoadSlotViewModelAsync({storyId, index}));
    co_await SettledInTurn(PatienceForSlots, loads);
    for (const auto& load : loads)
        if (load.IsDone())
            load.Result();
    std::erase_if(loads, [](const auto& load) { return load.IsDone(); });
    if (!loads.empty())
        _lateSlots.insert_or_assign(storyId, OpenWhenLoaded(storyId, std::move(loads)));
    if (_progress->IsCountOutdated()) {
        _viewModels.erase(storyId);
        co_return;
    }
    const auto isThere = [&](int index) { return GetSlotViewModels(storyId).contains(index); };
    if (!std::ranges::all_of(saved, isThere)) // the subscription has changed meanwhile
        co_return co_await CreateSlotViewModelsForStoryAsync(storyId, isNeedUpdateProgressFromServer);
    OpenAsManyAsCounted(storyId);
    // While a save is missing, it may be the one that another device has chosen: the server keeps what it has.
    co_await SelectSlotModelView(FindOpenSlot(storyId), isNeedUpdateProgressFromServer && IsWhole(storyId));
}

// Slots whose saves come late are shown closed until then.
Task<> ShownSlots::OpenWhenLoaded(int storyId, std::vector<Task<>> loads)
{
    co_await WhenAll(std::move(loads));
    co_await UntilBuilt(storyId);
    if (!_viewModels.contains(storyId))
        co_return;
    OpenAsManyAsCounted(storyId);
    co_await SelectSlotModelView(FindOpenSlot(storyId), false);
}

std::set<int> ShownSlots::SavedSlots(int storyId) const
{
    const auto* story = _progress->Stories().Find(storyId);
    if (!story)
        return {};
    auto saved = story->UnreadableSlots;
    for (const auto& [index, _] : story->Slots)
        saved.insert(index);
    saved.erase(LEGACY_SUBSCRIPTION_SLOT);
    return saved;
}

// When a chapter was begun in it or the player chose it, whichever came last. Nothing while that isn't known.
std::optional<qint64> ShownSlots::PlayedAt(StorySlot slot) const
{
    const auto& views = _viewModels.at(slot.StoryId);
    const auto view = views.find(slot.Index);
    if (view == views.end())
        return 0;
    if (!view->second->StoryModel)
        return std::nullopt;
    const auto chosenAt = view->second->StoryModel->GameData->slotMetaData->ChosenAt;
    const int chapter = _progress->GetLastChapter(slot);
    if (chapter == 0)
        return chosenAt;
    const auto place = _chapters->GetChapterPlace(slot, chapter);
    return place ? std::optional(std::max(chosenAt, place->BegunAt)) : std::nullopt;
}

// The order in which slots are open: first those where something was read, the latest first, last those without a save.
// It is the same on all devices. Where an older game has noted no time the number decides.
std::vector<int> ShownSlots::NewestFirst(int storyId) const
{
    const auto saved = SavedSlots(storyId);
    std::vector<std::tuple<bool, bool, qint64, int>> order;
    for (int index = ISlotsProgress::DEFAULT_START_SLOT; index <= ISlotsProgress::MAX_SLOTS; ++index) {
        const StorySlot slot{storyId, index};
        order.emplace_back(
            _progress->GetLastChapter(slot) == 0, !saved.contains(index), -PlayedAt(slot).value_or(0), index);
    }
    std::ranges::sort(order);
    const auto numbers = order | std::views::elements<3>;
    return {numbers.begin(), numbers.end()};
}

// Opens as many slots as the server counts. If there are more saves, the last ones in that order rest; before the order
// is known none does.
void ShownSlots::OpenAsManyAsCounted(int storyId)
{
    auto& views = _viewModels[storyId];
    const auto isKnown = [&](const auto& view) { return PlayedAt({storyId, view.first}).has_value(); };
    int places = _progress->GetOpenSlotsCount(storyId);
    if (!std::ranges::all_of(views, isKnown))
        places = std::max(places, int(SavedSlots(storyId).size()));
    for (const int index : NewestFirst(storyId)) {
        const bool isOpen = places-- > 0;
        if (isOpen && !views.contains(index))
            CreateNewSlotViewModel({storyId, index}, _progress->GetActiveSlot(storyId).Index);
        const auto view = views.find(index);
        if (view != views.end())
            view->second->IsResting = !isOpen;
    }
}

void ShownSlots::Recount(int storyId)
{
    if (_viewModels.contains(storyId))
        OpenAsManyAsCounted(storyId);
}

// The active one, unless it rests. Another device may have changed to another slot since the menu opened here: the last
// choice counts.
StorySlot ShownSlots::FindOpenSlot(int storyId) const
{
    auto active = _progress->GetActiveSlot(storyId);
    const StorySlot onServer{storyId, _progress->Stories().GetActiveSlot(storyId)};
    if (_cache->ChosenAt(onServer) > _cache->ChosenAt(active))
        active = onServer;
    const auto& views = _viewModels.at(storyId);
    const bool isOpen = views.contains(active.Index) && !views.at(active.Index)->IsResting;
    return isOpen ? active : StorySlot{storyId, NewestFirst(storyId).front()};
}

// The server has nothing of this story. Perhaps it has lost it: so what this device knows of it is compared first, as
// for any other.
Task<> ShownSlots::BeginStory(int storyId)
{
    const StorySlot first{storyId, ISlotsProgress::DEFAULT_START_SLOT};
    co_await _chapters->GetRemoteChapterProgress(first);
    CreateNewSlotViewModel(first, first.Index);
    if (_progress->IsSubscribed())
        CreateNewSlotViewModel({storyId, first.Index + 1}, first.Index);
    co_await _cache->Save(first);
    // Nothing has been read in it yet that an older answer could take back, so the reader needn't wait for a newer one:
    // it is enough that the server knows the story.
    _lanes->NoteTold(first);
    co_await _progress->Refresh();
    if (_progress->GetOpenSlotsCount(storyId) > 0)
        co_return;
    co_await DelayRealtime(SaveLanes::TimeUntilTold, _lanes->Player());
    co_await _progress->Refresh();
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

Task<StorySave> ShownSlots::LoadStoryModelAsync(StorySlot slot)
{
    const auto* progress = _progress->Stories().Find(slot);
    return _cache->Load(slot, progress ? std::optional(*progress) : std::nullopt);
}

Task<> ShownSlots::LoadSave(StorySlot slot)
{
    if (!co_await LoadStoryModelAsync(slot))
        CreateNewSlotViewModel(slot, slot.Index);
}

// What can't be read is shown closed and never written over.
Task<> ShownSlots::LoadSlotViewModelAsync(StorySlot slot)
{
    const auto progress = *_progress->Stories().Find(slot);
    const auto views = GetSlotViewModels(slot.StoryId);
    if (views.contains(slot.Index) && views.at(slot.Index)->StoryModel && _cache->IsCurrent(slot, progress))
        co_return;
    const auto player = _lanes->Player();
    // It may be closed meanwhile.
    const auto isShown = [&] { return GetSlotViewModels(slot.StoryId).contains(slot.Index); };
    SlotViewModel view;
    try {
        view.StoryModel = co_await LoadStoryModelAsync(slot);
        if (!isShown())
            co_return;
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
    ThrowIfStopped(player);
    if (isShown())
        AddView(slot, std::move(view));
}

void ShownSlots::CreateNewSlotViewModel(StorySlot slot, int activeSlot)
{
    AddView(slot, {.CurrentChapter = 1, .StoryModel = _cache->AddNew(slot, activeSlot)});
}

void ShownSlots::AddView(StorySlot slot, SlotViewModel view)
{
    view.StoryId = slot.StoryId;
    view.SlotIndex = slot.Index;
    const auto count = _chaptersCount.find(view.StoryId);
    view.ChaptersTotal = count == _chaptersCount.end() ? 1 : count->second;
    _viewModels[view.StoryId][view.SlotIndex] = std::make_shared<SlotViewModel>(std::move(view));
}

Task<> ShownSlots::SelectSlotModelView(StorySlot selected, bool isNeedUpdateProgressFromServer)
{
    const auto views = GetSlotViewModels(selected.StoryId);
    if (!views.contains(selected.Index) || views.at(selected.Index)->IsResting)
        co_return;
    const auto last = _progress->GetActiveSlot(selected.StoryId);
    const bool isOther = selected != last;
    if (isOther)
        _cache->NoteChoice(selected, last);
    _progress->Play(selected);
    std::vector<Task<>> saves;
    for (const auto& [index, view] : views) {
        const StorySlot slot{selected.StoryId, index};
        if (!view->StoryModel)
            continue;
        _cache->Select(slot, selected.Index);
        if (!_cache->HasUnsentChange(slot))
            continue;
        if (isNeedUpdateProgressFromServer)
            saves.push_back(_cache->Save(slot));
        else if (_cache->IsChoiceUntold(slot))
            Forget(_cache->Save(slot));
    }
    if (isOther)
        Selected(selected);
    if (saves.empty())
        co_return;
    co_await WhenAll(std::move(saves));
    co_await _progress->Refresh();
}

// Named as the saves are now: other devices change that, too.
SlotViewModels ShownSlots::GetSlotViewModels(int storyId) const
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

void ShownSlots::Clear()
{
    _viewModels.clear();
    _progress->OutdateCount();
    Cleared();
}

void ShownSlots::Outdate()
{
    _viewModels.clear();
    _cache->OutdateAll();
}

} // namespace Code
