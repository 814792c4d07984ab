#pragma once

#include "platform/FrameLoop.h"
#include "save/IPlayerMemory.h"
#include "save/StorySaveRecords.h"

#include <map>

namespace Code {

class ILocalSaveLoad;
class ISaverService;
class SlotsProgress;
struct StoryFlagsData;

// In which of its save slots each story goes on, and which of them are open.
//
// It follows from the list of all slots and from one record of each story (StoryFlagsData::PlayedAt), which come
// together: when the player last changed to a slot, or began to read there. Of two devices' records the later time of
// each slot counts. So all devices agree, and no save is loaded to find it out:
//
// - As many slots are open as the server counts: first those in which something was read, then others that are saved,
//   then empty ones, and of each kind those that were played last. Other saves rest. Who begins the last one anew goes
//   on there, though nothing is read in it.
// - The story goes on in the open slot that was played last.
// - Older games don't write the record, but each save that they send names the active slot to the server. One without a
//   time was chosen there, after all others.
// - What the player chooses enters the record only once a new list has told that it is open: it could put to rest what
//   another device reads. Until then it counts on this device alone, also after a restart.
// - So does each page that is turned: whoever reads on in a story that was left open means that save.
class ActiveSlots : public IPlayerMemory
{
public:
    void Construct(SlotsProgress& progress, ISaverService& saver, ILocalSaveLoad& device);
    void BeginPlayer() override;

    StorySlot Get(int storyId) const;
    // Both with so many places more than there are now, which open one after another.
    StorySlot GetForAll(int storyId, int more = 0) const; // without what was only chosen here
    std::vector<int> GetOpen(int storyId, int more = 0) const;
    // See IShownSlots.
    std::optional<int> GetNext(int storyId) const;
    bool IsOpen(StorySlot slot) const;
    SlotViewState StateOf(const SaverSystem::StoryModel& save, StorySlot active) const;

    struct Choice
    {
        int Slot = 0;
        qint64 At = 0; // in UTC milliseconds
        bool IsPage = false;
    };
    using Choices = std::map<int, Choice>; // by story

    // The player changes to the slot, or opens it to read. Whoever calls this asks for a new list at once.
    void Choose(StorySlot slot);
    // The player turns a page there. The next list may be far away.
    void ReadOn(StorySlot slot);
    // What was chosen since the last list. From now on the record alone counts.
    Choices TakeChoices();
    // Enters a choice. Gives the time, later than all others of the story, also where another device's clock is ahead;
    // nothing where the slot was the last one anyway. After a page, or more than a minute without an answer, another
    // device may have gone on elsewhere since: then the clocks decide.
    std::optional<qint64> Play(int storyId, Choice choice);
    // Where the slot that was played last has closed, the story goes on in another one, also after it has opened again.
    void LeaveClosed();
    // The player begins a chapter there. That counts more than what another device has chosen before and tells later.
    void Begin(StorySlot slot);
    // A save of an older game tells when it was played. That decides what rests, and never makes another slot active.
    void TakeOver(StorySlot slot, qint64 playedAt);

private:
    const StoryFlagsData& Flags(int storyId) const;
    qint64 TimeOf(StorySlot slot) const;
    qint64 Note(int storyId, Choice choice);
    void KeepChoices();
    static qint64 NowInUtc() { return FrameLoop::Current().Now().toMSecsSinceEpoch(); }

    SlotsProgress* _progress = nullptr;
    ISaverService* _saver = nullptr;
    ILocalSaveLoad* _device = nullptr;
    Choices _choices;
};

} // namespace Code
