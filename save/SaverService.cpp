/*
 * Loads the player's game data and story list from the server, merges them with what was changed
 * on this device, and sends the changes back. Update runs both loads in the global turn;
 * TakeGameData merges an answer into _gameData, and HasUnsentGameData tells whether anything has
 * to leave. The other way, ChangeGameData lays changes over _gameData, SendGameData takes the turn
 * and SendGameDataOnce posts the whole record. What the server hasn't shown yet stays on the
 * device under one key, where BeginPlayer finds it. After a wait, LoadGameData and
 * SendGameDataOnce check that the player is still the same before they touch shared state.
 */
#include "save/SaverService.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "save/ChapterSaves.h"
#include "save/SaveLanes.h"
#include "save/SaveLoad.h"
#include "save/ServerMemory.h"
#include "server/DeviceReports.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"

namespace Code {

namespace {

constexpr auto ADDITIVE_LOAD_GAME_DATA_URL = "user/get";
constexpr auto ADDITIVE_SAVE_GAME_DATA_URL = "user/save";
constexpr auto ADDITIVE_LOAD_STORY_PROGRESS_URL = "user/stories_progress_all_slots";
// Ends in a slash, as the story and the slot follow: slot 2 of story 7 is asked for at
// user/load_story/7/2.
constexpr auto ADDITIVE_LOAD_STORY_URL = "user/load_story/";
constexpr auto ADDITIVE_SAVE_STORY_URL = "user/save_story";
constexpr auto ADDITIVE_COPY_STORY_URL = "user/copy_story";
constexpr auto ADDITIVE_DELETE_PROFILE_URL = "user/delete";
constexpr auto MIGRATE_FAKE_PREMIUM_SLOT_URL = "user/migrate_fake_premium_slot";

// Names of kept copies, not addresses: this one is the device's key for UnsavedGameData, the next
// two are what ServerMemory calls its files, as in game_data.json.
constexpr auto UNSAVED_GAME_DATA_KEY = "unsaved_game_data";
constexpr auto GAME_DATA_ON_SERVER = "game_data";
constexpr auto LIST_ON_SERVER = "stories";

struct GameDataDto
{
    // The whole record as JSON text inside this JSON, so it is written in two steps: first the
    // record, then the text as one member.
    QString gameData;
};
BOOST_DESCRIBE_STRUCT(GameDataDto, (), (gameData))

// What the device keeps while the server doesn't show all of it.
struct UnsavedGameData
{
    // What differs between this and Now is what the player has changed here, which is why both are
    // kept. Now alone couldn't tell a change from something old.
    UserGameData Known;
    UserGameData Now;
    std::optional<UserGameData> Tried; // has left, and nobody knows whether the server has it
};
BOOST_DESCRIBE_STRUCT(UnsavedGameData, (), (Known, Now, Tried))

struct UserAnswer
{
    std::shared_ptr<UserGameData> gameData; // large, and handed on by several tasks
    QString text;                           // as the server sent it
    std::set<QString> missing;              // members that it lacks
    QString appMetrica;
};

// Empty for a member that is missing, or null, as for a new player. Throws for one of another type: such an answer
// can't be trusted.
QString TextOf(const Json::Value& answer, const QString& member)
{
    if (!answer[member].IsNull() && !answer[member].IsText())
        throw JsonError("not a text", member.toStdString());
    return answer[member].Text();
}

// The members that the data lacks. Games write all of them each time.
std::set<QString> MissingIn(const Json::Value& gameData)
{
    using namespace boost::describe;
    std::set<QString> missing;
    boost::mp11::mp_for_each<describe_members<UserGameData, mod_public>>([&](auto member) {
        // An empty object is present all the same; only null or absence counts as lacking. Data
        // that is null as a whole lacks every member.
        if (gameData[member.name].IsNull())
            missing.insert(member.name);
    });
    return missing;
}

UserAnswer ReadUserAnswer(const QByteArray& bytes)
{
    const auto answer = Json::Read<Json::Value>(bytes).value_or(Json::Value());
    // This text is JSON in its turn and is read twice: into the record, and as plain values, since
    // a record filled with defaults can't tell which members were absent.
    const auto text = TextOf(answer, "gameData");
    return {
        .gameData = std::make_shared<UserGameData>(Json::Read<UserGameData>(text).value_or(UserGameData())),
        .text = text,
        .missing = MissingIn(Json::Read<Json::Value>(text).value_or(Json::Value())),
        .appMetrica = TextOf(answer, "appMetrica"),
    };
}

// StoryId, SlotIndex and ActiveSlot stay unset here; LoadStoryModelAsync fills them in, the last
// from _progress.
std::optional<SaverSystem::StoryModel> ReadStory(const QByteArray& answer)
{
    const auto save = Json::Read<SaverSystem::StoryDto>(answer);
    if (!save)
        return std::nullopt;
    return SaverSystem::StoryModel{
        .Progress = save->progress, .IsDone = save->done, .GameData = Json::Read<StoryGameData>(save->gameData)};
}

// Only how many slots are open, and what the next ones cost.
void TakeCounts(UserStoriesProgressCache& progress, const UserStoriesProgressCache& newer)
{
    // Stories that the newer list lacks, or that have no slot here, keep their counts. Otherwise
    // the last slot is copied, gets the new numbers and is put back under its own index: if
    // SlotsCount is 2 here and 3 there, it becomes 3, while the progress in the slot stays.
    for (const int storyId : progress.GetStoryIds())
        if (const auto* const counted = newer.Find(storyId); counted && !progress.Find(storyId)->Slots.empty()) {
            auto [index, slot] = progress.Find(storyId)->Slots.back(); // any tells it of the story
            slot.SlotsCount = counted->SlotsCount;
            slot.SlotPrices = counted->SlotPrices;
            progress.AddStoryProgressModel({storyId, index}, std::move(slot));
        }
}

} // namespace

void SaverService::Construct(IAccountService& account, IAppServerService& appServerService,
    IRequestService& requestService, DeviceReports& reports, ILocalSaveLoad& device, ServerMemory& serverMemory,
    SaveLanes& lanes, ChapterSaves& chapters)
{
    _account = &account;
    _appServerService = &appServerService;
    _requestService = &requestService;
    _reports = &reports;
    _device = &device;
    _serverMemory = &serverMemory;
    _lanes = &lanes;
    _chapters = &chapters;
    // When the lanes offer another try, there is something to do only if data is still unsent.
    // Nobody waits for the outcome here.
    _offers = lanes.OfferAgain.Subscribe([this] {
        if (HasUnsentGameData())
            Forget(SaveGameData());
    });
}

// Starts from nothing but what the device has kept, so _device must by then hold the new player's
// data. Anything left of the last player would be merged into the next one's record and sent.
void SaverService::BeginPlayer()
{
    _progress = {};
    _progressAskedAt.reset();
    // Equal, so that the count doesn't pass for outdated, and earlier than any question, so that
    // the first answer counts as newer.
    _countedAt = _countOutdatedAt = Seconds(-1);
    _gameDataAskedAt.reset();
    _itemsSentAt.reset();
    // Else FollowItems could take a search for the last player's items, still under way, for one
    // of this player's.
    _lookingForItems.reset();
    _reports->SetDeviceOnServer({});
    UnsavedGameData unsaved;
    try {
        if (const auto kept = Json::Read<UnsavedGameData>(_device->LoadData({UNSAVED_GAME_DATA_KEY}))) {
            unsaved = *kept;
            // The device doesn't keep when the items left. Counting from now may wait too long,
            // but not too short.
            _itemsSentAt = FrameLoop::Current().RealTime();
        }
    } catch (const JsonError& error) {
        // The player then starts with an empty record, which the next LoadGameData fills.
        Log::Error(QString("Unsaved game data can't be read: ") + error.what());
    }
    _gameDataOnServer = ServerCopy(std::move(unsaved.Known));
    // The try may have reached the server before the game ended. Noted again, it lets the next
    // answer decide: one that equals it proves that it has arrived.
    if (unsaved.Tried)
        _gameDataOnServer.NoteSending(std::move(*unsaved.Tried));
    _gameData = std::make_shared<UserGameData>(std::move(unsaved.Now));
}

QString SaverService::Address(const QString& path) const
{
    // The paths begin without a slash and none is added here, so the backend's URL has to end in
    // one.
    return _appServerService->GetBackendURL() + path;
}

Task<> SaverService::Update(bool mayBeKnown)
{
    co_await FindOwner();
    const auto turn = co_await _lanes->EnterSoon(SaveLanes::Global);
    // RenewSaveData is content with the list it has, if that is recent enough for the lanes and
    // the slot count isn't outdated. ListRead is raised then too, so listeners needn't tell the
    // two ways apart.
    if (mayBeKnown && !IsCountOutdated() && _lanes->MayGoBy(_progressAskedAt))
        co_return ListRead();
    co_await _lanes->UntilAllIsTold();
    const auto gameData = LoadGameData(turn.Player);
    const auto stories = LoadUserStoriesProgressAsync();
    // Both loads are awaited to the end before either result is taken, as taking one throws what
    // its load has thrown. Otherwise a failed list could end this method, and its turn, while
    // LoadGameData still relies on that turn.
    co_await Settled(gameData);
    co_await Settled(stories);
    ThrowIfStopped(turn.Player);
    auto [progress, askedAt] = stories.Result();
    // Gives no value, but makes a failed load fail the update before _progress is replaced.
    gameData.Result();
    // CountSlots doesn't wait for the turn, so it may have asked later than this list. With the
    // list asked for at 10 s and the count at 12 s, the new list takes its counts from the old
    // one.
    if (askedAt < _countedAt) // a slot may have been bought since
        TakeCounts(progress, _progress);
    _countedAt = std::max(_countedAt, askedAt);
    _chapters->AddUntoldTo(progress, askedAt);
    _progress = std::move(progress);
    // A list in doubt gets no time, so that it doesn't pass for a fresh one, and ListRead isn't
    // raised for it.
    _progressAskedAt = _serverMemory->IsInDoubt(LIST_ON_SERVER) ? std::nullopt : std::optional(askedAt);
    if (_progressAskedAt)
        ListRead();
    // Not awaited: SendGameData enters the global lane, whose turn is still held here, so each
    // would wait for the other.
    if (HasUnsentGameData())
        Forget(SaveGameData());
    // BeginPlayer may have set _itemsSentAt from the device without starting a search. This starts
    // it.
    FollowItems();
}

// Fetches the whole list outside the global lane but takes only the counts from it. If the story
// isn't in the answer, this throws and changes nothing.
Task<> SaverService::CountSlots(int storyId)
{
    const auto player = _lanes->Player();
    auto request = RequestData::Get(Address(ADDITIVE_LOAD_STORY_PROGRESS_URL));
    request.IsOutOfTurn = true;
    request.IsEndedByRefusal = true;
    const auto answer = co_await _requestService->Ask<UserStoriesProgressCache>(request, BuildStoriesProgress);
    ThrowIfStopped(player);
    ThrowUnlessDone(request.Url, answer);
    if (!answer.Record->Find(storyId))
        throw SaveError("the server doesn't tell how many slots are open");
    // A later question has been answered already, and this answer would bring back older counts.
    if (answer.AskedAt < _countedAt)
        co_return;
    _countedAt = answer.AskedAt;
    TakeCounts(_progress, *answer.Record);
}

// Without knowing whose saves they are, one player's could end up with another.
Task<> SaverService::FindOwner()
{
    const auto& userId = _account->userIdProperty();
    if (userId.Value().isEmpty())
        co_await _account->UpdateAccount();
    if (userId.Value().isEmpty())
        throw SaveError("the server doesn't say who is logged in");
}

Task<SavedAnswer<UserStoriesProgressCache>> SaverService::LoadUserStoriesProgressAsync()
{
    const auto player = _lanes->Player();
    try {
        using Answer = std::pair<UserStoriesProgressCache, QByteArray>;
        // The text travels along with the list made from it, as ServerMemory keeps what the server
        // sent and not what was read from it.
        auto [answer, askedAt] = co_await LoadSaved<Answer>(*_requestService, Address(ADDITIVE_LOAD_STORY_PROGRESS_URL),
            {}, [](const QByteArray& text) { return Answer(BuildStoriesProgress(text), text); });
        ThrowIfStopped(player); // else it would be remembered as the next player's
        auto& [progress, text] = answer;
        _lanes->NoteAnswer(askedAt);
        // An empty list is believed when no earlier one is remembered, as for a new player.
        // Otherwise the remembered one is used until NoteLapse says that the server has lost it;
        // from then on the empty list passes.
        if (!progress.GetStoryIds().empty())
            _serverMemory->Note(LIST_ON_SERVER, [text] { return text; });
        else if (const auto last = _serverMemory->Find<Json::Value>(LIST_ON_SERVER);
            last && !_serverMemory->NoteLapse(LIST_ON_SERVER))
            progress = BuildStoriesProgress(Json::Write(*last));
        co_return SavedAnswer{std::move(progress), askedAt};
    } catch (const Cancelled&) {
        // Being stopped is no failure of the load, so it isn't logged as one.
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("Error loading progress of stories: ") + error.what());
        throw;
    }
}

