#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "save/ISaverService.h"

namespace Code {

class AppActivityController;
class IAppServerService;
class IAuthService;
class Preferences;
class SaveLanes;

class SaverService : public ISaverService, public IInitializable
{
public:
    void Construct(IAuthService& authService, IAppServerService& appServerService, IRequestService& requestService,
        Preferences& preferences, SaveLanes& lanes, AppActivityController* activity);
    void Initialize() override;

    Task<> UpdateSaveData() override;
    Task<> CheckAppVersion() override;
    Task<> CheckAppMetricaDeviceId() override;
    Task<> DeleteProfile() override;
    Task<Optional<SaverSystem::StoryModel>> LoadStoryModelAsync(int storyId, int slotIndex) override;
    Task<> SaveStoryModelAsync(StorySave storyModel) override;
    Task<> SaveGameData() override;
    Task<> CopyGameData(int storyId, int oldSlot, int newSlot) override;
    Task<> MigrateSaveData() override;
    void Clear() override;
    void ClearAll() override;

    const UserGameData& GetGameData() const override { return _gameData; }
    void ChangeGameData(const UserGameData& changes) override;
    bool HasWardrobeSaveData(int storyId) const override;
    StoryFlagsData GetStoryFlagsData(int storyId) const override;
    Task<> SaveStoryFlagsData(int storyId, StoryFlagsData data) override;

    UserStoriesProgressCache& GetUserStoriesProgressData() override { return _progress; }

private:
    Task<UserStoriesProgressCache> LoadUserStoriesProgressAsync();
    Task<> LoadGameData(std::stop_token player);
    Task<> SendAppMetricaDeviceId(QString deviceId);
    QString Address(const QString& path) const;
    void KeepUnsaved();

    IAuthService* _authService = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    Preferences* _preferences = nullptr;
    SaveLanes* _lanes = nullptr;
    AppActivityController* _activity = nullptr;
    Subscription _pauses;

    UserStoriesProgressCache _progress;
    UserGameData _gameData;
    // Those records of it that the server hasn't got yet. The device keeps them too.
    UserGameData _unsaved;
    UserGameData _changedMeanwhile; // while they are on their way
    bool _hasLeftovers = false;     // from an earlier run
    // The server's document as a whole is written over: not before this run has read it, nor with what was read before
    // the player left for another device.
    bool _isGameDataFresh = false;
    QString _appMetricaDeviceId;
};

} // namespace Code
