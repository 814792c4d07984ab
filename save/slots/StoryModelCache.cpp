#include "save/slots/StoryModelCache.h"

#include "platform/Log.h"
#include "save/ISaverService.h"
#include "save/SaveLanes.h"
#include "save/slots/IStoryModelCacheStorage.h"

namespace Code {

namespace {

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

} // namespace

void StoryModelCache::Construct(ISaverService& saver, IStoryModelCacheStorage& storage, SaveLanes& lanes)
{
    _saver = &saver;
    _storage = &storage;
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
    auto copy = _storage->LoadStoryModel(storyId, slotIndex);
    if (!copy)
        return nullptr;
    const bool isUnsent = copy->IsUnsent.value_or(false);
    auto slot = Put(std::move(*copy));
    slot->Changes = isUnsent;
    return slot;
}

// Whoever holds the slot's object sees the new contents.
StoryModelCache::SlotPtr StoryModelCache::Put(SaverSystem::StoryModel save)
{
    if (!save.GameData)
        save.GameData = NewGameData(SlotViewState::Inactive);
    if (!save.GameData->slotMetaData)
        save.GameData->slotMetaData = SlotMetaData{.IsOpen = true};
    auto& slot = _slots[{save.StoryId, save.SlotIndex}];
    if (!slot)
        slot = std::make_shared<Slot>(std::make_shared<SaverSystem::StoryModel>());
    *slot->Model = std::move(save);
    return slot;
}

void StoryModelCache::Store(const Slot& slot)
{
    StoryModelCopy copy{*slot.Model, {}};
    if (slot.HasUnsentChange())
        copy.IsUnsent = true;
    _storage->SaveStoryModel(copy);
}

StoryGameData* StoryModelCache::Edit(int storyId, int slotIndex)
{
    const auto slot = FindSlot(storyId, slotIndex);
    if (!slot)
        return nullptr;
    ++slot->Changes;
    return &*slot->Model->GameData;
}

void StoryModelCache::Select(int storyId, int slotIndex, int activeSlot)
{
    const auto slot = FindSlot(storyId, slotIndex);
    if (!slot)
        return;
    auto& save = *slot->Model;
    auto& state = save.GameData->slotMetaData->ViewState;
    const bool isActive = slotIndex == activeSlot;
    const bool wasActive = state == SlotViewState::Active;
    // A new slot isn't sent before it is played.
    if ((isActive || !slot->IsNew) && (save.ActiveSlot != activeSlot || isActive != wasActive))
        ++slot->Changes;
    save.ActiveSlot = activeSlot;
    if (isActive)
        state = SlotViewState::Active;
    else if (wasActive)
        state = SlotViewState::Inactive;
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
    if (const auto slot = FindSlot(storyId, slotIndex); slot && !slot->IsNew) {
        if (slot->HasUnsentChange()) {
            Forget(Send(slot), "StoryModelCache");
            co_return slot->Model;
        }
        if (slot->LoadedWith && slot->LoadedWith == progress)
            co_return slot->Model;
    }
    const auto save = co_await _saver->LoadStoryModelAsync(storyId, slotIndex);
    ThrowIfStopped(turn.Player);
    if (!save.Exists())
        co_return nullptr;
    if (const auto slot = FindSlot(storyId, slotIndex); slot && slot->HasUnsentChange() && !slot->IsNew)
        co_return slot->Model;
    const auto slot = Put(save.Value());
    slot->IsNew = false;
    slot->SentChanges = slot->Changes;
    slot->LoadedWith = std::move(progress);
    Store(*slot);
    co_return slot->Model;
}

StorySave StoryModelCache::AddNew(int storyId, int slotIndex, int activeSlot)
{
    auto slot = FindSlot(storyId, slotIndex);
    if (!slot || !slot->HasUnsentChange())
        slot = Put({
            .StoryId = storyId,
            .SlotIndex = slotIndex,
            .ActiveSlot = activeSlot,
            .Progress = 1,
            .IsDone = false,
            .GameData = NewGameData(slotIndex == activeSlot ? SlotViewState::Active : SlotViewState::Available),
        });
    slot->IsNew = true;
    return slot->Model;
}

Task<> StoryModelCache::Save(int storyId, int slotIndex)
{
    const auto slot = FindSlot(storyId, slotIndex);
    if (!slot)
        throw std::invalid_argument("there is no save to send");
    if (slot->IsNew)
        ++slot->Changes;
    Store(*slot);
    co_await Send(slot);
}

Task<> StoryModelCache::Send(SlotPtr slot)
{
    const auto& save = *slot->Model;
    const auto turn = co_await _lanes->Enter(save.StoryId, save.SlotIndex);
    if (!slot->HasUnsentChange())
        co_return; // an earlier save has taken it along
    if (slot->IsNew) {
        const int activeSlot = save.ActiveSlot;
        const auto existing = co_await _saver->LoadStoryModelAsync(save.StoryId, save.SlotIndex);
        ThrowIfStopped(turn.Player);
        if (existing.Exists())
            Put(existing.Value())->Model->ActiveSlot = activeSlot;
        slot->IsNew = false;
    }
    const int sentChanges = slot->Changes;
    co_await _saver->SaveStoryModelAsync(slot->Model);
    ThrowIfStopped(turn.Player);
    slot->SentChanges = sentChanges;
    Store(*slot);
}

void StoryModelCache::Outdate(int storyId)
{
    for (const auto& [key, slot] : _slots)
        if (key.first == storyId)
            slot->LoadedWith.reset();
}

void StoryModelCache::Clear()
{
    std::erase_if(_slots, [](const auto& known) { return !known.second->HasUnsentChange(); });
}

void StoryModelCache::ClearAll()
{
    _slots.clear();
    _storage->Clear();
}

} // namespace Code
