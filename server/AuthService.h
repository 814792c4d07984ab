/*
 * Declares the service that keeps track of who is logged in and how. Two values describe the
 * present, the method in _authStatus and the success in _isLoggedIn; a third remembers the login
 * that was left. Providers do the actual logging in and report back through callbacks that carry a
 * stop token, so that only the latest attempt has an effect. Construct comes first, then
 * Initialize, which starts the silent login.
 */
#pragma once

#include "platform/Container.h"
#include "server/AuthUserPrefs.h"
#include "server/IAuthService.h"
#include "server/ICustomAuthService.h"
#include "ui/loading/LoadingScreen.h"

namespace Code {

class IAccountService;
class IAppMetrica;
class IConnect;
class ITransferArrival;
class ITransferringProgress;
class LoginMark;
class Preferences;

class AuthService : public IAuthService, public IInitializable, public IDisposable
{
public:
    // The pointers may be null: a build may lack some providers, the loading screens or the mark.
    // Guest login is required. Only addresses are kept, so everything passed here has to outlive
    // the service.
    void Construct(IAccountService& account, ITransferringProgress& transferring, ITransferArrival& arrival,
        ILocalizationManager& localization, IConnect& connect, IAppMetrica& metrica, Preferences& preferences,
        LoadingScreen::Factory* loadingScreens, IGuestAuthService& guest, IVKAuthService* vk, IAppleAuthService* apple,
        IGoogleAuthService* google, ITGAuthService* tg, LoginMark* mark);
    void Initialize() override;
    void Dispose() override;

    QString AppMetricaDeviceId() const override { return _appMetricaDeviceId; }
    // The outcome is false if there is nothing to try, if the player is choosing a login, or if
    // another login cuts in.
    Task<bool> ReLogin() override;
    void LoginByApple() override { Login(AuthStatus::Apple); }
    void LoginByGoogle() override { Login(AuthStatus::Google); }
    void LoginByVk() override { Login(AuthStatus::VK); }
    void LoginByTg() override { Login(AuthStatus::TG); }
    void LoginByGuest() override { Login(AuthStatus::Guest); }
    void AppMetricaRequestStartupParams() override;
    // Remembers the present method, so BackToLogin can return to it.
    void Logout() override { Leave(_authStatus); }
    void LogoutUntilNextStart() override;
    // Whatever the method was, BackToLogin then leads to the guest.
    void LogoutToGuest() override { Leave(AuthStatus::Guest); }
    void DeleteProfile() override;
    Task<> BackToLogin() override;
    bool IsGuest() const override;
    bool IsLost() const override;
    AuthStatus BeforeLogOutAuthStatus() const override { return _beforeLogOutAuthStatus; }
    // May be left unset; then popup texts are dropped.
    void SetAuthPopupText(std::function<void(const QString&)> show) override { _showPopupText = std::move(show); }
    QString GetLoginStatus() const override;
    const Observable<bool>& isLoggedIn() const override { return _isLoggedIn; }
    AuthStatus GetAuthStatus() const override { return _authStatus; }

private:
    AuthStatus ReadStatus() const;
    ICustomAuthService* ProviderOf(AuthStatus method) const;
    void Login(AuthStatus method);
    // Ends the one that is under way.
    std::stop_token BeginLogin();
    // Waits for the connection, then runs ReLogin and tells the player if the stored login was
    // refused.
    Task<> TryReLogin();
    Task<> GiveUpOnSilence(std::stop_token stop);
    Task<> ShowPopupText(QString key);
    void Fail(const QString& key, const Event<>& event);

    void Listen(ICustomAuthService& provider);
    // What a provider calls at its end.
    ICustomAuthService::Callback TakeAnswer(AuthStatus method, std::stop_token stop, std::function<void(bool)> done);
    // Parameters are values because the coroutine outlives the provider's call.
    Task<> ComeIn(AuthStatus method, AuthDto login, std::stop_token stop, std::function<void(bool)> done);
    void SaveAuthStatus(AuthStatus status);
    // Logs out for good; the argument is the login that BackToLogin should restore, None for no
    // return.
    void Leave(AuthStatus beforeLogOut);

    IAccountService* _accountService = nullptr;
    ITransferringProgress* _transferringProgress = nullptr;
    ITransferArrival* _transferArrival = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    IConnect* _connect = nullptr;
    IAppMetrica* _metrica = nullptr;
    Preferences* _preferences = nullptr;
    AuthUserPrefs _device;
    LoginMark* _mark = nullptr;
    LoadingScreen::Factory* _loadingScreens = nullptr;
    // Holds an entry for each known method, null where the build has no provider.
    std::map<AuthStatus, ICustomAuthService*> _providers;

    // The method of the stored login, set before that has succeeded: during a silent login it is
    // already there while _isLoggedIn is still false.
    AuthStatus _authStatus = AuthStatus::None;
    // Kept in memory only, so it is None again after a start.
    AuthStatus _beforeLogOutAuthStatus = AuthStatus::None;
    Observable<bool> _isLoggedIn{false};
    std::optional<TaskSource<bool>> _reLogin; // while a silent login runs
    std::stop_source _login;  // stops when another login begins or the player leaves: its answers count no more
    bool _isChoosing = false; // while a first login runs: what the server refuses meanwhile doesn't end it
    Subscriptions _providerEvents;
    std::function<void(const QString&)> _showPopupText;
    QString _appMetricaDeviceId;
};

} // namespace Code
