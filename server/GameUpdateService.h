/*
 * Tells whether this build is too old for its store, and keeps the state that the first check, the
 * later ones and the popup share. Initialize is to be called before AfterInitialize, which waits
 * for its check. Dispose stops the loop's pauses and a popup still being created.
 */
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

class GameUpdateService : public IGameUpdateService, public IDisposable
{
public:
    void Construct(SignalBus& signalBus, IRequestService& requests, const AppSettingsConfig& settings,
        IAccountService& account, IPopupBuilderService& popups, IAppServerService& server, IAuthService& auth);
    void Dispose() override { _life.request_stop(); }

    bool IsNeedUpdate() const override { return _versionRelation == Code::VersionRelation::Lower; }
    Code::VersionRelation VersionRelation() const override { return _versionRelation; }
    Task<> Initialize() override;
    Task<> AfterInitialize() override;
    Task<> CreatePopup() override;

    // The server's list of least versions against the given one of this build.
    Code::VersionRelation CheckAppVersion(const QString& list, const QString& appVersion) const;

private:
    Task<> CheckForAnUpdate();
    Task<Code::VersionRelation> AskForRelation();
    Task<> CheckAppUpdateLoopAsync();
    void ToStore() const;

    SignalBus* _signalBus = nullptr;
    IRequestService* _requestService = nullptr;
    const AppSettingsConfig* _appSettingsConfig = nullptr;
    IAccountService* _accountService = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    IAppServerService* _appServerService = nullptr;
    IAuthService* _authService = nullptr;

    // None until a check gives a verdict. A failed check can turn Equal or Higher back into None,
    // but not Lower.
    Code::VersionRelation _versionRelation = Code::VersionRelation::None;
    bool _isInitialized = false;
    // Set when AfterInitialize first lets the player through, and not reset; it also tells that
    // the loop was started.
    bool _isPlayerIn = false; // perhaps before the first check was answered
    TaskSource<> _initialization;
    // The popup on show; empty before it is created and after it closes.
    Ref<IInfoPopupWidget> _updateWidget;
    std::stop_source _life;
};

} // namespace Code
