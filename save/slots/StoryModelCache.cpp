#include "save/slots/StoryModelCache.h"

#include "platform/Log.h"
#include "save/ApplyChanges.h"
#include "save/ISaverService.h"
#include "save/SaveLanes.h"
#include "save/SaveLoad.h"
#include "save/slots/StoryModelCopy.h"

namespace Code {

namespace {

using SaverSystem::StoryModel;

QString GetSlotKey(int storyId, int slotIndex)
{
    return QString("StoryModelCache:%1:slot_%2").arg(storyId).arg(slotIndex);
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
StoryModel Complete(StoryModel save)
{
    if (!save.GameData)
        save.GameData = NewGameData(SlotViewState::Inactive);
    if (!save.GameData->slotMetaData)
        save.GameData->slotMetaData = SlotMetaData{.IsOpen = true};
    return save;
}

std::optional<StoryModelCopy> ReadCopy(const QString& key, const QString& text)
{
    try {
        return StoryModelCopy::FromText(text.toUtf8());
    } catch (const JsonError& error) {
        Log::Error("[StoryModelCache] " + key + ": " + error.what());
        return std::nullopt;
    }
}

} // namespace

void StoryModelCache::Construct(ISaverService& saver, ILocalSaveLoad& device, SaveLanes& lanes)
{
    _saver = &saver;
    _device = &device;
    _lanes = &lanes;
}

StorySave StoryModelCache::Find(int storyId, int slotIndex)
{
    const auto slot = FindSlot(storyId, slotIndex);
    return slot ? slot->Model : nullptr;
}

StoryModelCache::SlotPtr StoryModelCache::FindSlot(int storyId, int slotIndex)
{
    if (const auto known = _slots.find({storyId, slotIndex}); known != _slots.end())
        return known->second;
    const auto key = GetSlotKey(storyId, slotIndex);
    auto copy = ReadCopy(key, _device->LoadData({key}));
    return copy ? Put(*copy, copy->Known.value_or(StoryModel())) : nullptr;
}

// Whoever holds the slot's object sees the new contents.
StoryModelCache::SlotPtr StoryModelCache::Put(StoryModel save, StoryModel known)
{
    auto& slot = _slots[{save.StoryId, save.SlotIndex}];
    if (!slot)
        slot = std::make_shared<Slot>();
    *slot->Model = Complete(std::move(save));
    slot->Known = Complete(std::move(known));
    return slot;
}

bool StoryModelCache::Slot::HasUnsentChange() const
{
    return *Model != Known;
}

QByteArray StoryModelCache::Slot::ToText() const
{
    return HasUnsentChange() ? StoryModelCopy{*Model, Known}.ToText() : "null";
}

bool StoryModelCache::Change(int storyId, int slotIndex, const std::function<void(StoryGameData&)>& change)
{
    const auto slot = FindSlot(storyId, slotIndex);
    if (!slot)
        return false;
    change(*slot->Model->GameData);
    _device->KeepData(GetSlotKey(storyId, slotIndex), [slot] { return slot->ToText(); });
    return true;
}

void StoryModelCache::Select(int storyId, int slotIndex, int activeSlot)
{
    const auto slot = FindSlot(storyId, slotIndex);
    if (!slot)
        return;
    const auto select = [&](StoryModel& save) {
        auto& state = save.GameData->slotMetaData->ViewState;
        save.ActiveSlot = activeSlot;
        if (slotIndex == activeSlot)
            state = SlotViewState::Active;
        else if (state == SlotViewState::Active)
            state = SlotViewState::Inactive;
    };
    select(*slot->Model);
    if (slot->IsNew && slotIndex != activeSlot)
        select(slot->Known); // it isn't sent before it is played
}

bool StoryModelCache::HasUnsentChange(int storyId, int slotIndex)
{
    const auto slot = FindSlot(storyId, slotIndex);
    return slot && slot->HasUnsentChange();
}

bool StoryModelCache::IsCurrent(int storyId, int slotIndex, const StoryProgressModel& progress)
{
    const auto slot = FindSlot(storyId, slotIndex);
    return slot && slot->LoadedWith == progress;
}

Task<StorySave> StoryModelCache::Load(int storyId, int slotIndex, std::optional<StoryProgressModel> progress)
{
    const auto turn = co_await _lanes->Enter(storyId, slotIndex);
    if (progress && IsCurrent(storyId, slotIndex, *progress))
        co_return Find(storyId, slotIndex);
    co_await Compare(storyId, slotIndex, turn.Player);
    const auto slot = FindSlot(storyId, slotIndex);
    if (!slot || slot->IsNew)
        co_return nullptr;
    if (slot->HasUnsentChange()) {
        Select(storyId, slotIndex, slot->Known.ActiveSlot);
        Forget(Send(slot), "StoryModelCache");
    }
    slot->LoadedWith = std::move(progress);
    co_return slot->Model;
}

// To be called in the slot's turn.
Task<> StoryModelCache::Compare(int storyId, int slotIndex, std::stop_token player)
{
    const auto visit = _lanes->Visit();
    const auto answer = co_await _saver->LoadStoryModelAsync(storyId, slotIndex);
    ThrowIfStopped(player);
    auto slot = FindSlot(storyId, slotIndex);
    if (answer.Exists()) {
        const auto save = Complete(answer.Value());
        auto changed = save;
        if (slot)
            ApplyChanges(changed, slot->Known, *slot->Model);
        slot = Put(std::move(changed), save);
    }
    if (slot) {
        slot->IsNew = !answer.Exists();
        slot->ComparedIn = visit;
    }
}

StorySave StoryModelCache::AddNew(int storyId, int slotIndex, int activeSlot)
{
    auto slot = FindSlot(storyId, slotIndex);
    if (!slot || !slot->HasUnsentChange()) {
        const StoryModel blank{
            .StoryId = storyId,
            .SlotIndex = slotIndex,
            .ActiveSlot = activeSlot,
            .Progress = 1,
            .IsDone = false,
            .GameData = NewGameData(slotIndex == activeSlot ? SlotViewState::Active : SlotViewState::Available),
        };
        slot = Put(blank, blank);
    }
    slot->IsNew = true;
    slot->ComparedIn = {};
    return slot->Model;
}

Task<> StoryModelCache::Save(int storyId, int slotIndex)
{
    const auto slot = FindSlot(storyId, slotIndex);
    if (!slot)
        throw std::invalid_argument("there is no save to send");
    _device->SaveData({GetSlotKey(storyId, slotIndex), slot->ToText()});
    co_await Send(slot);
}

Task<> StoryModelCache::Send(SlotPtr slot)
{
    const int storyId = slot->Model->StoryId, slotIndex = slot->Model->SlotIndex;
    const auto turn = co_await _lanes->Enter(storyId, slotIndex);
    for (bool isSent = false; !isSent;) {
        if (SaveLanes::IsOver(slot->ComparedIn))
            co_await Compare(storyId, slotIndex, turn.Player);
        if (!slot->IsNew && !slot->HasUnsentChange())
            co_return; // an earlier save has taken it along
        isSent = co_await SendOnce(slot);
        ThrowIfStopped(turn.Player);
    }
    _device->SaveData({GetSlotKey(storyId, slotIndex), slot->ToText()});
}

// False when the player has been away before the server could answer.
Task<bool> StoryModelCache::SendOnce(SlotPtr slot)
{
    const auto sent = *slot->Model;
    const auto visit = slot->ComparedIn;
    if (!co_await IsSentIn(visit, _saver->SaveStoryModelAsync(slot->Model, visit)))
        co_return false;
    slot->Known = sent;
    slot->IsNew = false;
    co_return true;
}

void StoryModelCache::Outdate(int storyId)
{
    for (const auto& [key, slot] : _slots)
        if (key.first == storyId)
            slot->LoadedWith.reset();
}

void StoryModelCache::OutdateAll()
{
    for (const auto& [_, slot] : _slots)
        slot->LoadedWith.reset();
}

} // namespace Code
