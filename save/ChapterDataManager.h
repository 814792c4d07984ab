#pragma once

#include "save/IChapterDataManager.h"
#include "save/IPlayerMemory.h"
#include "save/UnsentChapters.h"

namespace Code {

class ChaptersModelsStorage;
class IAppServerService;
class ILocalSaveLoad;
class ILocalStoryProgressService;
class IRelationController;
class IRemoteSaveLoad;
class IStatsCostumesService;
class SaveLanes;
struct RemoteOptions;

class ChapterDataManager : public IChapterDataManager, public IPlayerMemory
{
public:
    void Construct(ChaptersModelsStorage& chapters, IRelationController& relations, IAppServerService& appServerService,
        IStatsCostumesService* statsCostumes, IRemoteSaveLoad& remote, ILocalSaveLoad& local, SaveLanes& lanes,
        ILocalStoryProgressService& localProgress);
    void BeginPlayer() override;

    Task<ChapterSaveResult> SaveNewChapter(int storyId, int slotIndex, Shared<ChapterModel> currentModel,
        Shared<ChapterModel> previousModel, int slideId) override;
    Task<ChapterSaveResult> SaveCurrentChapter(
        int storyId, int slotIndex, Shared<ChapterModel> currentModel, int slideId, bool isPaid) override;
    Task<ChapterSaveResult> SaveLastChapter(
        int storyId, int slotIndex, Shared<ChapterModel> currentModel, int slideId, bool isPaid) override;
    Task<> ReadRelations(int storyId, int slotIndex, int chapterId) override;
    Task<> ResetChapterData(int storyId, int slotIndex, int chapterOrder) override;
    Task<std::optional<ChapterProgressData>> GetRemoteChapterProgress(int storyId, int slotIndex) override;
    Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(int storyId, int slotIndex, int chapterId) override;
    Task<ChapterSaveResult> CopyChapterData(int storyId, int nextSlot, int slideId, int chapterId, int chapterOrder, bool isDone,
        bool dontReset, ChapterRelations relationData) override;
    Task<bool> SendUnsent() override;

private:
    using ChapterDto = SaverSystem::ChapterDto;

    Task<ChapterSaveResult> SaveChapterData(
        int storyId, int slotIndex, int slideId, Shared<ChapterModel> chapter, bool isDone, bool dontReset);
    Task<ChapterSaveResult> Save(ChapterDto save);
    Task<> SendUnsent(int storyId, int slotIndex, std::stop_token player);
    Task<bool> Send(int storyId, int slotIndex, RemoteOptions change, std::stop_token player);
    Task<> PauseAfterSaving(int storyId, int slotIndex);
    Task<bool> ResetOnServer(int storyId, int slotIndex, int chapterOrder);
    Task<bool> IsWhereWeLeftIt(int storyId, int slotIndex, std::stop_token player);
    Task<std::optional<ChapterDto>> LoadLastChapter(int storyId, int slotIndex, std::stop_token player);
    Task<std::optional<ChapterDto>> LoadRemoteChapterData(int storyId, int slotIndex);
    Task<std::optional<ChapterDto>> Load(QString path);

    ChaptersModelsStorage* _chapters = nullptr;
    IRelationController* _relations = nullptr;
    IAppServerService* _appServerService = nullptr;
    IStatsCostumesService* _statsCostumes = nullptr;
    IRemoteSaveLoad* _remote = nullptr;
    ILocalSaveLoad* _local = nullptr;
    SaveLanes* _lanes = nullptr;
    ILocalStoryProgressService* _localProgress = nullptr;
    UnsentChapters _unsent;
    // By story and slot: the visit in which the server was found where this device has left it.
    std::map<std::pair<int, int>, std::stop_token> _comparedIn;
    std::map<std::pair<int, int>, Task<>> _pauses; // after the last save of each
};

} // namespace Code