// The caller holds the global turn.
Task<> SaverService::LoadGameData(std::stop_token player)
{
    const auto [answer, askedAt] =
        co_await LoadSaved<UserAnswer>(*_requestService, Address(ADDITIVE_LOAD_GAME_DATA_URL), player, ReadUserAnswer);
    ThrowIfStopped(player);
    _lanes->NoteAnswer(askedAt);
    // Shortly after a save the answer may still show the state before it. Then it proves no loss,
    // so it is neither compared with ServerMemory nor noted there, where it would replace the
    // newer record.
    const bool mayLack = _gameDataOnServer.MayLack(askedAt);
    const auto last = mayLack ? std::nullopt
                              : _serverMemory->FindInsteadOf<Json::Value>(GAME_DATA_ON_SERVER, answer.missing,
                                    [](const auto& data) { return MissingIn(data); });
    if (!last) {
        if (!mayLack)
            _serverMemory->Note(GAME_DATA_ON_SERVER, [text = answer.text] { return text.toUtf8(); });
        _reports->SetDeviceOnServer(answer.appMetrica);
        co_return TakeGameData(std::move(*answer.gameData), askedAt);
    }
    // The remembered record stands in for the answer, so that changes made here are merged with
    // whole data.
    TakeGameData(_serverMemory->Find<UserGameData>(GAME_DATA_ON_SERVER).value_or(UserGameData()), askedAt);
    if (!last->IsLost) {
        _gameDataAskedAt.reset(); // nothing is sent
        co_return;
    }
    Log::Error("The server has lost the game data: what is known here goes back there");
    // Against an empty copy everything in _gameData counts as changed here, so the merge keeps
    // what the answer lacks and it can be sent. This has to come after the merge above, which has
    // brought the remembered record into _gameData.
    _gameDataOnServer = ServerCopy<UserGameData>();
    TakeGameData(std::move(*answer.gameData), askedAt);
}

