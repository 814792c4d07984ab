#pragma once

#include "platform/FrameLoop.h"
#include "save/StorySaveRecords.h"

namespace Code {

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
class ActiveSlots
{
public:
    void Construct(SlotsProgress& progress, ISaverService& saver);

    StorySlot Get(int storyId) const;
    std::vector<int> GetOpen(int storyId) const;
    bool IsOpen(StorySlot slot) const;
    SlotViewState StateOf(const SaverSystem::StoryModel& save) const;

    // The player changed to the slot, or opened it to read, when WorldTime was this. Gives the time, later than all
    // others of the story, also where another device's clock is ahead; nothing where the slot was the last one anyway.
    // After more than a minute without an answer another device may have gone on elsewhere since: then that counts.
    std::optional<qint64> Play(StorySlot slot, Seconds at);
    // The player begins a chapter there. That counts more than what another device has chosen before and tells later.
    void Begin(StorySlot slot);
    // A save of an older game tells when it was played. That decides what rests, and never makes another slot active.
    void TakeOver(StorySlot slot, qint64 playedAt);

private:
    const StoryFlagsData& Flags(int storyId) const;
    qint64 TimeOf(StorySlot slot) const;
    qint64 Note(StorySlot slot, Seconds at);

    SlotsProgress* _progress = nullptr;
    ISaverService* _saver = nullptr;
};

} // namespace Code
