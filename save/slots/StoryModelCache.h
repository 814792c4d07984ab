#pragma once

#include "core/Optional.h"
#include "save/IPlayerMemory.h"
#include "save/ServerCopy.h"
#include "save/StoriesProgress.h"
#include "save/StorySaveRecords.h"

#include <map>

namespace Code {

class ChapterSaves;
class ILocalSaveLoad;
class ISaverService;
class ServerMemory;

// The saves of all slots: one object for each in memory, and their way to and from the server. The server's copy
// counts, with the changes that this device hasn't sent yet; those are kept on the device.
class StoryModelCache : public IPlayerMemory
{
public:
    void Construct(ISaverService& saver, ILocalSaveLoad& device, ServerMemory& serverMemory, SaveLanes& lanes,
        ChapterSaves& chapters);
    void BeginPlayer() override { _entries.clear(); }

    // Null when it isn't loaded and the device keeps no change to it.
    StorySave Find(StorySlot slot);
    StorySave Get(StorySlot slot); // throws std::invalid_argument instead
    // The next Save sends the change. False when there is nothing to change.
    bool Change(StorySlot slot, const std::function<void(StoryGameData&)>& change);
    // The player puts an item on, which is saved also where it is worn already (WardrobeSaves::Choose).
    void Choose(StorySlot slot, int itemId, const std::function<void(int)>& wear);
    // Each slot's save names the slot in which its story goes on. Writes that one into the save of `slot`.
    void Select(StorySlot slot, int activeSlot);
    bool HasUnsentChange(StorySlot slot);
    // The player has changed to this slot from the last one.
    void NoteChoice(StorySlot slot, StorySlot last);
    qint64 ChosenAt(StorySlot slot);     // as in SlotMetaData; 0 while it isn't known
    bool IsChoiceUntold(StorySlot slot); // the server hasn't answered with it yet

    // Asks the server for the slot's save, unless that was done in this run while the slot's progress was the same;
    // without a `progress`, unless it was done just now. Null: the server has none. Throws SaveError when what it has
    // can't be understood.
    Task<StorySave> Load(StorySlot slot, std::optional<StoryProgressModel> progress);
    // A blank save for a slot that the server doesn't know. Should it have one after all, that one counts.
    StorySave AddNew(StorySlot slot, int activeSlot);
    // What the server refuses stays on the device and goes out again soon, with the next save and after the next Load.
    Task<> Save(StorySlot slot);

    // Whether the server's copy of that progress has been loaded in this run.
    bool IsCurrent(StorySlot slot, const StoryProgressModel& progress);
    // The next Load asks the server again.
    void Outdate(int storyId);
    void OutdateAll();

private:
    struct Entry
    {
        std::shared_ptr<SaverSystem::StoryModel> Model = std::make_shared<SaverSystem::StoryModel>();
        ServerCopy<SaverSystem::StoryModel> OnServer;
        bool IsNew = false; // the server has nothing
        bool IsRefused = false;
        std::optional<Seconds> AskedAt;
        std::optional<StoryProgressModel> LoadedWith;

        bool HasUnsentChange() const;
        QByteArray ToText() const; // for the device
    };
    using EntryPtr = std::shared_ptr<Entry>;

    EntryPtr FindEntry(StorySlot slot);
    EntryPtr GetEntry(StorySlot slot);
    EntryPtr Put(SaverSystem::StoryModel save, SaverSystem::StoryModel known);
    Task<> Compare(StorySlot slot, std::stop_token player);
    std::optional<SaverSystem::StoryModel> FindInsteadOf(
        StorySlot slot, const Optional<SaverSystem::StoryModel>& answer) const;
    void Take(StorySlot slot, const Optional<SaverSystem::StoryModel>& answer, Seconds askedAt);
    Task<> Send(EntryPtr entry);
    Task<bool> SendOnce(EntryPtr entry, SaveAttempt attempt);

    ISaverService* _saver = nullptr;
    ILocalSaveLoad* _device = nullptr;
    ServerMemory* _serverMemory = nullptr;
    SaveLanes* _lanes = nullptr;
    ChapterSaves* _chapters = nullptr;
    std::map<StorySlot, EntryPtr> _entries;
    Subscription _offers;
};

} // namespace Code