void SaverService::TakeGameData(UserGameData answer, Seconds askedAt)
{
    // A new object rather than a change in place, as a worker may still be writing the old one.
    _gameData = std::make_shared<UserGameData>(_gameDataOnServer.TakeAnswer(std::move(answer), *_gameData, askedAt));
    _gameDataAskedAt = askedAt;
    // Only a question asked late enough shows that the items have stayed. If TimeUntilSafe were 30
    // s, items sent at 40 s would need a question from 70 s on; one from 50 s proves nothing yet.
    if (_itemsSentAt && *_itemsSentAt + SaveLanes::TimeUntilSafe <= askedAt && !HasUnsentGameData())
        _itemsSentAt.reset();
    if (!_itemsSentAt && !HasUnsentGameData())
        _device->DeleteData(UNSAVED_GAME_DATA_KEY);
}

// Also when another device has written over items that are owned here, as those of both devices stay, and while the
// server seems to have lost something, which may have to go back there.
bool SaverService::HasUnsentGameData() const
{
    // While answers may still lag behind what was sent, items missing there mean nothing. So the
    // last test counts only once _gameDataOnServer expects no more.
    return _serverMemory->IsInDoubt(GAME_DATA_ON_SERVER) || !(_gameDataOnServer.Latest() == *_gameData) ||
           (!_gameDataOnServer.MayTellMore() && !_gameDataOnServer.LastAnswer().HasItemsOf(*_gameData));
}

