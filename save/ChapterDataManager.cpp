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

// Chapter and slide; 0 and 0 when there is no save.
std::pair<int, int> PlaceOf(const std::optional<SaverSystem::ChapterDto>& save)
{
    return save ? std::pair(save->chapterID.value_or(0), LastSlideOf(*save)) : std::pair(0, 0);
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

void ChapterDataManager::BeginPlayer()
{
    _unsent.Load(*_local);
    _comparedIn.clear();
}

Task<ChapterSaveResult> ChapterDataManager::SaveNewChapter(
    int storyId, int slotIndex, Shared<ChapterModel> currentModel, Shared<ChapterModel> previousModel, int slideId)
{
    if (previousModel)
        co_await ReadRelations(storyId, slotIndex, previousModel->id);
    _relations->CopyRelationProgress(currentModel, previousModel);
    co_return co_await SaveChapterData(storyId, slotIndex, slideId, currentModel, false, true);
}

Task<ChapterSaveResult> ChapterDataManager::SaveCurrentChapter(
    int storyId, int slotIndex, Shared<ChapterModel> currentModel, int slideId, bool isPaid)
{
    return SaveChapterData(storyId, slotIndex, slideId, currentModel, false, isPaid);
}

Task<ChapterSaveResult> ChapterDataManager::SaveLastChapter(
    int storyId, int slotIndex, Shared<ChapterModel> currentModel, int slideId, bool isPaid)
{
    return SaveChapterData(storyId, slotIndex, slideId, currentModel, true, isPaid);
}

Task<ChapterSaveResult> ChapterDataManager::SaveChapterData(
    int storyId, int slotIndex, int slideId, Shared<ChapterModel> chapter, bool isDone, bool dontReset)
{
    co_await ReadRelations(storyId, slotIndex, chapter->id);
    // The points count from here on: a reader who came back to an earlier slide would earn them twice.
    _localProgress->AddCurrentSlide(storyId, slotIndex, chapter->id, slideId,
        _localProgress->GetLastSlideWithZoom(storyId, slotIndex, chapter->id));
    co_return co_await Save(MakeSave(storyId, slotIndex, slideId, chapter->id, chapter->order, isDone, dontReset,
        *_relations->GetAllCharactersRelations(chapter->id)));
}

Task<ChapterSaveResult> ChapterDataManager::CopyChapterData(int storyId, int nextSlot, int slideId, int chapterId, int chapterOrder,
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

Task<ChapterSaveResult> ChapterDataManager::Save(ChapterDto save)
{
    const int storyId = *save.storyID, slotIndex = *save.saveSlot;
    _localProgress->SlideIsSaved(storyId, slotIndex, *save.chapterID, LastSlideOf(save));
    const auto isSaved = _unsent.Add(save);
    try {
        const auto turn = co_await _lanes->Enter(storyId, slotIndex);
        co_await SendUnsent(storyId, slotIndex, turn.Player);
    } catch (const SaveError& error) {
        Log::Error("An error occurred while remote saving data: " +
                   QString("Story id: %1, Chapter id: %2, Slide id: %3. ")
                       .arg(storyId)
                       .arg(*save.chapterID)
                       .arg(LastSlideOf(save)) +
                   "Exception: " + error.what());
        co_return ChapterSaveResult::Refused;
    }
    co_await PauseAfterSaving(storyId, slotIndex);
    co_return co_await IsCancelled(isSaved) ? ChapterSaveResult::ReadOnElsewhere : ChapterSaveResult::Taken;
}

Task<bool> ChapterDataManager::SendUnsent()
{
    const auto places = _unsent.Places();
    for (const auto& [storyId, slotIndex] : places)
        co_await LoadRemoteChapterData(storyId, slotIndex);
    co_return !places.empty();
}

// To be called in the slot's turn. When the player has read on elsewhere, what this device still had to say is void.
Task<> ChapterDataManager::SendUnsent(int storyId, int slotIndex, std::stop_token player)
{
    while (const auto save = _unsent.First(storyId, slotIndex)) {
        const RemoteOptions change{
            _appServerService->GetBackendURL() + ADDITIVE_SAVE_CHAPTER_URL, RequestType::Post, Json::Write(*save)};
        if (!co_await Send(storyId, slotIndex, change, player)) {
            Log::Warning(QString("[ChapterDataManager] Story %1, slot %2 has been read on elsewhere")
                             .arg(storyId)
                             .arg(slotIndex));
            co_return _unsent.Forget(storyId, slotIndex, 0);
        }
        _localProgress->SlideIsOnServer(storyId, slotIndex, *save->chapterID, LastSlideOf(*save));
        _unsent.End(*save);
    }
}

// False when the player has read on elsewhere: a story that stayed open here must not be saved over that.
Task<bool> ChapterDataManager::Send(int storyId, int slotIndex, RemoteOptions change, std::stop_token player)
{
    for (;;) {
        change.Source = _comparedIn[{storyId, slotIndex}];
        if (SaveLanes::IsOver(change.Source)) {
            if (!co_await IsWhereWeLeftIt(storyId, slotIndex, player))
                co_return false;
            continue;
        }
        const bool isSent = co_await IsSentIn(change.Source, _remote->SaveDataAsync(change));
        ThrowIfStopped(player);
        if (isSent) {
            _pauses.insert_or_assign({storyId, slotIndex}, _remote->PauseAfterSaving());
            co_return true;
        }
    }
}

// Until then the server may answer with what it had before.
Task<> ChapterDataManager::PauseAfterSaving(int storyId, int slotIndex)
{
    const auto pause = _pauses.find({storyId, slotIndex});
    return pause == _pauses.end() ? Finished() : pause->second;
}

Task<bool> ChapterDataManager::IsWhereWeLeftIt(int storyId, int slotIndex, std::stop_token player)
{
    const auto visit = _lanes->Visit();
    const auto [chapterId, slideId] = PlaceOf(co_await LoadLastChapter(storyId, slotIndex, player));
    const bool isSo = _localProgress->HasLeftServerAt(storyId, slotIndex, chapterId, slideId);
    if (isSo)
        _comparedIn[{storyId, slotIndex}] = visit;
    co_return isSo;
}

Task<> ChapterDataManager::ResetChapterData(int storyId, int slotIndex, int chapterOrder)
{
    const auto player = _lanes->Player();
    if (!co_await ResetOnServer(storyId, slotIndex, chapterOrder)) {
        co_await LoadRemoteChapterData(storyId, slotIndex); // whoever asks again means what is there now
        throw SaveError("the player has read on elsewhere since the restart was asked for");
    }
    co_await PauseAfterSaving(storyId, slotIndex);
    ThrowIfStopped(player);
    if (_statsCostumes)
        co_await _statsCostumes->ClearDataForStory(storyId, chapterOrder);
    co_await Delay(DELAY_AFTER_RESET, player);
}

Task<bool> ChapterDataManager::ResetOnServer(int storyId, int slotIndex, int chapterOrder)
{
    const auto turn = co_await _lanes->Enter(storyId, slotIndex);
    const auto path = Path(ADDITIVE_RESET_CHAPTER_URL, {storyId, chapterOrder, slotIndex});
    if (!co_await Send(storyId, slotIndex, {_appServerService->GetBackendURL() + path}, turn.Player))
        co_return false;
    _unsent.Forget(storyId, slotIndex, chapterOrder);
    co_return true;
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
    co_await SendUnsent(storyId, slotIndex, turn.Player);
    const auto visit = _lanes->Visit();
    const auto save = co_await LoadLastChapter(storyId, slotIndex, turn.Player);
    const auto [chapterId, slideId] = PlaceOf(save);
    _localProgress->GoOnFromServer(storyId, slotIndex, chapterId, slideId);
    _comparedIn[{storyId, slotIndex}] = visit;
    co_return save;
}

Task<std::optional<SaverSystem::ChapterDto>> ChapterDataManager::LoadLastChapter(
    int storyId, int slotIndex, std::stop_token player)
{
    co_await PauseAfterSaving(storyId, slotIndex);
    const auto save = co_await Load(Path(ADDITIVE_LOAD_CHAPTER_URL, {storyId, slotIndex}));
    ThrowIfStopped(player);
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
