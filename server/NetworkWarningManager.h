/*
 * Holds what the player has been told already, so that one outage makes one message and not one
 * per request. The sets hold paths without the host, and the flags join what several callers
 * report. Each popup that can be withdrawn has its own Warning, so closing one doesn't touch the
 * others.
 */
#pragma once

#include "platform/Routine.h"
#include "server/INetworkWarningManager.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/popups/PopupWindowSystem.h"

#include <set>

namespace Code {

class AuthUserPrefs;
class IAuthService;
class ILocalizationManager;
class IPagesAhead;
class IScenes;
class Interruptions;
class SignalBus;

class NetworkWarningManager : public INetworkWarningManager
{
public:
    void Construct(IAccountService& account, IPopupBuilderService& popups, AuthUserPrefs& userPrefs, IAuthService& auth,
        IScenes& scenes, Interruptions& interruptions, ILocalizationManager& localization,
        PopupWindowSystem::Factory& toasts, SignalBus& signalBus, const IPagesAhead* pagesAhead);

    void ToggleState(bool isVisible) override;
    // True when this failure is the one that starts a message, false when it is too early or the
    // player knows already.
    bool ShowRequestErrorWidget(const QString& address, int count, int code) override;
    void HideWarning(const QString& address, RequestProcessStatus outcome) override;
    void ToggleLoginRefused(bool isVisible) override;
    Task<> CreateErrorPopup() override;
    Task<> CreateUserBannedPopup() override;
    void CloseErrorPopup() override { _error.Close(); }

private:
    // A popup that can be taken back, also while it still waits behind others.
    class Warning
    {
    public:
        Task<> Show(PopupBuilder popup, Interruptions& interruptions);
        void Close();
        // Also true in the queue, so that callers who check it don't put a second one behind the
        // first.
        bool IsOpen() const { return _isWaiting || _popup; }

    private:
        PopupBuilder::Popup _popup;
        std::stop_source _wanted;
        bool _isWaiting = false;
    };
    PopupBuilder NewErrorPopup(const QString& uniqueSlag, const QString& texts);
    QString KnownUserId() const;
    bool IsAnythingToDo() const;
    void FollowConnection();
    Task<> TellNoConnection(std::stop_token back);
    Task<> GoToLogin();

    IAccountService* _accountService = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    AuthUserPrefs* _authUserPrefs = nullptr;
    IAuthService* _authService = nullptr;
    IScenes* _scenes = nullptr;
    Interruptions* _interruptions = nullptr;
    ILocalizationManager* _localization = nullptr;
    // May be null; then the notice doesn't promise any further pages.
    const IPagesAhead* _pagesAhead = nullptr;
    PopupWindowSystem::Factory* _toasts = nullptr;
    Subscriptions _menus;

    Warning _noConnection, _requestError, _loginRefused, _error;
    std::set<QString> _told;         // addresses that have failed ever since the player heard of it
    std::set<QString> _inTrouble;    // those that the open popup is about
    bool _hasAnyoneSucceeded = true; // since the last popup: what fails now is another outage
    // Real time of the last completed request; silence is measured from here.
    Seconds _answeredAt{};
    // _isToldOfConnection is the last joined value of the other two, and changes only in
    // FollowConnection.
    bool _isOffline = false, _isUnanswered = false, _isToldOfConnection = false;
    // The running TellNoConnection, which ends early through the token it got from here.
    Routine _telling;
    bool _hasMenuOpened = false;
    bool _isUserBannedVisible = false;
};

} // namespace Code