DeviceText SaverService::UnsavedToText() const
{
    if (!HasUnsentGameData() && !_itemsSentAt)
        return "null";
    // The worker gets copies and a shared pointer, nothing of this object. ChangeGameData doesn't
    // write into a record that is shared, so the text shows a single moment.
    return DeviceText::MadeByWorker(
        [known = _gameDataOnServer.Latest(), now = _gameData, tried = _gameDataOnServer.LastTry()] {
            return Json::Write(UnsavedGameData{known, *now, tried});
        });
}

Task<> SaverService::SaveGameData()
{
    co_await SendGameData();
    FollowItems();
}

void SaverService::FollowItems()
{
    // One search is enough: it reads _itemsSentAt anew in each round, so items that are sent
    // meanwhile prolong it.
    if (!_itemsSentAt || (_lookingForItems && !_lookingForItems->IsDone()))
        return;
    _lookingForItems = LookForItems(_lanes->Player());
    Forget(*_lookingForItems);
}

// Another device may still write over newly owned items with what it had loaded before. So the server is asked again
// when that can't happen any more, and is sent them once more if they are gone. The device keeps them meanwhile.
Task<> SaverService::LookForItems(std::stop_token player)
{
    const auto left = [this] { return *_itemsSentAt + SaveLanes::TimeUntilSafe - FrameLoop::Current().RealTime(); };
    while (_itemsSentAt && left() > 0s) { // they count anew once they were sent again, unless the server refuses them
        co_await DelayRealtime(left(), player);
        {
            // The block ends this turn before SendGameData, which enters the same lane and would
            // otherwise wait for its own caller.
            const auto turn = co_await _lanes->Enter(SaveLanes::Global);
            co_await LoadGameData(player);
        }
        co_await SendGameData();
    }
}

