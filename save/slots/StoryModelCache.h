#pragma once

#include "save/StoriesProgress.h"
#include "save/StorySaveRecords.h"

#include <map>

namespace Code {

class ISaverService;
class IStoryModelCacheStorage;
class SaveLanes;

// The saves of all slots: one object for each in memory, a copy of it on the device, and their way to and from the
// server. The server's copy counts, unless the device holds a change that the server hasn't confirmed.
class StoryModelCache
{
public:
    void Construct(ISaverService& saver, IStoryModelCacheStorage& storage, SaveLanes& lanes);

    // From memory, else from the device; null when neither has it.
    StorySave Find(int storyId, int slotIndex);
    // For a change, which the next Save sends. Null when there is none, or nothing in it to change.
    StoryGameData* Edit(int storyId, int slotIndex);
    // Tells the slot which one of its story is active now.
    void Select(int storyId, int slotIndex, int activeSlot);
    bool HasUnsentChange(int storyId, int slotIndex);

    // Asks the server unless its copy of that progress has been read in this run. Null: it has none. Throws
    // UnreadableSave when what it has can't be understood.
    Task<StorySave> Load(int storyId, int slotIndex, std::optional<StoryProgressModel> progress);
    // A blank save for a slot that the server doesn't know. Should it have one after all, that one wins.
    StorySave AddNew(int storyId, int slotIndex, int activeSlot);
    Task<> Save(int storyId, int slotIndex);

    // Whether the server's copy of that progress has been read in this run.
    bool IsCurrent(int storyId, int slotIndex, const StoryProgressModel& progress);
    // The next Load asks the server again.
    void Outdate(int storyId);
    // Forgets what the server has too.
    void Clear();
    // Another player: forgets everything.
    void ClearAll();

private:
    struct Slot
    {
        std::shared_ptr<SaverSystem::StoryModel> Model;
        int Changes = 0;
        int SentChanges = 0;
        bool IsNew = false;
        std::optional<StoryProgressModel> LoadedWith;

        bool HasUnsentChange() const { return Changes > SentChanges; }
    };
    using SlotPtr = std::shared_ptr<Slot>;

    SlotPtr FindSlot(int storyId, int slotIndex);
    SlotPtr Put(SaverSystem::StoryModel save);
    void Store(const Slot& slot);
    Task<> Send(SlotPtr slot);

    ISaverService* _saver = nullptr;
    IStoryModelCacheStorage* _storage = nullptr;
    SaveLanes* _lanes = nullptr;
    std::map<std::pair<int, int>, SlotPtr> _slots;
};

} // namespace Code
