/*
 * Declares the record of stat points brought by costumes, which rests on the story saves and a map
 * of those already loaded. Construct comes first, then Initialize, which starts watching the
 * account, and Dispose ends that watch.
 */
#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "save/StorySaveRecords.h"
#include "story/model/IStatsCostumesService.h"

namespace Code {

class IAccountService;
class IChapterDataManager;
class ISlotsProgress;
class IStorySaves;

class StatsCostumesService : public IStatsCostumesService, public IInitializable, public IDisposable
{
public:
    void Construct(IStorySaves& storySaves, const ISlotsProgress& progress, IChapterDataManager& chapterSaves,
        IAccountService& account);
    void Initialize() override;
    void Dispose() override { _accountChanged.End(); }

    Task<std::optional<StatsCostumesDataChapters>> GetStatsDataByStoryId(StorySlot slot) override;
    // Also true when the progress of the last chapter lists the costume, even if no points are
    // recorded for it.
    Task<bool> IsAlreadyHasStatsForCostume(StorySlot slot, int costumeId) override;
    Task<> AddStatsForCostume(
        StorySlot slot, int costumeId, int chapterId, int characterId, int characterPoints) override;
    // Replaces the whole record of the slot, unlike AddStatsForCostume, which adds to it.
    Task<> SetStatsDataForStory(StorySlot slot, StatsCostumesDataChapters statsCostumesData) override;
    Task<> ClearDataForStory(StorySlot slot, int savedAs) override;

private:
    IStorySaves* _storySaves = nullptr;
    const ISlotsProgress* _progress = nullptr;
    IChapterDataManager* _chapterSaves = nullptr;
    IAccountService* _account = nullptr;
    Subscription _accountChanged;
    // Filled on the first read of a slot and emptied when the account changes.
    std::map<StorySlot, StorySave> _saves; // they follow later changes, also those of other devices
};

} // namespace Code