Task<> SaverService::SendGameData()
{
    // Written before the wait for the turn: if the game ends during it, the changes are on the
    // device.
    _device->SaveData({UNSAVED_GAME_DATA_KEY, UnsavedToText()});
    const auto turn = co_await _lanes->Enter(SaveLanes::Global);
    if (HasUnsentGameData()) { // else an earlier save has taken it along
        // Asks the server anew and merges. False means that nothing is left to send after that.
        const auto load = [&](std::stop_token stop) -> Task<bool> {
            co_await LoadGameData(stop);
            co_return HasUnsentGameData();
        };
        const auto send = [&](SaveAttempt attempt) { return SendGameDataOnce(turn.Player, std::move(attempt)); };
        // The time is empty before the first load, and after an answer that the remembered record
        // had to stand in for.
        const auto sending = _lanes->Send({SaveLanes::Global, _gameDataAskedAt, load, send}, turn.Player);
        co_await _lanes->OfferLaterIfRefused(sending, turn.Player);
    }
    // The outcome has changed what is unsent, so the device's copy is brought up to date. It
    // becomes "null" when nothing is left and no items are being followed.
    _device->SaveData({UNSAVED_GAME_DATA_KEY, UnsavedToText()});
}

// False when no good answer came.
Task<bool> SaverService::SendGameDataOnce(std::stop_token player, SaveAttempt attempt)
{
    // Holding the record here makes ChangeGameData work on a copy. So what is noted below is
    // exactly what was sent, even if the player changes something during the request.
    const auto sent = _gameData;
    _gameDataOnServer.NoteSending(*sent);
    _device->SaveData({UNSAVED_GAME_DATA_KEY, UnsavedToText()}); // the game may end before the answer
    const auto write = [sent] { return Json::Write(GameDataDto{Json::Write(*sent)}); };
    auto change = RequestData::Post(Address(ADDITIVE_SAVE_GAME_DATA_URL), co_await OnWorker(write, player));
    const bool isTaken = co_await SendChange(*_requestService, std::move(change), std::move(attempt));
    ThrowIfStopped(player);
    if (isTaken) {
        // Items that the last answer already showed need no following; only new ones start the
        // time. When the save isn't taken, the try stays noted, as the server may have it even so.
        if (!_gameDataOnServer.LastAnswer().HasItemsOf(*sent))
            _itemsSentAt = FrameLoop::Current().RealTime();
        _gameDataOnServer.NoteSent(*sent);
        _serverMemory->Note(GAME_DATA_ON_SERVER, [sent] { return Json::Write(*sent); });
    }
    co_return isTaken;
}

Task<> SaverService::DeleteProfile()
{
    auto request = RequestData::Get(Address(ADDITIVE_DELETE_PROFILE_URL));
    request.FailedBefore = 0; // once: it must not happen minutes later, when the player has thought better of it
    co_await Confirm(*_requestService, std::move(request));
    // Comes after the server's confirmation: if Confirm throws, the device keeps everything.
    _device->DeleteAll();
    _serverMemory->DeleteAll();
}

