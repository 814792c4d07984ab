#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Container.h"
#include "platform/Ref.h"
#include "platform/SignalBus.h"
#include "server/IGameUpdateService.h"

namespace Code {

class IAccountService;
class IAppServerService;
class IAuthService;
class IInfoPopupWidget;
class IPopupBuilderService;
class IRequestService;

// The build's version compared with the least that may play.
enum class VersionRelation
{
    None,
    Equal,
    Lower,
    Higher
};

class GameUpdateService : public IGameUpdateService, public IDisposable
{
public:
    void Construct(SignalBus& signalBus, IRequestService& requests, const AppSettingsConfig& settings,
        IAccountService& account, IPopupBuilderService& popups, IAppServerService& server, IAuthService& auth);
    void Dispose() override { _life.request_stop(); }

    bool IsNeedUpdate() const override { return _versionRelation == VersionRelation::Lower; }
    Task<> Initialize() override;
    Task<> AfterInitialize() override;

    // The server's list of least versions against the given one of this build.
    VersionRelation CheckAppVersion(const QString& list, const QString& appVersion) const;

private:
    Task<VersionRelation> CheckForAnUpdate();
    Task<> CheckAppUpdateLoopAsync();
    Task<> CreatePopup();
    void ToStore() const;

    SignalBus* _signalBus = nullptr;
    IRequestService* _requestService = nullptr;
    const AppSettingsConfig* _appSettingsConfig = nullptr;
    IAccountService* _accountService = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    IAppServerService* _appServerService = nullptr;
    IAuthService* _authService = nullptr;

    VersionRelation _versionRelation = VersionRelation::None;
    bool _isInitialized = false;
    TaskSource<> _initialization;
    Ref<IInfoPopupWidget> _updateWidget;
    std::stop_source _life;
};

} // namespace Code
