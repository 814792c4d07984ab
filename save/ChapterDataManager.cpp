#include "save/ChapterDataManager.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "save/ILocalStoryProgressService.h"
#include "save/ISaverService.h"
#include "save/SaveError.h"
#include "save/SaveLanes.h"
#include "save/ServerMemory.h"
#include "save/StoriesProgress.h"
#include "server/IAppServerService.h"
#include "story/gameplay/IRelationController.h"
#include "story/log/IStoryChronicleService.h"
#include "story/model/ChaptersModelsStorage.h"

#include <ranges>

namespace Code {

namespace {

constexpr auto LOAD_STORY_PROGRESS_URL = "user/stories_progress_all_slots";
constexpr auto ADDITIVE_LOAD_CHAPTER_URL = "user/load_chapter/";
constexpr auto ADDITIVE_LOAD_CHAPTER_BY_ID_URL = "user/load_chapter_by_id/";
constexpr auto ADDITIVE_SAVE_CHAPTER_URL = "user/save_chapter/";
constexpr auto ADDITIVE_RESET_CHAPTER_URL = "user/reset_chapter/";

QString Path(const char* address, std::initializer_list<int> ids)
{
    QStringList parts;
    for (const int id : ids)
        parts += QString::number(id);
    return address + parts.join('/');
}

ChapterPlace PlaceOf(const SaverSystem::ChapterDto& save)
{
    return ChapterPlace::Of(save.gameData, *save.chapterID, *save.chapterNumber, save.done.value_or(false));
}

SaverSystem::ChapterDto MakeSave(StorySlot slot, int chapterId, const ChapterPlace& place)
{
    return {
        .storyID = slot.StoryId,
        .chapterID = chapterId,
        .chapterNumber = place.SavedAs,
        .progress = 1,
        .saveSlot = slot.Index,
        .gameData = Json::Write(place),
        .done = place.IsDone,
        .dontReset = true,
    };
}

QString GetServerKey(StorySlot slot)
{
    return QString("chapter_%1_slot_%2").arg(slot.StoryId).arg(slot.Index);
}

// Whether the save is whole: every game writes both members into each.
bool HasPlace(const SaverSystem::ChapterDto& save)
{
    const auto data = Json::Read<Json::Value>(save.gameData).value_or(Json::Value());
    return !data["LastSlideId"].IsNull() && !data["RelationProgress"].IsNull();
}

bool IsListed(const UserStoriesProgressCache& list, StorySlot slot, const std::optional<SaverSystem::ChapterDto>& save)
{
    const auto* const progress = list.Find(slot);
    return progress && (save ? progress->Chapters.contains(*save->chapterID) : progress->Chapters.empty());
}

std::optional<SaverSystem::ChapterDto> ReadChapter(const QByteArray& answer)
{
    auto save = Json::Read<SaverSystem::ChapterDto>(answer);
    if (save)
        PlaceOf(*save); // throws if it is spoilt: then the answer counts as none
    return save;
}

} // namespace

void ChapterDataManager::Construct(ChaptersModelsStorage& chapters, IRelationController& relations,
    IAppServerService& appServerService, IRequestService& requests, SaveLanes& lanes, ChapterSaves& saves,
    ISaverService& saver, ServerMemory& serverMemory, ILocalStoryProgressService& localProgress,
    IStoryChronicleService* log)
{
    _chapters = &chapters;
    _relations = &relations;
    _appServerService = &appServerService;
    _requests = &requests;
    _lanes = &lanes;
    _saves = &saves;
    _saver = &saver;
    _serverMemory = &serverMemory;
    _localProgress = &localProgress;
    _log = log;
    _offers = lanes.OfferAgain.Subscribe([this] {
        for (const auto& slot : _saves->SlotsWithUnsent())
            Forget(SendUnsent(slot));
    });
}

void ChapterDataManager::BeginPlayer()
{
    _slots.clear();
    for (const auto& slot : _saves->SlotsWithUnsent())
        for (const auto& save : _saves->Unsent(slot))
            NotePlace(slot, save);
}

Task<ChapterSaveResult> ChapterDataManager::SaveNewChapter(
    StorySlot slot, Shared<ChapterModel> currentModel, Shared<ChapterModel> previousModel, int slideId)
{
    if (previousModel)
        co_await LoadRelations(slot, previousModel->id);
    _relations->CopyRelationProgress(slot, currentModel, previousModel);
    if (_log)
        _log->ClearData(slot);
    // The first chapter is named as its own previous one, and has none: what is known of it may come from another
    // device that is beginning it, too.
    const bool isFirst = !previousModel || previousModel->id == currentModel->id;
    auto previous = isFirst ? ChapterPlace() : GetChapterPlace(slot, previousModel->id).value_or(ChapterPlace());
    ChapterPlace place;
    place.SavedAs = std::max(currentModel->order, previous.SavedAs + 1); // the studio may have renumbered that one
    place.Notes = std::move(previous.Notes);
    place.Ahead = std::move(previous.Ahead);
    place.Left = std::move(previous.Left);
    place.Looks.Brought = std::move(previous.Looks.Brought);
    place.BegunAt = std::max(FrameLoop::Current().Now().toMSecsSinceEpoch(), GivenUpAt(slot, place.SavedAs) + 1);
    _slots[slot].Places[currentModel->id] = std::move(place);
    co_return co_await SaveChapterData(slot, slideId, currentModel, false);
}

Task<ChapterSaveResult> ChapterDataManager::SaveCurrentChapter(
    StorySlot slot, Shared<ChapterModel> currentModel, int slideId)
{
    return SaveChapterData(slot, slideId, currentModel, false);
}

Task<ChapterSaveResult> ChapterDataManager::SaveLastChapter(
    StorySlot slot, Shared<ChapterModel> currentModel, int slideId)
{
    return SaveChapterData(slot, slideId, currentModel, true);
}

Task<ChapterSaveResult> ChapterDataManager::SaveChapterData(
    StorySlot slot, int slideId, Shared<ChapterModel> chapter, bool isDone)
{
    co_await LoadRelations(slot, chapter->id);
    if (_saves->IsVoid(slot))
        co_return ChapterSaveResult::ReadOnElsewhere;
    // The device notes this slide together with the points: a reader who came back to an earlier one would earn them
    // twice.
    _localProgress->AddCurrentSlide(
        slot, chapter->id, slideId, _localProgress->GetLastSlideWithZoom(slot, chapter->id));
    const auto& points = *_relations->GetAllCharactersRelations(slot, chapter->id);
    auto place = GetChapterPlace(slot, chapter->id).value_or(ChapterPlace());
    if (place.IsDone && !isDone) // slides were added, or another chapter is read on
        place.Finished = {place.LastSlideId, place.RelationProgress.value_or(points)};
    // The studio may have given it another id since it was published, and numbered its slides anew.
    const auto opened = _chapters->GetOpened(*chapter);
    const auto ids = opened.Slides | std::views::keys;
    const std::set<int> slides(ids.begin(), ids.end());
    if (place.IsInAnotherPart(opened.Id, slides))
        place.PartBegan = Before(slot, points, slides);
    place.RelationProgress = points;
    place.LastSlideId = slideId;
    place.Order = chapter->order;
    if (place.SavedAs == 0)
        place.SavedAs = place.Order;
    place.IsDone = isDone;
    place.Note(isDone ? chapter->ContentId() : opened.Id, slides, FindBefore(opened.Slides, slideId));
    const auto next = _chapters->GetFollowingChapter(slot, *chapter);
    place.NoteNext(next ? next->id : 0, next ? next->slides->value_or(std::set<int>()) : std::set<int>());
    place.Ahead.Add(_chapters->GetIdsBehind(slot.StoryId, *chapter));
    place.AreNumbersShared |= _chapters->DoesShareNumbers(slot, *chapter);
    if (place.AreNumbersShared)
        NoteSharedNumbers(slot.StoryId);
    co_return co_await Save(MakeSave(slot, chapter->id, place));
}

// The points as they were before the reader came to these slides.
ChapterRelations ChapterDataManager::Before(StorySlot slot, ChapterRelations points, const std::set<int>& slides) const
{
    if (_log)
        for (const auto& [character, earned] : _log->GetEarned(slot, slides))
            if (auto known = points.find(character); known != points.end())
                known.value().Points -= earned;
    return points;
}

void ChapterDataManager::NoteInSave(StorySlot slot, int chapterId, const std::function<void(ChapterPlace&)>& note)
{
    note(_slots[slot].Places[chapterId]);
}

// Noted for the whole story: the chapters' saves, which tell it too, are gone when the player begins anew.
void ChapterDataManager::NoteSharedNumbers(int storyId)
{
    auto flags = _saver->GetStoryFlagsData(storyId);
    if (!std::exchange(flags.AreNumbersShared, true))
        Forget(_saver->SaveStoryFlagsData(storyId, flags));
}

// Another device may still have to send what was given up here. The time is later than that at which it was begun, also
// where that comes from a device whose clock is ahead. Gives what was noted before.
qint64 ChapterDataManager::NoteRestart(StorySlot slot, int savedAs)
{
    auto now = FrameLoop::Current().Now().toMSecsSinceEpoch();
    for (const auto& [_, place] : _slots[slot].Places)
        now = std::max(now, place.BegunAt + 1);
    return NoteRestart(slot, savedAs, now);
}

qint64 ChapterDataManager::NoteRestart(StorySlot slot, int savedAs, qint64 time)
{
    auto flags = _saver->GetStoryFlagsData(slot.StoryId);
    const auto before = std::exchange(flags.Restarts[slot.Index][savedAs], time);
    Forget(_saver->SaveStoryFlagsData(slot.StoryId, flags));
    return before;
}

// When chapters were last given up among which was the one of that number. 0: never.
qint64 ChapterDataManager::GivenUpAt(StorySlot slot, int savedAs) const
{
    qint64 last = 0;
    auto flags = _saver->GetStoryFlagsData(slot.StoryId);
    for (const auto& [from, time] : flags.Restarts[slot.Index])
        if (from <= savedAs)
            last = std::max(last, time);
    return last;
}

Task<> ChapterDataManager::LoadRelations(StorySlot slot, int chapterId)
{
    if (_relations->GetAllCharactersRelations(slot, chapterId))
        co_return;
    auto relations = co_await LoadRemoteChapterDataById(slot, chapterId);
    _relations->AddChapterRelations(slot, chapterId, relations.value_or(ChapterRelations()));
}

Task<ChapterSaveResult> ChapterDataManager::Save(ChapterDto save)
{
    const auto slot = save.Slot();
    const auto result = _saves->Add(save);
    NotePlace(slot, save);
    _slots[slot].LastAnswer.reset();
    co_await SendUnsent(slot);
    co_return co_await result; // a newer save may have taken its place, and still have to be sent
}

void ChapterDataManager::NotePlace(StorySlot slot, const ChapterDto& save)
{
    _slots[slot].Places[*save.chapterID] = PlaceOf(save);
}

Task<bool> ChapterDataManager::SendUnsent()
{
    std::vector<StorySlot> awaited;
    for (const auto& slot : _saves->SlotsWithUnsent()) {
        if (_saves->IsAwaited(slot))
            awaited.push_back(slot);
        Forget(SendUnsent(slot));
    }
    for (const auto& slot : awaited)
        const auto turn = co_await _lanes->EnterSoon(slot); // comes when they have been sent
    co_return !awaited.empty();
}

Task<> ChapterDataManager::SendUnsent(StorySlot slot)
{
    const auto player = _lanes->Player();
    while (!_saves->Unsent(slot).empty()) {
        const auto turn = co_await (_saves->IsAwaited(slot) ? _lanes->Enter(slot) : _lanes->EnterLast(slot));
        if (!co_await IsCancelled(SendUnsent(slot, turn.Player)))
            co_return;
        ThrowIfStopped(player);
        if (!turn.Player.stop_requested()) // else somebody in a hurry has called it off
            throw Cancelled();
    }
}

// To be called in the slot's turn.
Task<> ChapterDataManager::SendUnsent(StorySlot slot, std::stop_token player)
{
    for (const auto& unsent : _saves->Unsent(slot)) {
        if (!FindUnsent(slot, unsent.chapterID)) // void since
            co_return;
        const auto sent = std::make_shared<ChapterDto>(unsent);
        const auto& save = *sent;
        const auto sending = Send(slot, ADDITIVE_SAVE_CHAPTER_URL, player, sent);
        bool isSettled = false;
        try {
            isSettled = !co_await _lanes->OfferLaterIfRefused(sending, player);
        } catch (const Cancelled&) {
            throw;
        } catch (const std::exception& error) {
            Log::Error("An error occurred while remote saving data: " +
                       QString("Story id: %1, Chapter id: %2, Slide id: %3. ")
                           .arg(slot.StoryId)
                           .arg(*save.chapterID)
                           .arg(ChapterState::Of(save).SlideId) +
                       "Exception: " + error.what());
        }
        ThrowIfStopped(player);
        if (!isSettled) {
            _saves->StaysUnsent(save);
            _lanes->OfferLater();
        } else if (sending.Result()) {
            _serverMemory->Note(GetServerKey(slot), [save] { return Json::Write(save); });
            _saves->NoteTaken(save);
        } else {
            co_return;
        }
    }
}

// The server has told where the slot stands, perhaps after another device has saved. That decides about what is unsent
// here.
void ChapterDataManager::Settle(StorySlot slot, const ChapterAnswer& answer)
{
    const auto onServer = ChapterState::Of(answer.Saved);
    if (!answer.IsTold || _saves->Unsent(slot).empty())
        return;
    if (!_saves->CountsOver(slot, onServer))
        return DropUnsent(slot, answer.Saved);
    for (const auto& [chapterId, more] : _saves->TakeLooks(slot, onServer))
        _relations->AddPoints(slot, chapterId, more);
}

// From now on what the server has counts, also for whoever has just asked.
void ChapterDataManager::DropUnsent(StorySlot slot, const std::optional<ChapterDto>& onServer)
{
    Log::Warning(QString("Story %1, slot %2 has been read on elsewhere").arg(slot.StoryId).arg(slot.Index));
    for (const auto& dropped : _saves->Unsent(slot))
        _slots[slot].Places.erase(*dropped.chapterID);
    _localProgress->ResetLocalProgressToChapter(slot);
    if (_log && _saves->IsBegunAnew(slot, ChapterState::Of(onServer)))
        _log->ClearData(slot);
    auto theirs = onServer;
    if (onServer) {
        NotePlace(slot, *onServer);
        theirs = MakeSave(slot, *onServer->chapterID, PlaceOf(*onServer));
    }
    _saves->DropUnsent(slot, theirs); // which tells whoever waits for what was dropped
    Forget(SendUnsent(slot));         // what looks have brought here
}

// False when the player has read on elsewhere: a story that stayed open here must not be saved over that.
Task<bool> ChapterDataManager::Send(
    StorySlot slot, QString path, std::stop_token player, std::shared_ptr<ChapterDto> save)
{
    const bool isPlace = save && !_saves->IsAwaited(slot);
    const auto chapterId = save ? save->chapterID : std::nullopt;
    const auto load = [&](std::stop_token stop) { return FindWhereItWasLeft(slot, chapterId, std::move(stop)); };
    const auto send = [&](SaveAttempt attempt) {
        const auto url = _appServerService->GetBackendURL() + path; // by now it may be another mirror's
        if (!save)
            return SendOnce(slot, RequestData::Get(url), std::move(attempt), {});
        *save = FindUnsent(slot, chapterId).value_or(*save); // what looks have done elsewhere may have come to it
        _saves->NoteSending(*save);
        return SendOnce(slot, RequestData::Post(url, *save), std::move(attempt), isPlace ? player : std::stop_token());
    };
    const bool isKept = save != nullptr;
    const bool isTaken = co_await _lanes->Send({slot, _slots[slot].AskedAt, load, send, isKept, !isPlace}, player);
    if (isTaken && !isPlace)
        _lanes->NoteSave(slot);
    co_return isTaken;
}

// Whoever stops waiting for a place leaves it on its way. The next save follows it, as it must not land over that, or
// stays here when somebody is in a hurry.
Task<bool> ChapterDataManager::SendOnce(StorySlot slot, RequestData change, SaveAttempt attempt, std::stop_token waiter)
{
    if (const auto last = _slots[slot].Sending)
        if (co_await Within(IsCancelled(Within(Settled(*last), attempt.Stop)), waiter))
            co_return false;
    const auto sending = SendChange(*_requests, std::move(change), std::move(attempt));
    _slots[slot].Sending = sending;
    co_return co_await Within(sending, waiter);
}

std::optional<SaverSystem::ChapterDto> ChapterDataManager::FindUnsent(
    StorySlot slot, std::optional<int> chapterId) const
{
    const auto unsent = _saves->Unsent(slot);
    const auto found = std::ranges::find(unsent, chapterId, &ChapterDto::chapterID);
    return found == unsent.end() ? std::nullopt : std::optional(*found);
}

Task<bool> ChapterDataManager::FindWhereItWasLeft(
    StorySlot slot, std::optional<int> unsentChapter, std::stop_token player)
{
    const auto [save, askedAt, isTold] = co_await LoadLastChapter(slot, player);
    const auto unsent = FindUnsent(slot, unsentChapter);
    const auto onServer = ChapterState::Of(save);
    if (unsentChapter ? !unsent : isTold && _saves->Recognise(slot, onServer, askedAt) != ReadElsewhere::Nothing)
        co_return false;
    if (isTold && unsent && co_await WasGivenUp(*unsent, save, player)) {
        DropUnsent(slot, save);
        co_return false;
    }
    // Where the server seems to have lost the save, nothing is sent at first, as it may only be unable to tell. After
    // some minutes it counts as lost, and is written anew.
    const bool isKnown = isTold || _serverMemory->NoteLapse(GetServerKey(slot));
    _slots[slot].AskedAt = isKnown ? std::optional(askedAt) : std::nullopt;
    co_return true;
}

// Where the server doesn't have the chapter, or has it as it was begun at another time, that has perhaps never arrived.
// But if another device has given it up since, it must neither come back nor cost another cup.
Task<bool> ChapterDataManager::WasGivenUp(ChapterDto unsent, std::optional<ChapterDto> onServer, std::stop_token player)
{
    const auto begunAt = ChapterState::Of(unsent).BegunAt;
    if (begunAt == 0 || begunAt == ChapterState::Of(onServer).BegunAt) // 0: saved by an older game
        co_return false;
    co_await Within(_saver->RenewSaveData(), player);
    co_return GivenUpAt(unsent.Slot(), *unsent.chapterNumber) > begunAt;
}

// Noted before it is asked for: the game may end before the answer.
Task<> ChapterDataManager::ResetChapterData(StorySlot slot, int savedAs)
{
    const auto before = NoteRestart(slot, savedAs);
    try {
        if (co_await ResetOnServer(slot, savedAs))
            co_return;
        // Nothing was sent, as the server stands elsewhere than this device has left it. Perhaps an earlier attempt has
        // arrived, and the chapters are gone already. If not, somebody has read on, and the player has to decide anew.
        const auto last = co_await LoadRemoteChapterData(slot);
        if (last && last->chapterNumber >= savedAs)
            throw SaveError("the player has read on elsewhere since the restart was asked for");
    } catch (const SaveError&) {
        NoteRestart(slot, savedAs, before);
        throw;
    }
}

Task<bool> ChapterDataManager::ResetOnServer(StorySlot slot, int savedAs)
{
    const auto turn = co_await _lanes->Enter(slot);
    const auto path = Path(ADDITIVE_RESET_CHAPTER_URL, {slot.StoryId, savedAs, slot.Index});
    if (!co_await Send(slot, path, turn.Player))
        co_return false;
    _saves->NoteReset(slot, savedAs);
    _serverMemory->Forget(GetServerKey(slot));
    co_return true;
}

Task<int> ChapterDataManager::SaveAbove(StorySlot slot, int savedAs)
{
    const auto save = co_await LoadRemoteChapterData(slot);
    if (!save)
        throw SaveError("the last chapter's save is gone");
    auto place = *GetChapterPlace(slot, *save->chapterID);
    place.SavedAs = savedAs + 1;
    const auto result = co_await Save(MakeSave(slot, *save->chapterID, place));
    if (result != ChapterSaveResult::Taken)
        throw SaveError("the last chapter can't be saved under another number");
    co_return place.SavedAs;
}

std::optional<ChapterPlace> ChapterDataManager::GetChapterPlace(StorySlot slot, int chapterId) const
{
    const auto known = _slots.find(slot);
    if (known == _slots.end() || !known->second.Places.contains(chapterId))
        return std::nullopt;
    auto place = known->second.Places.at(chapterId);
    place.AreNumbersShared |= _saver->GetStoryFlagsData(slot.StoryId).AreNumbersShared;
    return place;
}

Task<> ChapterDataManager::LoadLastPlace(StorySlot slot, Question question)
{
    if (!_saves->IsAwaited(slot)) // else the server may not have it for long
        co_await FindLastChapter(slot, std::move(question));
}

bool ChapterDataManager::IsSettled(StorySlot slot) const
{
    return _saves->Unsent(slot).empty() || _lanes->MayBuildOn(AskedAt(slot));
}

Task<> ChapterDataManager::SettleReading(StorySlot slot, Question question)
{
    if (!IsSettled(slot))
        co_await FindWhereItWasLeft(slot, _saves->Unsent(slot).back().chapterID, question.Stop);
}

Task<> ChapterDataManager::RecallPlaces()
{
    const auto player = _lanes->Player();
    const auto& list = _saver->GetUserStoriesProgressData();
    std::vector<std::pair<StorySlot, std::function<QByteArray()>>> kept;
    for (const int story : list.GetStoryIds())
        for (const auto& [index, progress] : list.Find(story)->Slots)
            if (const StorySlot slot{story, index}; !progress.Chapters.empty() && _slots[slot].Places.empty())
                kept.emplace_back(slot, _serverMemory->ReaderOf(GetServerKey(slot)));
    const auto read = [kept = std::move(kept)] {
        std::vector<std::tuple<StorySlot, int, ChapterPlace>> places;
        for (const auto& [slot, text] : kept)
            try {
                if (const auto save = Json::Read<ChapterDto>(text()); save && save->chapterID && save->chapterNumber)
                    places.emplace_back(slot, *save->chapterID, PlaceOf(*save));
            } catch (const JsonError&) { // spoilt
            }
        return places;
    };
    for (auto& [slot, chapter, place] : co_await OnWorker(read, player)) {
        const auto* const progress = _saver->GetUserStoriesProgressData().Find(slot);
        auto& places = _slots[slot].Places;
        if (places.empty() && progress && progress->Chapters.contains(chapter))
            places[chapter] = std::move(place);
    }
}

bool ChapterDataManager::IsLastPlaceKnown(StorySlot slot) const
{
    const auto* const progress = _saver->GetUserStoriesProgressData().Find(slot);
    if (!progress || progress->Chapters.empty())
        return true;
    const auto& last = progress->Chapters.back().second;
    const auto place = GetChapterPlace(slot, last.chapterID);
    return place && place->IsDone == last.done && place->LastSlideId == last.slideID.value_or(place->LastSlideId);
}

Task<std::optional<ChapterProgressData>> ChapterDataManager::GetRemoteChapterProgress(StorySlot slot)
{
    const auto save = co_await LoadRemoteChapterData(slot);
    if (!save || !save->chapterID || !save->chapterNumber)
        co_return std::nullopt;
    const auto place = PlaceOf(*save);
    auto relations = place.RelationProgress.value_or(ChapterRelations());
    const bool isOlderGame = place.BegunAt == 0; // which may have left the points in the chapter before
    if (isOlderGame && relations.empty() && *save->chapterNumber >= 2) {
        if (const auto previous = _chapters->GetPreviousChapterId(slot.StoryId, *save->chapterID))
            relations = (co_await LoadRemoteChapterDataById(slot, *previous)).value_or(relations);
        else
            Log::Error(QString("Previous chapter id is null! StoryId: %1, chapterId: %2")
                    .arg(slot.StoryId)
                    .arg(*save->chapterID));
    }
    co_return ChapterProgressData{
        .Version = quint64(qint64(place.Version.value_or(0))),
        .ChapterId = *save->chapterID,
        .ChapterOrder = *save->chapterNumber,
        .LastSavedSlideId = place.LastSlideId,
        .RelationData = std::move(relations),
    };
}

// Unsent saves go out first, unless they only tell a place, and count also if the server refuses them.
Task<std::optional<SaverSystem::ChapterDto>> ChapterDataManager::LoadRemoteChapterData(StorySlot slot)
{
    if (_saves->IsAwaited(slot))
        Forget(SendUnsent(slot));
    const auto turn = co_await _lanes->EnterSoon(slot);
    if (_saves->IsVoid(slot)) // what was turned there since
        _localProgress->ResetLocalProgressToChapter(slot);
    if (_saves->IsAwaited(slot))
        co_return _saves->GoOnFromUnsent(slot);
    co_await _lanes->UntilTold(slot);
    const auto [save, askedAt, isTold] = co_await FindLastChapter(slot, turn.Player);
    _slots[slot].LastAnswer.reset(); // who begins a chapter with it needs a new one
    if (_saves->IsAwaited(slot))     // saved meanwhile, by a story that was just left
        co_return _saves->GoOnFromUnsent(slot);
    if (!isTold) { // the device's copy counts, and is offered to the server like a refused save
        _saves->GoOnFrom(slot, ChapterState::Of(save));
        Forget(Save(MakeSave(slot, *save->chapterID, *GetChapterPlace(slot, *save->chapterID))));
        co_return save;
    }
    const auto onServer = ChapterState::Of(save);
    std::erase_if(_slots[slot].Places, [last = save ? save->chapterNumber.value_or(0) : 0](const auto& place) {
        return place.second.SavedAs > last; // given up on another device
    });
    // A restart that was cut off is noted, too, though the chapter is still there.
    const auto begunAt = _saves->BegunAt(slot);
    const bool wasGivenUp =
        save && onServer.BegunAt != begunAt && GivenUpAt(slot, save->chapterNumber.value_or(0)) > begunAt;
    if (wasGivenUp || !_saves->HasBeenRead(slot) ||
        _saves->Recognise(slot, onServer, askedAt) != ReadElsewhere::Nothing)
        _localProgress->ResetLocalProgressToChapter(slot);
    if (_log && _saves->IsBegunAnew(slot, onServer))
        _log->ClearData(slot);
    _saves->GoOnFrom(slot, onServer);
    _slots[slot].AskedAt = askedAt;
    co_return save;
}

std::optional<Seconds> ChapterDataManager::AskedAt(StorySlot slot) const
{
    const auto known = _slots.find(slot);
    return known == _slots.end() ? std::nullopt : known->second.AskedAt;
}

// What the server has told of it a moment ago, else what it tells now. To be called in the slot's turn.
Task<ChapterDataManager::ChapterAnswer> ChapterDataManager::FindLastChapter(StorySlot slot, Question question)
{
    const auto& last = _slots[slot].LastAnswer;
    const bool isRecent = last && _lanes->MayGoBy(last->AskedAt);
    return isRecent ? Finished(*last) : LoadLastChapter(slot, std::move(question));
}

Task<ChapterDataManager::ChapterAnswer> ChapterDataManager::LoadLastChapter(StorySlot slot, Question question)
{
    auto answer = co_await Load(Path(ADDITIVE_LOAD_CHAPTER_URL, {slot.StoryId, slot.Index}), question);
    const bool isWhole = !answer.Saved || HasPlace(*answer.Saved);
    const auto isKnown = [&] {
        return _saves->Recognise(slot, ChapterState::Of(answer.Saved), answer.AskedAt) != ReadElsewhere::More;
    };
    const bool isUnsent = !_saves->Unsent(slot).empty();
    if (isUnsent && isWhole && answer.Saved && !isKnown())
        answer.Saved = co_await WithLooks(slot, *answer.Saved, question);
    const bool isOurs = isUnsent && isKnown();
    const auto known = isWhole && isOurs ? std::nullopt : Known(slot);
    if (known && !(isWhole && co_await IsConfirmed(slot, answer.Saved, *known, question.Stop))) {
        answer.Saved = known;
        answer.IsTold = false;
    } else if (isWhole) {
        _serverMemory->Note(GetServerKey(slot), [save = answer.Saved] { return Json::Write(save); });
    }
    Settle(slot, answer);
    answer = NotePlaces(slot, std::move(answer));
    _slots[slot].LastAnswer = answer;
    co_return answer;
}

// What looks have brought is noted in the slot's own record, too. Older games tell it only there.
Task<SaverSystem::ChapterDto> ChapterDataManager::WithLooks(StorySlot slot, ChapterDto save, Question question)
{
    if (!(*Json::Read<Json::Value>(save.gameData))["Looks"].IsNull())
        co_return save;
    const auto story = (co_await _saver->LoadStoryModelAsync(slot, question)).Saved;
    ThrowIfStopped(question.Stop);
    auto place = PlaceOf(save);
    const auto data = story.Exists() ? story.Value().GameData : std::nullopt;
    const auto chapters = data && data->statsCostumes ? data->statsCostumes->DataByChapters : std::nullopt;
    if (!chapters)
        co_return save;
    for (const auto& [_, chapter] : *chapters)
        if (chapter && chapter->DataByCostumes)
            for (const auto& [costume, grants] : *chapter->DataByCostumes)
                for (const auto& grant : grants)
                    place.Looks.Note(costume, grant.Id, grant.Points);
    save.gameData = Json::Write(place);
    co_return save;
}

// The server has answered with another save than the one that it had before. If another device has really read on, gone
// back or begun anew, the server's list of all slots says the same.
Task<bool> ChapterDataManager::IsConfirmed(
    StorySlot slot, std::optional<ChapterDto> save, ChapterDto known, std::stop_token player)
{
    const bool isEarlier = save && save->chapterID != known.chapterID && save->chapterNumber < known.chapterNumber;
    if (!isEarlier && IsListed(_saver->GetUserStoriesProgressData(), slot, save))
        co_return true;
    const auto list = co_await LoadList(player);
    if (!IsListed(list, slot, save))
        co_return false;
    if (!isEarlier || !IsListed(list, slot, known))
        co_return true;
    // The list still has the later chapter, too. That fits only if the player has begun anew and read the chapters in
    // another order.
    const auto later =
        (co_await Load(Path(ADDITIVE_LOAD_CHAPTER_BY_ID_URL, {slot.StoryId, *known.chapterID, slot.Index}), player))
            .Saved;
    co_return later && later->chapterNumber < save->chapterNumber;
}

Task<UserStoriesProgressCache> ChapterDataManager::LoadList(std::stop_token player)
{
    auto list = co_await LoadSaved<UserStoriesProgressCache>(
        *_requests, _appServerService->GetBackendURL() + LOAD_STORY_PROGRESS_URL, player, BuildStoriesProgress);
    ThrowIfStopped(player);
    co_return std::move(list.Saved);
}

// The newest save that the server hasn't taken yet, else what it had last.
std::optional<SaverSystem::ChapterDto> ChapterDataManager::Known(StorySlot slot) const
{
    const auto unsent = _saves->Unsent(slot);
    return unsent.empty() ? _serverMemory->Find<ChapterDto>(GetServerKey(slot)) : unsent.back();
}

Task<ChapterDataManager::ChapterAnswer> ChapterDataManager::LoadChapterById(
    StorySlot slot, int chapterId, std::stop_token player)
{
    auto answer = co_await Load(Path(ADDITIVE_LOAD_CHAPTER_BY_ID_URL, {slot.StoryId, chapterId, slot.Index}), player);
    if (!answer.Saved || !HasPlace(*answer.Saved))
        if (const auto known = Known(slot); known && known->chapterID == chapterId)
            answer.Saved = known;
    co_return NotePlaces(slot, std::move(answer));
}

Task<> ChapterDataManager::LoadPlaces(StorySlot slot, std::vector<int> chapterIds)
{
    if (chapterIds.empty())
        co_return;
    const auto turn = co_await _lanes->EnterSoon(slot);
    co_await _lanes->UntilTold(slot);
    std::vector<Task<ChapterAnswer>> answers;
    for (const int id : chapterIds)
        answers.push_back(LoadChapterById(slot, id, turn.Player));
    co_await WhenAll(std::move(answers));
}

Task<std::optional<ChapterRelations>> ChapterDataManager::LoadRemoteChapterDataById(StorySlot slot, int chapterId)
{
    const auto turn = co_await _lanes->EnterSoon(slot);
    if (const auto unsent = FindUnsent(slot, chapterId))
        co_return PlaceOf(*unsent).RelationProgress;
    co_await _lanes->UntilTold(slot);
    const auto save = (co_await LoadChapterById(slot, chapterId, turn.Player)).Saved;
    co_return save ? PlaceOf(*save).RelationProgress : std::nullopt;
}

Task<ChapterDataManager::ChapterAnswer> ChapterDataManager::Load(QString path, Question question)
{
    auto [save, askedAt] = co_await LoadSaved<std::optional<ChapterDto>>(
        *_requests, _appServerService->GetBackendURL() + path, question, ReadChapter);
    ThrowIfStopped(question.Stop);
    _lanes->NoteAnswer(askedAt);
    co_return ChapterAnswer{std::move(save), askedAt};
}

ChapterDataManager::ChapterAnswer ChapterDataManager::NotePlaces(StorySlot slot, ChapterAnswer answer)
{
    if (answer.Saved)
        NotePlace(slot, *answer.Saved);
    for (const auto& save : _saves->Unsent(slot)) // these are newer
        NotePlace(slot, save);
    return answer;
}

} // namespace Code
