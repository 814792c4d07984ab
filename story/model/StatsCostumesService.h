#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "save/StorySaveRecords.h"
#include "story/model/IStatsCostumesService.h"

namespace Code {

class ChaptersModelsStorage;
class IAccountService;
class ISlotsService;

class StatsCostumesService : public IStatsCostumesService, public IInitializable, public IDisposable
{
public:
    void Construct(ISlotsService& slotsService, ChaptersModelsStorage& chapters, IAccountService& account);
    void Initialize() override;
    void Dispose() override { _accountChanged.End(); }

    Task<std::optional<StatsCostumesDataChapters>> GetStatsDataByStoryId(int storyId) override;
    Task<bool> IsAlreadyHasStatsForCostume(int storyId, int costumeId) override;
    Task<> AddStatsForCostume(int storyId, int costumeId, int chapterId, int characterId, int characterPoints) override;
    Task<> SetStatsDataForStory(int storyId, StatsCostumesDataChapters statsCostumesData) override;
    Task<> ClearDataForStory(int storyId, int chapterOrder) override;

private:
    ISlotsService* _slotsService = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    IAccountService* _account = nullptr;
    Subscription _accountChanged;
    // By story: the slot that was active when it was read. It holds what other devices have granted, too.
    std::unordered_map<int, StorySave> _saves;
};

} // namespace Code
