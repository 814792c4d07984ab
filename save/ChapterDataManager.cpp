#include "save/ChapterDataManager.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "save/ILocalStoryProgressService.h"
#include "save/SaveError.h"
#include "save/SaveLanes.h"
#include "save/SaveLoad.h"
#include "server/IAppServerService.h"
#include "story/gameplay/IRelationController.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/IStatsCostumesService.h"

namespace Code {

namespace {

constexpr auto ADDITIVE_LOAD_CHAPTER_URL = "user/load_chapter/";
constexpr auto ADDITIVE_LOAD_CHAPTER_BY_ID_URL = "user/load_chapter_by_id/";
constexpr auto ADDITIVE_SAVE_CHAPTER_URL = "user/save_chapter/";
constexpr auto ADDITIVE_RESET_CHAPTER_URL = "user/reset_chapter/";
constexpr Seconds DELAY_AFTER_RESET = 2s;

QString Path(const char* address, std::initializer_list<int> ids)
{
    QStringList parts;
    for (const int id : ids)
        parts += QString::number(id);
    return address + parts.join('/');
}

struct SavedGameData
{
    ChapterRelations RelationProgress;
    int LastSlideId = 0;
};
BOOST_DESCRIBE_STRUCT(SavedGameData, (), (RelationProgress, LastSlideId))

SaverSystem::ChapterDto MakeSave(int storyId, int slotIndex, int slideId, int chapterId, int chapterOrder, bool isDone,
    bool dontReset, const ChapterRelations& relations)
{
    return {
        .storyID = storyId,
        .chapterID = chapterId,
        .chapterNumber = chapterOrder,
        .progress = 1,
        .saveSlot = slotIndex,
        .gameData = Json::Write(SavedGameData{relations, slideId}),
        .done = isDone,
        .dontReset = dontReset,
    };
}

std::optional<ChapterGameData> GameDataOf(const SaverSystem::ChapterDto& save)
{
    return Json::Read<ChapterGameData>(save.gameData);
}

int LastSlideOf(const SaverSystem::ChapterDto& save)
{
    return GameDataOf(save).value_or(ChapterGameData()).LastSlideId;
}

} // namespace

void ChapterDataManager::Construct(ChaptersModelsStorage& chapters, IRelationController& relations,
    IAppServerService& appServerService, IStatsCostumesService* statsCostumes, IRemoteSaveLoad& remote,
    ILocalSaveLoad& local, SaveLanes& lanes, ILocalStoryProgressService& localProgress)
{
    _chapters = &chapters;
    _relations = &relations;
    _appServerService = &appServerService;
    _statsCostumes = statsCostumes;
    _remote = &remote;
    _local = &local;
    _lanes = &lanes;
    _localProgress = &localProgress;
}

Task<bool> ChapterDataManager::SaveNewChapter(
    int storyId, int slotIndex, Shared<ChapterModel> currentModel, Shared<ChapterModel> previousModel, int slideId)
{
    try {
        if (previousModel)
            co_await ReadRelations(storyId, slotIndex, previousModel->id);
    } catch (const std::exception& error) {
        Log::Error(QString("[ChapterDataManager] The points of chapter %1 can't be carried over: %2")
                .arg(previousModel->id)
                .arg(error.what()));
        co_return false;
    }
    _relations->CopyRelationProgress(currentModel, previousModel);
    co_return co_await SaveChapterData(storyId, slotIndex, slideId, currentModel, false, true);
}

Task<bool> ChapterDataManager::SaveCurrentChapter(
    int storyId, int slotIndex, Shared<ChapterModel> currentModel, int slideId, bool isPaid)
{
    return SaveChapterData(storyId, slotIndex, slideId, currentModel, false, isPaid);
}

Task<bool> ChapterDataManager::SaveLastChapter(
    int storyId, int slotIndex, Shared<ChapterModel> currentModel, int slideId, bool isPaid)
{
    return SaveChapterData(storyId, slotIndex, slideId, currentModel, true, isPaid);
}

Task<bool> ChapterDataManager::SaveChapterData(
    int storyId, int slotIndex, int slideId, Shared<ChapterModel> chapter, bool isDone, bool dontReset)
{
    try {
        co_await ReadRelations(storyId, slotIndex, chapter->id);
        // The points count from here on: a reader who came back to an earlier slide would earn them twice.
        _localProgress->AddCurrentSlide(storyId, slotIndex, chapter->id, slideId,
            _localProgress->GetLastSlideWithZoom(storyId, slotIndex, chapter->id));
        co_return co_await Save(MakeSave(storyId, slotIndex, slideId, chapter->id, chapter->order, isDone, dontReset,
            *_relations->GetAllCharactersRelations(chapter->id)));
    } catch (const std::exception& error) {
        Log::Error("An error occurred while remote saving data: " +
                   QString("Story id: %1, Chapter id: %2, Slide id: %3. ").arg(storyId).arg(chapter->id).arg(slideId) +
                   "Exception: " + error.what());
        co_return false;
    }
}

Task<bool> ChapterDataManager::CopyChapterData(int storyId, int nextSlot, int slideId, int chapterId, int chapterOrder,
    bool isDone, bool dontReset, ChapterRelations relationData)
{
    return Save(
        MakeSave(storyId, nextSlot, slideId, chapterId, chapterOrder, isDone, dontReset, std::move(relationData)));
}

Task<> ChapterDataManager::ReadRelations(int storyId, int slotIndex, int chapterId)
{
    if (_relations->IsChapterContainsRelations(chapterId))
        co_return;
    auto relations = co_await LoadRemoteChapterDataById(storyId, slotIndex, chapterId);
    _relations->AddChapterRelations(chapterId, relations.value_or(ChapterRelations()));
}

Task<bool> ChapterDataManager::Save(ChapterDto save)
{
    const int storyId = *save.storyID, slotIndex = *save.saveSlot;
    _localProgress->SlideIsSaved(storyId, slotIndex, *save.chapterID, LastSlideOf(save));
    const auto isSaved = _unsent.Add(save);
    const auto visit = _lanes->Visit();
    {
        const auto turn = co_await _lanes->Enter(storyId, slotIndex);
        if (SaveLanes::IsOver(visit))
            co_await Compare(storyId, slotIndex, turn.Player);
        co_await SendUnsent(storyId, slotIndex, turn.Player);
    }
    co_await _remote->PauseAfterSaving();
    co_return co_await isSaved;
}

Task<bool> ChapterDataManager::SendUnsent()
{
    const auto places = _unsent.Places();
    for (const auto& [storyId, slotIndex] : places)
        co_await LoadRemoteChapterData(storyId, slotIndex);
    co_return !places.empty();
}

// To be called in the slot's turn.
Task<> ChapterDataManager::SendUnsent(int storyId, int slotIndex, std::stop_token player)
{
    while (const auto save = _unsent.First(storyId, slotIndex)) {
        const auto visit = _lanes->Visit();
        const auto isSaved = co_await Send(*save, visit);
        ThrowIfStopped(player);
        if (!isSaved) {
            co_await Compare(storyId, slotIndex, player);
            continue;
        }
        if (*isSaved)
            _localProgress->SlideIsOnServer(storyId, slotIndex, *save->chapterID, LastSlideOf(*save));
        _unsent.End(*save, *isSaved);
    }
}

// Whether the server has taken it; nothing when the player has been away before it could tell.
Task<std::optional<bool>> ChapterDataManager::Send(ChapterDto save, std::stop_token visit)
{
    try {
        co_await _remote->SaveDataAsync({_appServerService->GetBackendURL() + ADDITIVE_SAVE_CHAPTER_URL,
            RequestType::Post, Json::Write(save), visit});
        co_return true;
    } catch (const Cancelled&) {
        if (!visit.stop_requested())
            throw;
        co_return std::nullopt;
    } catch (const SaveError& error) {
        if (!error.IsRefusal())
            throw;
        Log::Error(QString("[ChapterDataManager] The server refuses a chapter's save: ") + error.what());
        co_return false;
    }
}

Task<> ChapterDataManager::ResetChapterData(int storyId, int slotIndex, int chapterOrder)
{
    const auto player = _lanes->Player();
    {
        const auto turn = co_await _lanes->Enter(storyId, slotIndex);
        const auto path = Path(ADDITIVE_RESET_CHAPTER_URL, {storyId, chapterOrder, slotIndex});
        co_await _remote->SaveDataAsync({_appServerService->GetBackendURL() + path});
        ThrowIfStopped(player);
        _unsent.Forget(storyId, slotIndex, chapterOrder);
    }
    co_await _remote->PauseAfterSaving();
    ThrowIfStopped(player);
    if (_statsCostumes)
        co_await _statsCostumes->ClearDataForStory(storyId, chapterOrder);
    co_await Delay(DELAY_AFTER_RESET, player);
}

Task<std::optional<ChapterProgressData>> ChapterDataManager::GetRemoteChapterProgress(int storyId, int slotIndex)
{
    const auto save = co_await LoadRemoteChapterData(storyId, slotIndex);
    if (!save || !save->chapterID || !save->chapterNumber)
        co_return std::nullopt;
    const auto gameData = GameDataOf(*save);
    if (!gameData)
        co_return std::nullopt;

    auto relations = gameData->RelationProgress.value_or(ChapterRelations());
    if (relations.empty() && *save->chapterNumber >= 2) {
        if (const auto previous = _chapters->GetPreviousChapterId(storyId, *save->chapterID))
            relations = (co_await LoadRemoteChapterDataById(storyId, slotIndex, *previous)).value_or(relations);
        else
            Log::Error(QString("[ChapterDataManager] Previous chapter id is null! StoryId: %1, chapterId: %2")
                    .arg(storyId)
                    .arg(*save->chapterID));
    }
    co_return ChapterProgressData{
        .Version = quint64(qint64(gameData->Version.value_or(0))),
        .ChapterId = *save->chapterID,
        .ChapterOrder = *save->chapterNumber,
        .LastSavedSlideId = gameData->LastSlideId,
        .RelationData = std::move(relations),
    };
}

// What the server hasn't got yet goes out first.
Task<std::optional<SaverSystem::ChapterDto>> ChapterDataManager::LoadRemoteChapterData(int storyId, int slotIndex)
{
    const auto turn = co_await _lanes->Enter(storyId, slotIndex);
    const auto save = co_await Compare(storyId, slotIndex, turn.Player);
    if (!_unsent.First(storyId, slotIndex))
        co_return save;
    co_await SendUnsent(storyId, slotIndex, turn.Player);
    co_return co_await Compare(storyId, slotIndex, turn.Player);
}

// The server's last chapter. When the player has read on elsewhere, what this device still had to say is void. To be
// called in the slot's turn.
Task<std::optional<SaverSystem::ChapterDto>> ChapterDataManager::Compare(
    int storyId, int slotIndex, std::stop_token player)
{
    const auto save = co_await Load(Path(ADDITIVE_LOAD_CHAPTER_URL, {storyId, slotIndex}));
    ThrowIfStopped(player);
    const int chapterId = save ? save->chapterID.value_or(0) : 0;
    if (!_localProgress->CompareWithServer(storyId, slotIndex, chapterId, save ? LastSlideOf(*save) : 0))
        _unsent.Forget(storyId, slotIndex, 0);
    co_return save;
}

Task<std::optional<ChapterRelations>> ChapterDataManager::LoadRemoteChapterDataById(
    int storyId, int slotIndex, int chapterId)
{
    const auto turn = co_await _lanes->Enter(storyId, slotIndex);
    const auto save = co_await Load(Path(ADDITIVE_LOAD_CHAPTER_BY_ID_URL, {storyId, chapterId, slotIndex}));
    ThrowIfStopped(turn.Player);
    const auto gameData = save ? GameDataOf(*save) : std::nullopt;
    co_return gameData ? gameData->RelationProgress : std::nullopt;
}

Task<std::optional<SaverSystem::ChapterDto>> ChapterDataManager::Load(QString path)
{
    const auto answer = co_await _remote->LoadDataAsync({_appServerService->GetBackendURL() + path});
    co_return co_await OnWorker([answer] { return Json::Read<ChapterDto>(answer); });
}

} // namespace Code
