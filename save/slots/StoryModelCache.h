#pragma once

#include "core/Optional.h"
#include "save/IPlayerMemory.h"
#include "save/SaveError.h"
#include "save/ServerCopy.h"
#include "save/ServerMemory.h"
#include "save/StorySaveRecords.h"

#include <map>

namespace Code {

class ActiveSlots;
class ChapterSaves;
class IChapterDataManager;
class ILocalSaveLoad;
class ISaverService;

// The saves of all slots: one object for each in memory, and their way to and from the server. The server's copy
// counts, with the changes that this device hasn't sent yet; those are kept on the device. Until the server is asked,
// what it had last is shown; whatever is changed in that is sent as a change to what it has by then.
class StoryModelCache : public IPlayerMemory
{
public:
    void Construct(ISaverService& saver, ILocalSaveLoad& device, ServerMemory& serverMemory, SaveLanes& lanes,
        ChapterSaves& chapters, IChapterDataManager& places, const ActiveSlots& active);
    void BeginPlayer() override { _entries.clear(), _equipping.clear(); }

    // Null when the device knows nothing of it, or the server's answer can't be read.
    StorySave Find(StorySlot slot);
    StorySave Get(StorySlot slot); // throws std::invalid_argument instead
    // The next Save sends the change. False when there is nothing to change.
    bool Change(StorySlot slot, const std::function<void(StoryGameData&)>& change);
    // The same once it is loaded, for which the next Save waits.
    void Equip(StorySlot slot, ChaptersEquippedItemsData items);
    // The player puts an item on, which is saved also where it is worn already (WardrobeSaves::Choose).
    void Choose(StorySlot slot, int itemId, const std::function<void(int)>& wear);
    bool HasUnsentChange(StorySlot slot);

    // Asks the server for the slot's save, unless that was done just now. Null: the server has none. Throws SaveError
    // when what it has can't be understood.
    Task<StorySave> Load(StorySlot slot);
    Task<StorySave> LoadInTurn(StorySlot slot, Question question); // for who has the slot's turn
    Task<> LoadOrAdd(StorySlot slot);                              // a new one where the server has none
    // Whether there is something to show before the server is asked.
    bool CanShow(StorySlot slot) const;
    bool IsNew(StorySlot slot); // blank, or not sent yet: the server has none
    // A blank save for a slot that the server doesn't seem to know, unless it has had one: then only its answer tells
    // whether that is gone. Should it have one after all, that one counts.
    StorySave AddNew(StorySlot slot);
    // What the server refuses stays on the device and goes out again soon, with the next save and after the next Load.
    Task<> Save(StorySlot slot);

    // Whoever loads a save next asks the server again.
    void Outdate();

private:
    struct Entry
    {
        std::shared_ptr<SaverSystem::StoryModel> Model = std::make_shared<SaverSystem::StoryModel>();
        ServerCopy<SaverSystem::StoryModel> OnServer;
        bool IsNew = false;        // the server has nothing
        bool IsFromMemory = false; // what the server had: it may be gone there, and hasn't been asked for since
        bool IsRefused = false;
        std::optional<Seconds> AskedAt;

        bool HasUnsentChange() const;
        QByteArray ToText() const; // for the device
    };
    using EntryPtr = std::shared_ptr<Entry>;

    EntryPtr FindEntry(StorySlot slot);
    EntryPtr FindChanged(StorySlot slot);
    EntryPtr GetEntry(StorySlot slot);
    EntryPtr Put(SaverSystem::StoryModel save, SaverSystem::StoryModel known);
    Task<> Compare(StorySlot slot, Question question);
    std::optional<ServerMemory::Former<SaverSystem::StoryModel>> FindInsteadOf(
        StorySlot slot, const Optional<SaverSystem::StoryModel>& answer) const;
    void Take(StorySlot slot, const Optional<SaverSystem::StoryModel>& answer, Seconds askedAt);
    Task<> LoadAndEquip(StorySlot slot, ChaptersEquippedItemsData items);
    Task<> OfferRefused();
    void ForgetVoid(StorySlot slot);
    Task<> Send(EntryPtr entry);
    Task<bool> SendOnce(EntryPtr entry, SaveAttempt attempt);

    ISaverService* _saver = nullptr;
    ILocalSaveLoad* _device = nullptr;
    ServerMemory* _serverMemory = nullptr;
    SaveLanes* _lanes = nullptr;
    ChapterSaves* _chapters = nullptr;
    IChapterDataManager* _places = nullptr;
    const ActiveSlots* _active = nullptr;
    std::map<StorySlot, EntryPtr> _entries; // null: nothing of it can be shown
    std::map<StorySlot, Task<>> _equipping;
    Subscriptions _subscriptions;
};

} // namespace Code
