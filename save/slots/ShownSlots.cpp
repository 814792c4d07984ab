#include "save/slots/ShownSlots.h"

#include "economy/ISubscriptionsService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "save/ICatalogueMemory.h"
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
constexpr Seconds PatienceForOldNotes = 5s;
constexpr Seconds PatienceForList = 5s;
constexpr Seconds PatienceForRest = 1min; // with a save that nobody waits for, before the next one is asked for

} // namespace

void ShownSlots::Construct(SlotsProgress& progress, StoryModelCache& cache, ISaverService& saver,
    IChapterDataManager& chapters, ISubscriptionsService* subscriptions, SaveLanes& lanes,
    const ICatalogueMemory& catalogueMemory)
{
    _progress = &progress;
    _cache = &cache;
    _saver = &saver;
    _chapters = &chapters;
    _subscriptions = subscriptions;
    _lanes = &lanes;
    _catalogueMemory = &catalogueMemory;
}

void ShownSlots::Initialize()
{
    if (_subscriptions)
        _statusChanges = _subscriptions->SubscriptionStatus().Watch([this](bool) { Clear(); });
}

void ShownSlots::BeginPlayer()
{
    _loads.clear();
    _rest.reset();
    _choices.clear();
}

// The one answer about all slots tells which stories are begun, and the device how they stand. The saves themselves
// come behind the menu.
Task<> ShownSlots::CreateCache(std::map<int, int> chaptersCount, ContextProgress progress)
{
    _chaptersCount = std::move(chaptersCount);
    _progress->ForgetPlayedSlots();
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
    _progress->ForgetPlayedSlots();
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
        order.emplace_back(std::ranges::none_of(SavedSlots(storyId), isUnsent),
            openedAt ? -openedAt->toMSecsSinceEpoch() : 0, storyId);
    }
    std::ranges::sort(order);
    const auto stories = order | std::views::elements<2>;
    return {stories.begin(), stories.end()};
}

Task<> ShownSlots::LearnStory(int storyId)
{
    const auto begunAt = FrameLoop::Current().RealTime();
    const auto saved = SavedSlots(storyId);
    // Another device may have chosen another slot since: only what all saves say now tells which choice was the last.
    const auto isUntold = [&](int index) { return _cache->IsChoiceUntold({storyId, index}); };
    const bool isUncertain = std::ranges::any_of(saved, isUntold);
    bool isNew = false, isWhole = true;
    for (const int index : saved) {
        const StorySlot slot{storyId, index};
        if (!isUncertain && IsKnown(slot))
            continue;
        const auto loading = LoadSlot(slot, _cache->HasUnsentChange(slot) ? Haste::Highest : Haste::None);
        co_await SettledWithin(PatienceForRest, loading, _lanes->Player());
        isNew = true;
        isWhole = isWhole && loading.IsDone() && loading.Result();
    }
    if (!isNew)
        co_return;
    if (isUncertain && isWhole)
        co_await GoOnIn(FindOpenSlot(storyId, begunAt), false);
    Learned(storyId);
}

bool ShownSlots::IsKnown(StorySlot slot) const
{
    return _cache->IsKept(slot) && !_cache->HasUnsentChange(slot) && _chapters->IsLastPlaceKnown(slot);
}

// Who comes while the slots are being loaded waits for the same answers.
Task<> ShownSlots::LoadSlotsAsync(int storyId, SlotsLoadingMode mode)
{
    const auto last = _loads.find(storyId);
    if (mode == SlotsLoadingMode::Default && last != _loads.end() && !last->second.IsDone())
        return last->second;
    if (mode == SlotsLoadingMode::ClearCache) // none is shown before they have been counted
        _progress->OutdateCount();
    const auto loading = LoadStory(storyId);
    _loads.insert_or_assign(storyId, loading);
    return loading;
}