Task<SavedAnswer<Optional<SaverSystem::StoryModel>>> SaverService::LoadStoryModelAsync(
    StorySlot slot, Question question)
{
    auto [save, askedAt] = co_await LoadSaved<std::optional<SaverSystem::StoryModel>>(*_requestService,
        Address(ADDITIVE_LOAD_STORY_URL) + QString("%1/%2").arg(slot.StoryId).arg(slot.Index), std::move(question),
        ReadStory);
    _lanes->NoteAnswer(askedAt);
    if (!save)
        co_return SavedAnswer<Optional<SaverSystem::StoryModel>>{{}, askedAt};
    save->StoryId = slot.StoryId;
    save->SlotIndex = slot.Index;
    save->ActiveSlot = _progress.GetActiveSlot(slot.StoryId);
    co_return SavedAnswer{Optional(std::move(*save)), askedAt};
}

Task<bool> SaverService::SaveStoryModelAsync(StorySave storyModel, SaveAttempt attempt)
{
    if (!storyModel)
        throw std::invalid_argument("storyData null");
    const auto& save = *storyModel;
    // Slots count from 1, so 0 is refused before anything is sent.
    if (save.SlotIndex < 1)
        throw std::out_of_range(std::to_string(save.StoryId) + ", index " + std::to_string(save.SlotIndex) +
                                ", Slot index must be greater than 0");
    const SaverSystem::StoryDto body{
        .storyId = save.StoryId,
        .saveSlot = save.SlotIndex,
        .activeSlot = save.ActiveSlot,
        .progress = save.Progress,
        .gameData = Json::Write(save.GameData),
        .done = save.IsDone,
    };
    co_return co_await SendChange(
        *_requestService, RequestData::Post(Address(ADDITIVE_SAVE_STORY_URL), body), std::move(attempt));
}

Task<> SaverService::CopyGameData(int storyId, int oldSlot, int newSlot)
{
    const SaverSystem::CopyStoryDto body{storyId, oldSlot, newSlot};
    co_await Confirm(*_requestService, RequestData::Post(Address(ADDITIVE_COPY_STORY_URL), body));
}

Task<> SaverService::MigrateSaveData()
{
    // A SaveError ends here with a log entry, so a failed migration doesn't stop the caller. Other
    // exceptions go on.
    try {
        co_await Confirm(*_requestService, RequestData::Post(Address(MIGRATE_FAKE_PREMIUM_SLOT_URL)));
    } catch (const SaveError&) {
        Log::Error("Migration request failed");
    }
}

// The change shows in GetGameData at once and is handed to the device, but it isn't sent: that
// takes SaveGameData, as SaveStoryFlagsData does.
void SaverService::ChangeGameData(const UserGameData& changes)
{
    if (_gameData.use_count() > 1) // a worker is writing it
        _gameData = std::make_shared<UserGameData>(*_gameData);
    _gameData->Overlay(changes);
    _device->KeepData(UNSAVED_GAME_DATA_KEY, [this] { return UnsavedToText(); });
}

bool SaverService::HasWardrobeSaveData(int storyId) const
{
    // True as soon as one of the records has an entry for the story, whatever the entry holds.
    const auto has = [&](const auto&... records) { return (records.contains(storyId) || ...); };
    const auto& data = *_gameData;
    return has(data.savedCostumes, data.savedHairStyles, data.savedAccessories, data.savedAppearances, data.savedMakeup,
        data.savedCharactersCostumes, data.savedCharactersHairStyles, data.savedCharactersAccessories,
        data.savedCharactersAppearances, data.savedCharactersMakeup);
}

StoryFlagsData SaverService::GetStoryFlagsData(int storyId) const
{
    const auto flags = _gameData->storyFlags.find(storyId);
    // An entry may exist without a value; that gives default flags, just as a missing entry does.
    return flags == _gameData->storyFlags.end() ? StoryFlagsData() : flags->second.value_or(StoryFlagsData());
}

Task<> SaverService::SaveStoryFlagsData(int storyId, StoryFlagsData data)
{
    ChangeGameData({.storyFlags = {{storyId, data}}});
    co_await SaveGameData();
}

} // namespace Code
