#pragma once

#include "save/ChapterSaves.h"
#include "save/IChapterDataManager.h"

namespace Code {

class ChaptersModelsStorage;
class IAppServerService;
class ILocalStoryProgressService;
class IRelationController;
class IRemoteSaveLoad;
class SaveLanes;

class ChapterDataManager : public IChapterDataManager, public IPlayerMemory
{
public:
    void Construct(ChaptersModelsStorage& chapters, IRelationController& relations, IAppServerService& appServerService,
        IRemoteSaveLoad& remote, SaveLanes& lanes, ChapterSaves& saves, ILocalStoryProgressService& localProgress);
    void BeginPlayer() override;

    Task<ChapterSaveResult> SaveNewChapter(int storyId, int slotIndex, Shared<ChapterModel> currentModel,
        Shared<ChapterModel> previousModel, int slideId) override;
    Task<ChapterSaveResult> SaveCurrentChapter(
        int storyId, int slotIndex, Shared<ChapterModel> currentModel, int slideId, bool isPaid) override;
    Task<ChapterSaveResult> SaveLastChapter(
        int storyId, int slotIndex, Shared<ChapterModel> currentModel, int slideId, bool isPaid) override;
    Task<> ReadRelations(int storyId, int slotIndex, int chapterId) override;
    Task<> ResetChapterData(int storyId, int slotIndex, int chapterOrder) override;
    Task<int> GetCurrentChapter(int storyId, int slotIndex) override;
    Task<std::optional<ChapterProgressData>> GetRemoteChapterProgress(int storyId, int slotIndex) override;
    Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(int storyId, int slotIndex, int chapterId) override;
    Task<ChapterSaveResult> CopyChapterData(int storyId, int nextSlot, int slideId, int chapterId, int chapterOrder,
        bool isDone, bool dontReset, ChapterRelations relationData) override;
    Task<bool> SendUnsent() override;

private:
    using ChapterDto = SaverSystem::ChapterDto;

    Task<ChapterSaveResult> SaveChapterData(
        int storyId, int slotIndex, int slideId, Shared<ChapterModel> chapter, bool isDone, bool dontReset);
    Task<ChapterSaveResult> Save(ChapterDto save);
    Task<> SendUnsent(int storyId, int slotIndex, std::stop_token player);
    Task<bool> Send(
        int storyId, int slotIndex, QString path, std::stop_token player, std::optional<ChapterDto> save = {});
    Task<bool> IsWhereItWasLeft(int storyId, int slotIndex, std::stop_token player);
    Task<bool> ResetOnServer(int storyId, int slotIndex, int chapterOrder);
    Task<std::optional<ChapterDto>> LoadLastChapter(int storyId, int slotIndex, std::stop_token player);
    Task<bool> IsLost(int storyId, int slotIndex, ChapterState onServer);
    Task<std::optional<ChapterDto>> LoadRemoteChapterData(int storyId, int slotIndex);
    Task<std::optional<ChapterDto>> Load(QString path);

    ChaptersModelsStorage* _chapters = nullptr;
    IRelationController* _relations = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRemoteSaveLoad* _remote = nullptr;
    SaveLanes* _lanes = nullptr;
    ChapterSaves* _saves = nullptr;
    ILocalStoryProgressService* _localProgress = nullptr;
    // By story and slot: when the server was last found where this device has left it.
    std::map<std::pair<int, int>, std::optional<Seconds>> _readAt;
};

} // namespace Code