Task<> ShownSlots::LoadStory(int storyId)
{
    const auto begunAt = FrameLoop::Current().RealTime();
    FillOpenSlots(storyId);
    const auto active = GetActiveSlot(storyId);
    std::map<int, Task<bool>> loads;
    if (_progress->Stories().Find(active)) // needn't wait for the list
        loads.emplace(active.Index, LoadSlot(active));
    co_await _progress->Renew();
    if (_progress->GetOpenSlotsCount(storyId) == 0)
        co_return co_await BeginStory(storyId);
    co_await MoveOldSubscribersSlot(storyId);
    // Another device has chosen another slot, perhaps since its save was loaded here: that save tells when.
    if (_progress->Stories().GetActiveSlot(storyId) != GetActiveSlot(storyId).Index)
        _cache->Outdate();
    FillOpenSlots(storyId);
    auto asked = SavedSlots(storyId);
    for (const auto& [index, _] : GetSlotViewModels(storyId))
        if (!_cache->IsNew({storyId, index})) // the list may not tell of it yet, or another device has given it up
            asked.insert(index);
    for (const int index : asked)
        if (!loads.contains(index))
            loads.emplace(index,
                LoadSlot({storyId, index}, index == GetActiveSlot(storyId).Index ? Haste::Highest : Haste::Little));
    bool isWhole = true;
    for (const auto& [_, load] : loads)
        isWhole &= co_await load;
    if (_progress->IsCountOutdated()) // the subscription has changed meanwhile
        co_return co_await LoadStory(storyId);
    // While a save is missing, it may be the one that another device has chosen: the server keeps what it has.
    co_await GoOnIn(FindOpenSlot(storyId, begunAt), isWhole);
}

// All that the reader waits for is asked for at once. Who reads in a slot has chosen it, whatever was chosen elsewhere
// since it was shown here.
Task<> ShownSlots::PrepareSlot(StorySlot slot)
{
    std::optional<Task<bool>> loading;
    const bool isChoice = _progress->GetOpenSlotsCount(slot.StoryId) > 0; // and not a guess without the list
    if (isChoice) {
        NoteOwnChoice(slot);
        _lanes->MakeWay();
        loading = LoadSlot(slot);
    }
    co_await _progress->Renew();
    if (_progress->GetOpenSlotsCount(slot.StoryId) == 0)
        co_await LoadSlotsAsync(slot.StoryId, SlotsLoadingMode::Default);
    const bool isRead = loading && co_await *loading;
    if (!loading || (isRead && !_chapters->IsLastPlaceKnown(slot))) // another device has read on since the menu opened
        co_await LoadSlot(slot);
    co_await LoadOldNotes(slot);
    _cache->Get(slot); // throws while it can't be loaded
    const auto last = _choices.find(slot.StoryId);
    if (last != _choices.end() && last->second.Slot != slot) // the player has changed to another one meanwhile
        co_return;
    if (isChoice) {
        const bool isOther = slot != GetActiveSlot(slot.StoryId);
        TellChoice(slot);
        _progress->Play(slot);
        if (isOther)
            Selected(slot);
    }
    _cache->Select(slot, slot.Index); // the server may still name another one as the active one
    if (_cache->IsChoiceUntold(slot)) // it counts also if the story doesn't open
        Forget(_cache->Save(slot));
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
        _cache->AddNew(slot, GetActiveSlot(slot.StoryId).Index);
}

Task<> ShownSlots::LoadSave(StorySlot slot)
{
    co_await _cache->Load(slot);
    if (!_cache->Find(slot))
        _cache->AddNew(slot, slot.Index);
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
    const auto save = _cache->Find(slot);
    if (!save)
        return SavedSlots(slot.StoryId).contains(slot.Index) ? std::nullopt : std::optional<qint64>(0);
    const auto chosenAt = save->GameData->slotMetaData->ChosenAt;
    const int chapter = _progress->GetLastChapter(slot);
    if (chapter == 0)
        return chosenAt;
    const auto place = _chapters->GetChapterPlace(slot, chapter);
    return place ? std::optional(std::max(chosenAt, place->BegunAt)) : std::nullopt;
}

