/*
 * Declares the restarts of stories and chapters, with the tasks by which they queue up in each
 * slot. FindBeginning clears nothing and only finds out where a restart would lead.
 */
#pragma once

#include "save/IPlayerMemory.h"
#include "save/IResetProgressService.h"

#include <map>

namespace Code {

class ChapterContents;
class IChapterDataManager;
class ISlotsProgress;
class ISlotsRestart;
class IStoryChronicleService;

class ResetProgressService : public IResetProgressService, public IPlayerMemory
{
public:
    void Construct(ISlotsRestart& slotsService, const ISlotsProgress& progress, IChapterDataManager& chapters,
        IStoryChronicleService* chronicle, ChapterContents* contents);
    void BeginPlayer() override
    {
        // Stops the old player's tokens and puts a fresh source in place, so that restarts begun
        // from now on aren't stopped too.
        std::exchange(_player, {}).request_stop();
        _last.clear();
    }

    Task<> ResetStoryProgress(StorySlot slot) override;
    Task<> ResetProgressToChapter(StorySlot slot, Shared<ChapterModel> chapterModel, Task<bool> mayBegin) override;
    Task<Shared<ChapterModel>> FindBeginning(StorySlot slot, Shared<ChapterModel> chapterModel) override;
    bool IsRunning(StorySlot slot) const override;

private:
    Task<> BeginAnew(StorySlot slot, Shared<ChapterModel> chapterModel, Task<bool> mayBegin);
    Task<Shared<ChapterModel>> FindRestart(
        StorySlot slot, Shared<ChapterModel> chapterModel, std::stop_token player) const;

    ISlotsRestart* _slots = nullptr;
    const ISlotsProgress* _progress = nullptr;
    IChapterDataManager* _chapters = nullptr;
    // This and the contents may be null, and are checked before use.
    IStoryChronicleService* _chronicle = nullptr;
    ChapterContents* _contents = nullptr;
    // The newest restart of each slot. Finished ones stay until they are replaced or a player
    // begins, so an entry alone doesn't mean that one is running.
    std::map<StorySlot, Task<>> _last;
    std::stop_source _player;
};

} // namespace Code
