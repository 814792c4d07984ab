#include "save/slots/StoryModelCache.h"

#include "platform/Log.h"
#include "save/ISaverService.h"
#include "save/SaveLanes.h"
#include "save/SaveLoad.h"
#include "save/slots/StoryModelCopy.h"

namespace Code {

namespace {

using SavedStory = SaverSystem::StoryModel;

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
SavedStory Complete(SavedStory save)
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
        Log::Error(key + ": " + error.what());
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
    if (!copy)
        return nullptr;
    const auto slot = Put(*copy, copy->Known.value_or(SavedStory()));
    if (copy->Tried)
        slot->OnServer.IsBeingSent(Complete(*copy->Tried));
    return slot;
}

// Whoever holds the slot's object sees the new contents.
StoryModelCache::SlotPtr StoryModelCache::Put(SavedStory save, SavedStory known)
{
    auto& slot = _slots[{save.StoryId, save.SlotIndex}];
    if (!slot)
        slot = std::make_shared<Slot>();
    *slot->Model = Complete(std::move(save));
    slot->OnServer = ServerCopy(Complete(std::move(known)));
    return slot;
}

bool StoryModelCache::Slot::HasUnsentChange() const
{
    return *Model != OnServer.Latest();
}

QByteArray StoryModelCache::Slot::ToText() const
{
    return HasUnsentChange() ? StoryModelCopy{*Model, OnServer.Latest(), OnServer.LastTry()}.ToText() : "null";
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
    const auto select = [&](SavedStory& save) {
        auto& state = save.GameData->slotMetaData->ViewState;
        save.ActiveSlot = activeSlot;
        if (slotIndex == activeSlot)
            state = SlotViewState::Active;
        else if (state == SlotViewState::Active)
            state = SlotViewState::Inactive;
    };
    select(*slot->Model);
    if (slot->IsNew && slotIndex != activeSlot) { // it isn't sent before it is played
        auto known = slot->OnServer.Latest();
        select(known);
        slot->OnServer = ServerCopy(std::move(known));
    }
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
    if (const auto known = FindSlot(storyId, slotIndex);
        known && (progress ? known->LoadedWith == progress : _lanes->MayBuildOn(known->ReadAt)))
        co_return known->IsNew ? nullptr : known->Model;
    co_await Compare(storyId, slotIndex, turn.Player);
    const auto slot = FindSlot(storyId, slotIndex);
    if (!slot || slot->IsNew)
        co_return nullptr;
    if (slot->HasUnsentChange()) {
        Select(storyId, slotIndex, slot->OnServer.Latest().ActiveSlot);
        Forget(Send(slot));
    }
    if (progress)
        slot->LoadedWith = std::move(progress);
    co_return slot->Model;
}

// To be called in the slot's turn.
Task<> StoryModelCache::Compare(int storyId, int slotIndex, std::stop_token player)
{
    const auto askedAt = FrameLoop::Current().RealTime();
    const auto answer = co_await _saver->LoadStoryModelAsync(storyId, slotIndex);
    ThrowIfStopped(player);
    auto slot = FindSlot(storyId, slotIndex);
    if (answer.Exists()) {
        const auto save = Complete(answer.Value());
        if (slot)
            *slot->Model = slot->OnServer.IsRead(save, *slot->Model, askedAt);
        else
            slot = Put(save, save);
    } else if (slot && !slot->IsNew && !slot->OnServer.MayLack(askedAt)) {
        slot->OnServer = ServerCopy<SavedStory>(); // it has lost the slot: all that is known here goes back there
    }
    if (slot) {
        slot->IsNew = !answer.Exists() && !slot->OnServer.MayLack(askedAt);
        slot->ReadAt = askedAt;
    }
}

StorySave StoryModelCache::AddNew(int storyId, int slotIndex, int activeSlot)
{
    auto slot = FindSlot(storyId, slotIndex);
    if (!slot || !slot->HasUnsentChange()) {
        const SavedStory blank{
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
    slot->ReadAt.reset();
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
    const auto read = [&]() -> Task<bool> {
        co_await Compare(storyId, slotIndex, turn.Player);
        co_return true;
    };
    const auto send = [&](SaveAttempt attempt) { return SendOnce(slot, std::move(attempt)); };
    co_await _lanes->IsRefused(_lanes->Send({slot->ReadAt, read, send}, turn.Player), turn.Player);
    _device->SaveData({GetSlotKey(storyId, slotIndex), slot->ToText()});
}

// False when no good answer came.
Task<bool> StoryModelCache::SendOnce(SlotPtr slot, SaveAttempt attempt)
{
    if (!slot->IsNew && !slot->HasUnsentChange())
        co_return true; // an earlier save has taken it along
    const auto sent = *slot->Model;
    slot->OnServer.IsBeingSent(sent);
    if (!co_await _saver->SaveStoryModelAsync(slot->Model, std::move(attempt)))
        co_return false;
    slot->OnServer.IsSent(sent);
    slot->IsNew = false;
    _lanes->IsSaved(slot->Model->StoryId, slot->Model->SlotIndex);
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