// The order in which slots are open: first those where something was read, the latest first, last those without a save.
// It is the same on all devices: the one that was chosen last is known also where the device's copies are old. Where an
// older game has noted no time the number decides.
std::vector<int> ShownSlots::NewestFirst(int storyId) const
{
    const auto saved = SavedSlots(storyId);
    const auto lastChosen = FindLastChosen(storyId);
    std::vector<std::tuple<bool, bool, bool, qint64, int>> order;
    for (int index = ISlotsProgress::DEFAULT_START_SLOT; index <= ISlotsProgress::MAX_SLOTS; ++index) {
        const StorySlot slot{storyId, index};
        order.emplace_back(_progress->GetLastChapter(slot) == 0, !saved.contains(index), slot != lastChosen,
            -PlayedAt(slot).value_or(0), index);
    }
    std::ranges::sort(order);
    const auto numbers = order | std::views::elements<4>;
    return {numbers.begin(), numbers.end()};
}

void ShownSlots::FillOpenSlots(int storyId)
{
    for (const auto& [index, view] : GetSlotViewModels(storyId))
        if (!view->IsResting && !SavedSlots(storyId).contains(index))
            _cache->AddNew({storyId, index}, GetActiveSlot(storyId).Index);
}

// As many are open as the server counts. If there are more saves, the last ones in that order rest; before the order is
// known none does.
int ShownSlots::CountOpen(int storyId) const
{
    const int counted = _progress->GetOpenSlotsCount(storyId);
    if (counted == 0 && _cache->IsKept({storyId, ISlotsProgress::DEFAULT_START_SLOT})) // the server hasn't taken it yet
        return 1 + _progress->IsSubscribed();
    const auto saved = SavedSlots(storyId);
    const bool isOrderKnown =
        std::ranges::all_of(saved, [&](int index) { return PlayedAt({storyId, index}).has_value(); });
    return counted == 0 || isOrderKnown ? counted : std::max(counted, int(saved.size()));
}

// Empty while the number of open slots isn't known.
SlotViewModels ShownSlots::GetSlotViewModels(int storyId) const
{
    SlotViewModels views;
    const auto saved = SavedSlots(storyId);
    int places = CountOpen(storyId);
    if (places == 0 || _progress->IsCountOutdated())
        return views;
    for (const int index : NewestFirst(storyId)) {
        const bool isOpen = places-- > 0;
        if (isOpen || saved.contains(index)) {
            views[index] = MakeView({storyId, index});
            views[index]->IsResting = !isOpen;
        }
    }
    return views;
}

std::shared_ptr<SlotViewModel> ShownSlots::MakeView(StorySlot slot) const
{
    const auto progress = _progress->GetStoryProgress(slot).value_or(StoryProgressModel());
    const auto total = _chaptersCount.find(slot.StoryId);
    auto view = std::make_shared<SlotViewModel>(SlotViewModel{
        .StoryId = slot.StoryId,
        .SlotIndex = slot.Index,
        .ChaptersCompleted = progress.ChaptersCompleted,
        .ChaptersTotal = total == _chaptersCount.end() ? 1 : total->second,
        .CurrentChapter = std::max(1, _progress->GetChapterNumber(slot, _progress->GetLastChapter(slot))),
        .StoryModel = _cache->Find(slot),
    });
    if (view->StoryModel) {
        const auto& saved = *view->StoryModel->GameData->slotMetaData;
        view->SlotName = saved.Name;
        view->SlotDescription = saved.Description;
    }
    return view;
}

// Another device may have changed to another slot since the menu opened here: the last choice counts.
StorySlot ShownSlots::FindLastChosen(int storyId) const
{
    const auto active = _progress->GetActiveSlot(storyId);
    const StorySlot onServer{storyId, _progress->Stories().GetActiveSlot(storyId)};
    return _cache->ChosenAt(onServer) > _cache->ChosenAt(active) ? onServer : active;
}

// The one that was chosen or read last by all saves, once they have been loaded: what the server names may be an older
// choice, which came late with another save.
StorySlot ShownSlots::FindLastPlayed(int storyId) const
{
    auto last = FindLastChosen(storyId);
    for (const int index : SavedSlots(storyId))
        if (const StorySlot slot{storyId, index}; PlayedAt(last) && PlayedAt(slot) > PlayedAt(last))
            last = slot;
    return last;
}

// When there are more saves than open slots, the story goes on in one that is open. That is no choice of the player's,
// and what the device has kept may be old: so nobody is told.
StorySlot ShownSlots::GetActiveSlot(int storyId) const
{
    return OpenOne(_progress->GetActiveSlot(storyId));
}

