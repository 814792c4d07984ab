#pragma once

#include "save/IResetProgressService.h"
#include "save/SaveLanes.h"

namespace Code {

class ISlotsService;
class IStoryChronicleService;

class ResetProgressService : public IResetProgressService
{
public:
    void Construct(ISlotsService& slotsService, IStoryChronicleService* chronicle);

    Task<> ResetStoryProgress(int storyId) override;
    Task<> ResetProgressToChapter(int storyId, Shared<ChapterModel> chapterModel) override;

private:
    void ClearChronicle(int storyId);

    ISlotsService* _slots = nullptr;
    IStoryChronicleService* _chronicle = nullptr;
    SaveLanes _resets;
};

} // namespace Code
