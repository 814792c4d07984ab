#include "save/slots/StoryModelCache.h"

#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "save/ChapterSaves.h"
#include "save/IChapterDataManager.h"
#include "save/ISaverService.h"
#include "save/SaveLanes.h"
#include "save/SaveLoad.h"
#include "save/slots/ActiveSlots.h"
#include "save/slots/StoryModelCopy.h"

#include <ranges>

namespace Code {

namespace {

using SavedStory = SaverSystem::StoryModel;

constexpr Seconds PatienceForNewerList = 5s;

QString GetSlotKey(StorySlot slot)
{
    return QString("StoryModelCache:%1:slot_%2").arg(slot.StoryId).arg(slot.Index);
}

QString GetServerKey(StorySlot slot)
{
    return QString("story_%1_slot_%2").arg(slot.StoryId).arg(slot.Index);
}

StoryGameData NewGameData(SlotViewState state)
{
    StoryGameData data;
    data.version = StoryGameData::CurrentVersion;
    data.heroName = "";
    data.slotMetaData = SlotMetaData{.IsOpen = true, .ViewState = state};
    data.statsCostumes = StatsCostumesDataChapters();
    data.chaptersEquippedItems = ChaptersEquippedItemsData();
    data.wardrobeCharactersOrder = std::vector<int>();
    return data;
}

// Old saves lack what later ones have.
SavedStory Complete(SavedStory save)
{
    if (!save.GameData)
        save.GameData = NewGameData(SlotViewState::Inactive);
    if (!save.GameData->slotMetaData)
        save.GameData->slotMetaData = SlotMetaData{.IsOpen = true};
    return save;
}

std::set<QString> MissingIn(const std::optional<StoryGameData>& data)
{
    return data.value_or(StoryGameData{.wardrobeCharactersData = {}}).Missing();
}

std::optional<StoryModelCopy> ReadCopy(const QString& key, const QString& text)
{
    try {
        return StoryModelCopy::FromText(text.toUtf8());
    } catch (const JsonError& error) {
        Log::Error(key + ": " + error.what());
        return std::nullopt;
    }
}

} // namespace

void StoryModelCache::Construct(ISaverService& saver, ILocalSaveLoad& device, ServerMemory& serverMemory,
    SaveLanes& lanes, ChapterSaves& chapters, IChapterDataManager& places, const ActiveSlots& active)
{
    _saver = &saver;
    _device = &device;
    _serverMemory = &serverMemory;
    _lanes = &lanes;
    _chapters = &chapters;
    _places = &places;
    _active = &active;
    _subscriptions += lanes.OfferAgain.Subscribe([this] { Forget(OfferRefused()); });
    _subscriptions += chapters.Voided.Subscribe([this](StorySlot slot) { ForgetVoid(slot); });
}

// What was read here is void, and so are the names and clothes that were chosen there.
void StoryModelCache::ForgetVoid(StorySlot slot)
{
    const auto entry = FindEntry(slot);
    if (!entry)
        return;
    if (_chapters->WasRead(slot)) {
        const auto onServer = entry->OnServer.Latest();
        entry->OnServer = ServerCopy(onServer); // without what has perhaps arrived
        entry->AskedAt.reset();
        Change(slot, [&](StoryGameData& data) {
            auto kept = std::exchange(data, onServer.GameData.value_or(data));
            data.slotMetaData = std::move(kept.slotMetaData);
            data.statsCostumes = std::move(kept.statsCostumes);
        });
    }
    if (_chapters->WasBegunAnew(slot)) // what costumes have brought there, its chapter tells by itself
        Change(slot, [](StoryGameData& data) { data.statsCostumes = StatsCostumesDataChapters(); });
    Forget(Save(slot));
}

// Each save tells the server in which slot its story goes on: another device may have chosen one meanwhile.
Task<> StoryModelCache::OfferRefused()
{
    const auto isRefused = [](const EntryPtr& entry) { return entry && entry->IsRefused; };
    if (std::ranges::none_of(_entries | std::views::values, isRefused))
        co_return;
    co_await SettledWithin(PatienceForNewerList, OrLogged(_saver->RenewSaveData()), _lanes->Player());
    for (const auto& entry : std::map(_entries) | std::views::values | std::views::filter(isRefused))
        Forget(Send(entry));
}

StorySave StoryModelCache::Find(StorySlot slot)
{
    const auto entry = FindEntry(slot);
    return entry ? entry->Model : nullptr;
}

StorySave StoryModelCache::Get(StorySlot slot)
{
    return GetEntry(slot)->Model;
}

StoryModelCache::EntryPtr StoryModelCache::GetEntry(StorySlot slot)
{
    if (auto entry = FindEntry(slot))
        return entry;
    throw std::invalid_argument("no active slot for story: " + std::to_string(slot.StoryId));
}

StoryModelCache::EntryPtr StoryModelCache::FindEntry(StorySlot slot)
{
    if (auto changed = FindChanged(slot))
        return changed;
    if (_entries.contains(slot))
        return nullptr;
    const auto kept = _serverMemory->Find<SavedStory>(GetServerKey(slot));
    if (!kept || kept->Slot() != slot)
        return _entries[slot] = nullptr;
    const auto entry = Put(*kept, *kept);
    entry->IsFromMemory = true;
    return entry;
}

// One that is in memory, or that was changed here and isn't sent yet.
StoryModelCache::EntryPtr StoryModelCache::FindChanged(StorySlot slot)
{
    if (const auto known = _entries.find(slot); known != _entries.end())
        return known->second;
    const auto key = GetSlotKey(slot);
    auto copy = ReadCopy(key, _device->LoadData({key}));
    if (!copy)
        return nullptr;
    const auto entry = Put(*copy, copy->Known.value_or(SavedStory()));
    if (copy->Tried)
        entry->OnServer.NoteSending(Complete(*copy->Tried));
    return entry;
}

// Whoever holds the slot's object sees the new contents.
StoryModelCache::EntryPtr StoryModelCache::Put(SavedStory save, SavedStory known)
{
    auto& entry = _entries[save.Slot()];
    if (!entry)
        entry = std::make_shared<Entry>();
    *entry->Model = Complete(std::move(save));
    entry->OnServer = ServerCopy(Complete(std::move(known)));
    return entry;
}

bool StoryModelCache::Entry::HasUnsentChange() const
{
    return *Model != OnServer.Latest();
}

QByteArray StoryModelCache::Entry::ToText() const
{
    return HasUnsentChange() ? StoryModelCopy{*Model, OnServer.Latest(), OnServer.LastTry()}.ToText() : "null";
}

bool StoryModelCache::Change(StorySlot slot, const std::function<void(StoryGameData&)>& change)
{
    const auto entry = FindEntry(slot);
    if (!entry)
        return false;
    change(*entry->Model->GameData);
    _device->KeepData(GetSlotKey(slot), [entry] { return entry->ToText(); });
    return true;
}

void StoryModelCache::Choose(StorySlot slot, int itemId, const std::function<void(int)>& wear)
{
    const auto entry = FindEntry(slot);
    if (!entry)
        return wear(itemId);
    constexpr int anythingElse = -1;
    wear(anythingElse);
    const auto other = *entry->Model;
    wear(itemId);
    if (!entry->HasUnsentChange())
        entry->AskedAt.reset(); // only what the server has now tells whether there is anything to send
    entry->OnServer.NoteChoice(*entry->Model, other);
}

bool StoryModelCache::HasUnsentChange(StorySlot slot)
{
    const auto entry = FindChanged(slot);
    return entry && entry->HasUnsentChange();
}

bool StoryModelCache::CanShow(StorySlot slot) const
{
    const auto known = _entries.find(slot);
    return known == _entries.end() ? _serverMemory->Has(GetServerKey(slot)) : known->second != nullptr;
}

bool StoryModelCache::IsNew(StorySlot slot)
{
    const auto entry = FindEntry(slot);
    return entry && entry->IsNew;
}

Task<StorySave> StoryModelCache::Load(StorySlot slot)
{
    const auto turn = co_await _lanes->EnterSoon(slot);
    co_return co_await LoadInTurn(slot, turn.Player);
}

Task<> StoryModelCache::LoadOrAdd(StorySlot slot)
{
    co_await Load(slot);
    if (!FindEntry(slot))
        AddNew(slot);
}

void StoryModelCache::Equip(StorySlot slot, ChaptersEquippedItemsData items)
{
    if (!Change(slot, [&](auto& data) { data.chaptersEquippedItems = items; }))
        Forget(_equipping.insert_or_assign(slot, LoadAndEquip(slot, std::move(items))).first->second);
}

Task<> StoryModelCache::LoadAndEquip(StorySlot slot, ChaptersEquippedItemsData items)
{
    co_await LoadOrAdd(slot);
    Change(slot, [&](auto& data) { data.chaptersEquippedItems = items; });
}

Task<StorySave> StoryModelCache::LoadInTurn(StorySlot slot, Question question)
{
    if (const auto known = FindEntry(slot); known && _lanes->MayBuildOn(known->AskedAt))
        co_return known->IsNew ? nullptr : known->Model;
    try {
        co_await Compare(slot, std::move(question));
    } catch (const SaveError&) {
        if (const auto entry = FindEntry(slot); entry && entry->IsFromMemory && !entry->HasUnsentChange())
            _entries[slot] = nullptr;
        throw;
    }
    const auto entry = FindEntry(slot);
    if (!entry || entry->IsNew)
        co_return nullptr;
    if (entry->HasUnsentChange())
        Forget(Send(entry));
    co_return entry->Model;
}

// To be called in the slot's turn.
Task<> StoryModelCache::Compare(StorySlot slot, Question question)
{
    const auto [answer, askedAt] = co_await _saver->LoadStoryModelAsync(slot, question);
    ThrowIfStopped(question.Stop);
    const auto inMemory = FindEntry(slot);
    const bool mayLack = inMemory && inMemory->OnServer.MayLack(askedAt);
    const auto last = mayLack ? std::nullopt : FindInsteadOf(slot, answer);
    if (!last) {
        if (answer.Exists() && !mayLack)
            _serverMemory->Note(GetServerKey(slot), [save = answer.Value()] { return Json::Write(save); });
        co_return Take(slot, answer, askedAt);
    }
    Take(slot, Optional(last->Saved), askedAt);
    const auto entry = FindEntry(slot);
    // A slot without its chapters would seem to have been begun anew: they go back first.
    const bool isWaiting = !answer.Exists() && !_chapters->Unsent(slot).empty();
    if (!last->IsLost || isWaiting) {
        entry->AskedAt.reset(); // nothing is sent
        co_return;
    }
    entry->OnServer = ServerCopy<SavedStory>(); // all that is known here goes back there
    Take(slot, answer, askedAt);
}

// What the server had last, when an answer lacks something of it. Where it lists the story without the slot, another
// device has given that up.
std::optional<ServerMemory::Former<SavedStory>> StoryModelCache::FindInsteadOf(
    StorySlot slot, const Optional<SavedStory>& answer) const
{
    const auto& listed = _saver->GetUserStoriesProgressData();
    if (!answer.Exists() && listed.Find(slot.StoryId) && !listed.Find(slot))
        return std::nullopt;
    const auto missing = MissingIn(answer.Exists() ? answer.Value().GameData : std::nullopt);
    return _serverMemory->FindInsteadOf<SavedStory>(
        GetServerKey(slot), missing, [](const SavedStory& last) { return MissingIn(last.GameData); });
}

void StoryModelCache::Take(StorySlot slot, const Optional<SavedStory>& answer, Seconds askedAt)
{
    auto entry = FindEntry(slot);
    if (entry && !answer.Exists() && entry->IsFromMemory && !entry->HasUnsentChange() &&
        !entry->OnServer.MayLack(askedAt))
        entry = _entries[slot] = nullptr; // another device has given the slot up
    if (answer.Exists()) {
        const auto save = Complete(answer.Value());
        if (entry) {
            *entry->Model = entry->OnServer.TakeAnswer(save, *entry->Model, askedAt);
        } else {
            entry = Put(save, save);
        }
    } else if (entry && !entry->IsNew && !entry->OnServer.MayLack(askedAt)) {
        entry->OnServer = ServerCopy<SavedStory>(); // the slot is gone there: all that is known here is sent
    }
    if (entry) {
        entry->IsFromMemory = false;
        entry->IsNew = !answer.Exists() && !entry->OnServer.MayLack(askedAt);
        entry->AskedAt = askedAt;
        // Written at once: after a restart, what the server has already would seem to be a change, and be written over
        // another device's newer one.
        _device->SaveData({GetSlotKey(slot), entry->ToText()});
    }
}

StorySave StoryModelCache::AddNew(StorySlot slot)
{
    auto entry = FindEntry(slot);
    const bool isUnsent = entry && entry->HasUnsentChange();
    const bool isSaved = entry && !entry->IsNew && !isUnsent;
    if (!isSaved && !isUnsent) {
        const SavedStory blank{
            .StoryId = slot.StoryId,
            .SlotIndex = slot.Index,
            .Progress = 1,
            .IsDone = false,
            .GameData = NewGameData(SlotViewState::Available),
        };
        entry = Put(blank, blank);
    }
    entry->IsNew = !isSaved;
    entry->IsFromMemory = isSaved;
    entry->AskedAt.reset();
    return entry->Model;
}

Task<> StoryModelCache::Save(StorySlot slot)
{
    if (const auto equipping = _equipping.extract(slot))
        co_await equipping.mapped();
    const auto entry = GetEntry(slot);
    _device->SaveData({GetSlotKey(slot), entry->ToText()});
    co_await Send(entry);
}

Task<> StoryModelCache::Send(EntryPtr entry)
{
    const auto slot = entry->Model->Slot();
    const auto turn = co_await _lanes->Enter(slot);
    if (entry->AskedAt && !entry->IsNew && !entry->HasUnsentChange()) { // an earlier save has taken it along
        entry->IsRefused = false;
        co_return;
    }
    _chapters->PlaceWanted(slot);
    if (!_places->IsSettled(slot)) // names and clothes would arrive that count no more
        entry->AskedAt.reset();
    const auto load = [&](std::stop_token stop) -> Task<bool> {
        const auto settling = _places->SettleReading(slot, stop), comparing = Compare(slot, stop);
        co_await Settled(settling);
        co_await comparing;
        co_await settling;
        co_return true;
    };
    const auto send = [&](SaveAttempt attempt) { return SendOnce(entry, std::move(attempt)); };
    const auto sending = _lanes->Send({slot, entry->AskedAt, load, send}, turn.Player);
    entry->IsRefused = co_await _lanes->OfferLaterIfRefused(sending, turn.Player);
    _device->SaveData({GetSlotKey(slot), entry->ToText()});
}

// False when no good answer came.
Task<bool> StoryModelCache::SendOnce(EntryPtr entry, SaveAttempt attempt)
{
    if (!entry->IsNew && !entry->HasUnsentChange())
        co_return true; // an earlier save has taken it along
    auto& save = *entry->Model;
    const auto active = _active->GetForAll(save.StoryId);
    save.ActiveSlot = active.Index;
    save.GameData->slotMetaData->ViewState = _active->StateOf(save, active);
    const auto sent = save;
    entry->OnServer.NoteSending(sent);
    _device->SaveData({GetSlotKey(sent.Slot()), entry->ToText()}); // the game may end before the answer
    if (!co_await _saver->SaveStoryModelAsync(std::make_shared<SavedStory>(sent), std::move(attempt)))
        co_return false;
    entry->OnServer.NoteSent(sent);
    _serverMemory->Note(GetServerKey(sent.Slot()), [sent] { return Json::Write(sent); });
    entry->IsNew = false;
    _lanes->NoteSave(entry->Model->Slot());
    co_return true;
}

void StoryModelCache::Outdate()
{
    for (const auto& entry : _entries | std::views::values)
        if (entry)
            entry->AskedAt.reset();
}

} // namespace Code