// Where the story goes on once its saves have been loaded. What the player has chosen here meanwhile is later than all
// that they tell, also where another device's clock is ahead.
StorySlot ShownSlots::FindOpenSlot(int storyId, Seconds loadedSince)
{
    const auto last = FindLastPlayed(storyId);
    const auto own = _choices.find(storyId);
    if (own == _choices.end() || own->second.At < loadedSince)
        return OpenOne(last);
    const auto chosen = own->second.Slot;
    if (chosen == last || OpenOne(chosen) != chosen)
        return OpenOne(last);
    _cache->NoteChoice(chosen, PlayedAt(last));
    return chosen;
}

// The slot itself, unless it rests.
StorySlot ShownSlots::OpenOne(StorySlot slot) const
{
    if (int(SavedSlots(slot.StoryId).size()) <= _progress->GetOpenSlotsCount(slot.StoryId))
        return slot;
    const auto order = NewestFirst(slot.StoryId);
    const bool isOpen = std::ranges::find(order, slot.Index) - order.begin() < CountOpen(slot.StoryId);
    return isOpen ? slot : StorySlot{slot.StoryId, order.front()};
}

void ShownSlots::NoteOwnChoice(StorySlot slot)
{
    _choices.insert_or_assign(slot.StoryId, Choice{slot, FrameLoop::Current().RealTime()});
}

// The server has nothing of this story. Perhaps it has lost it: so what this device knows of it is compared first, as
// for any other.
Task<> ShownSlots::BeginStory(int storyId)
{
    const StorySlot first{storyId, ISlotsProgress::DEFAULT_START_SLOT};
    co_await _chapters->GetRemoteChapterProgress(first);
    _cache->AddNew(first, first.Index);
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

// To the other devices, unless they know it already.
void ShownSlots::TellChoice(StorySlot slot)
{
    const auto last = FindLastPlayed(slot.StoryId);
    if (slot != last || slot != GetActiveSlot(slot.StoryId) ||
        slot.Index != _progress->Stories().GetActiveSlot(slot.StoryId))
        _cache->NoteChoice(slot, PlayedAt(last));
}

Task<> ShownSlots::SelectSlotModelView(StorySlot selected, bool isNeedUpdateProgressFromServer)
{
    if (OpenOne(selected) == selected) {
        NoteOwnChoice(selected);
        TellChoice(selected);
    }
    return GoOnIn(selected, isNeedUpdateProgressFromServer);
}

Task<> ShownSlots::GoOnIn(StorySlot selected, bool isNeedUpdateProgressFromServer)
{
    const auto views = GetSlotViewModels(selected.StoryId);
    if (!views.contains(selected.Index) || views.at(selected.Index)->IsResting)
        co_return;
    const bool isOther = selected != GetActiveSlot(selected.StoryId);
    _progress->Play(selected);
    for (const auto& [index, view] : views)
        if (view->StoryModel)
            _cache->Select({selected.StoryId, index}, selected.Index);
    if (isOther)
        Selected(selected);
    const auto isUnsent = [&](const auto& view) {
        return view.second->StoryModel && _cache->HasUnsentChange({selected.StoryId, view.first});
    };
    if (!isNeedUpdateProgressFromServer) {
        for (const auto& [index, _] : views | std::views::filter(isUnsent))
            if (const StorySlot slot{selected.StoryId, index}; _cache->IsChoiceUntold(slot))
                Forget(_cache->Save(slot));
        co_return;
    }
    if (std::ranges::none_of(views, isUnsent))
        co_return;
    if (isUnsent(*views.find(selected.Index)))
        co_await _cache->Save(selected); // from which the server learns it for all
    std::vector<Task<>> saves;
    for (const auto& [index, _] : views | std::views::filter(isUnsent))
        saves.push_back(_cache->Save({selected.StoryId, index}));
    co_await WhenAll(std::move(saves));
    co_await _progress->Refresh();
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

// Before the server has told of the subscription for the first time, a change of it is only what the device remembers,
// and the number of slots is still right.
void ShownSlots::Clear()
{
    if (_subscriptions->IsTold())
        _progress->OutdateCount();
    Cleared();
}

} // namespace Code
