#pragma once

#include "save/IPlayerMemory.h"
#include "save/ISaverService.h"

namespace Code {

class IAccountService;
class IAppServerService;
class IAuthService;
class ILocalSaveLoad;
class Preferences;
class SaveLanes;

class SaverService : public ISaverService, public IPlayerMemory
{
public:
    void Construct(IAuthService& authService, IAccountService& account, IAppServerService& appServerService,
        IRequestService& requestService, Preferences& preferences, ILocalSaveLoad& device, SaveLanes& lanes);
    void BeginPlayer() override;

    Task<> UpdateSaveData() override;
    Task<> CheckAppVersion() override;
    Task<> CheckAppMetricaDeviceId() override;
    Task<> DeleteProfile() override;
    Task<Optional<SaverSystem::StoryModel>> LoadStoryModelAsync(int storyId, int slotIndex) override;
    Task<> SaveStoryModelAsync(StorySave storyModel, std::stop_token stop) override;
    Task<> SaveGameData() override;
    Task<> CopyGameData(int storyId, int oldSlot, int newSlot) override;
    Task<> MigrateSaveData() override;

    const UserGameData& GetGameData() const override { return *_gameData; }
    void ChangeGameData(const UserGameData& changes) override;
    bool HasWardrobeSaveData(int storyId) const override;
    StoryFlagsData GetStoryFlagsData(int storyId) const override;
    Task<> SaveStoryFlagsData(int storyId, StoryFlagsData data) override;

    UserStoriesProgressCache& GetUserStoriesProgressData() override { return _progress; }

private:
    Task<UserStoriesProgressCache> LoadUserStoriesProgressAsync();
    Task<> LoadGameData(std::stop_token player);
    Task<bool> SendGameData(std::stop_token player);
    Task<> SendAppMetricaDeviceId(QString deviceId);
    QString Address(const QString& path) const;
    Task<> FindOwner();

    IAuthService* _authService = nullptr;
    IAccountService* _account = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    Preferences* _preferences = nullptr;
    ILocalSaveLoad* _device = nullptr;
    SaveLanes* _lanes = nullptr;

    UserStoriesProgressCache _progress;
    std::shared_ptr<UserGameData> _gameData = std::make_shared<UserGameData>();
    // Those records of it that the server hasn't got yet. The device keeps them too.
    UserGameData _unsaved;
    UserGameData _changedMeanwhile; // while they are on their way
    bool _hasLeftovers = false;     // from an earlier run
    // The server's document is written over as a whole: not before it has been read in the same visit.
    std::stop_token _gameDataVisit;
    bool _isGameDataOnServer = false;
    QString _appMetricaDeviceId;
};

} // namespace Code
