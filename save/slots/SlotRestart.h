#pragma once

#include "save/ChapterPlace.h"
#include "save/ISlotsRestart.h"

namespace Code {

class IChapterDataManager;
class ILocalStoryProgressService;
class IStatsCostumesService;
class SaveLanes;
class ShownSlots;
class SlotsProgress;
class SlotsWardrobe;
class StoryModelCache;

// What is given up of a slot when a chapter begins anew: the saves from there on and all that was worn, brought and
// named in them.
class SlotRestart : public ISlotsRestart
{
public:
    void Construct(SlotsProgress& progress, ShownSlots& shown, SlotsWardrobe& wardrobe, StoryModelCache& cache,
        IChapterDataManager& chapters, ILocalStoryProgressService& localProgress, IStatsCostumesService* statsCostumes,
        SaveLanes& lanes);

    Task<> ClearStoryData(StorySlot slot) override;
    Task<> ClearToChapterData(StorySlot slot, Shared<ChapterModel> chapterModel) override;
    // A chapter begins: clears what the slot still has of it, or of later ones, from before they were given up.
    void ForgetLeftovers(StorySlot slot, int chapterOrder);

private:
    bool IsBegunAnew(StorySlot slot, int chapterOrder);
    void ForgetFrom(StorySlot slot, int chapterOrder);
    void ForgetLostGrants(StorySlot slot);
    Task<std::optional<ChapterPlace>> FindPlaceToReset(StorySlot slot, int chapterId);
    Task<> LoadNumbers(StorySlot slot, std::vector<int> chapterIds);
    Task<> LoadNumbersOfGrants(StorySlot slot);
    // What the player was shown when they asked for it. It holds no longer than their visit.
    struct Shown
    {
        int Chapter;
        std::stop_token Visit;
    };
    Task<Shown> Prepare(StorySlot slot);
    Task<> ResetToChapter(StorySlot slot, Shown shown, int order, int savedAs);

    SlotsProgress* _progress = nullptr;
    ShownSlots* _shown = nullptr;
    SlotsWardrobe* _wardrobe = nullptr;
    StoryModelCache* _cache = nullptr;
    IChapterDataManager* _chapters = nullptr;
    ILocalStoryProgressService* _localProgress = nullptr;
    IStatsCostumesService* _statsCostumes = nullptr;
    SaveLanes* _lanes = nullptr;
};

} // namespace Code
