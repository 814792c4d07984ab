#pragma once

#include "platform/Task.h"
#include "server/RequestData.h"

namespace Code {

class IRequestService;
class Preferences;

struct LocalOptions
{
    QString PrefsKey;
    QByteArray DataObject{}; // JSON, to be saved
};
struct RemoteOptions
{
    QString URL;
    RequestType Request = RequestType::Get;
    QByteArray DataObject{}; // JSON, the body of a POST
};

// Data that is kept on the device.
class ILocalSaveLoad
{
public:
    virtual ~ILocalSaveLoad() = default;
    // Written at once. Does nothing without a key or data.
    virtual void SaveData(const LocalOptions& options) = 0;
    virtual QString LoadData(const LocalOptions& options) = 0;
};

// Data that is kept on the game's server. Throws SaveError unless the server has confirmed it.
class IRemoteSaveLoad
{
public:
    virtual ~IRemoteSaveLoad() = default;
    virtual Task<QByteArray> LoadDataAsync(RemoteOptions options) = 0;
    virtual Task<> SaveDataAsync(RemoteOptions options) = 0;
    // The server needs some time until it answers with what was saved. To be awaited after a save, in game time.
    virtual Task<> PauseAfterSaving() = 0;
};

class LocalSaveLoad : public ILocalSaveLoad
{
public:
    void Construct(Preferences& preferences) { _preferences = &preferences; }
    void SaveData(const LocalOptions& options) override;
    QString LoadData(const LocalOptions& options) override;

private:
    Preferences* _preferences = nullptr;
};

class RemoteSaveLoad : public IRemoteSaveLoad
{
public:
    void Construct(IRequestService& requestService) { _requestService = &requestService; }
    Task<QByteArray> LoadDataAsync(RemoteOptions options) override;
    Task<> SaveDataAsync(RemoteOptions options) override;
    Task<> PauseAfterSaving() override;

private:
    IRequestService* _requestService = nullptr;
};

} // namespace Code
