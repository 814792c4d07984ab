/*
 * Declares the service that holds the player's game data and story list and keeps them in step
 * with the server. Reading is immediate, from _gameData and _progress, while whatever asks the
 * server is a Task. Construct has to come first, as the pointers are null until then, and
 * BeginPlayer before a player's first load.
 */
#pragma once

#include "save/IPlayerMemory.h"
#include "save/ISaverService.h"
#include "save/ServerCopy.h"

namespace Code {

class IAccountService;
class IAppServerService;
class ILocalSaveLoad;
class ChapterSaves;
class DeviceReports;
class DeviceText;
class ServerMemory;

class SaverService : public ISaverService, public IPlayerMemory
{
public:
    void Construct(IAccountService& account, IAppServerService& appServerService, IRequestService& requestService,
        DeviceReports& reports, ILocalSaveLoad& device, ServerMemory& serverMemory, SaveLanes& lanes,
        ChapterSaves& chapters);
    void BeginPlayer() override;

    Task<> UpdateSaveData() override { return Update(false); }
    // Unlike UpdateSaveData, this may do without asking the server.
    Task<> RenewSaveData() override { return Update(true); }
    Task<> CountSlots(int storyId) override;
    void OutdateCount() override { _countOutdatedAt = FrameLoop::Current().RealTime(); }
    // After OutdateCount at 50 s, an answer asked for at 48 s leaves the count outdated; one asked
    // for at 50 s settles it.
    bool IsCountOutdated() const override { return _countOutdatedAt > _countedAt; }
    Task<> DeleteProfile() override;
    Task<SavedAnswer<Optional<SaverSystem::StoryModel>>> LoadStoryModelAsync(
        StorySlot slot, Question question) override;
    Task<bool> SaveStoryModelAsync(StorySave storyModel, SaveAttempt attempt) override;
    Task<> SaveGameData() override;
    Task<> CopyGameData(int storyId, int oldSlot, int newSlot) override;
    Task<> MigrateSaveData() override;

    // Don't hold the reference across a change or a wait: both may put another object in its
    // place.
    const UserGameData& GetGameData() const override { return *_gameData; }
    void ChangeGameData(const UserGameData& changes) override;
    bool HasWardrobeSaveData(int storyId) const override;
    StoryFlagsData GetStoryFlagsData(int storyId) const override;
    Task<> SaveStoryFlagsData(int storyId, StoryFlagsData data) override;

    // Callers can change the list itself, and the next full Update replaces it.
    UserStoriesProgressCache& GetUserStoriesProgressData() override { return _progress; }

private:
    Task<> Update(bool mayBeKnown);
    Task<SavedAnswer<UserStoriesProgressCache>> LoadUserStoriesProgressAsync();
    Task<> LoadGameData(std::stop_token player);
    void TakeGameData(UserGameData answer, Seconds askedAt);
    bool HasUnsentGameData() const;
    DeviceText UnsavedToText() const;
    void FollowItems();
    Task<> LookForItems(std::stop_token player);
    Task<> SendGameData();
    Task<bool> SendGameDataOnce(std::stop_token player, SaveAttempt attempt);
    QString Address(const QString& path) const;
    Task<> FindOwner();

    IAccountService* _account = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    DeviceReports* _reports = nullptr;
    ILocalSaveLoad* _device = nullptr;
    ServerMemory* _serverMemory = nullptr;
    SaveLanes* _lanes = nullptr;
    ChapterSaves* _chapters = nullptr;

    UserStoriesProgressCache _progress;
    // Empty before the first list and after one in doubt.
    std::optional<Seconds> _progressAskedAt;
    // When the server was asked how many slots are open, and when that changed last with the subscription.
    Seconds _countedAt{-1}, _countOutdatedAt{-1};
    // Shared with workers that turn it into text, so it may be changed in place only while nobody
    // else holds it.
    std::shared_ptr<UserGameData> _gameData = std::make_shared<UserGameData>();
    ServerCopy<UserGameData> _gameDataOnServer;
    std::optional<Seconds> _gameDataAskedAt;
    // When new items were sent that may still be written over.
    std::optional<Seconds> _itemsSentAt;
    // Kept to know whether a search is still under way.
    std::optional<Task<>> _lookingForItems;
    // Its callback uses this object and must not outlive it.
    Subscription _offers;
};

} // namespace Code
