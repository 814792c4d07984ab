/*
 * Logs the player in, silently at the start or in a way they choose, and out again. A provider
 * does the work and answers through TakeAnswer; a login that still counts goes on to ComeIn, which
 * hands over the token, stores the method and sets _isLoggedIn. One attempt counts at a time:
 * BeginLogin stops the token of the last one, and answers tied to a stopped token are ignored.
 * Failures of a chosen login go through Fail, which tells the player and returns to the earlier
 * login if there is one.
 */
#include "server/AuthService.h"

#include "platform/Log.h"
#include "platform/Preferences.h"
#include "platform/services/IAppMetrica.h"
#include "server/IAccountService.h"
#include "server/IConnect.h"
#include "server/ITransferArrival.h"
#include "server/LoginMark.h"
#include "ui/loading/ProgressStrategies.h"

namespace Code {

namespace {

// How long a player with an earlier login waits for an answer to a guest login before the earlier
// one is tried again.
constexpr Seconds PatienceWithAnother = 15s;
const QString AUTH_KEY = "AuthService.Auth";
const QString AUTH_SUCCESS_KEY = "AuthService.Success";
const QString AUTH_ERROR_KEY = "AuthService.Error";
const QString AUTH_INTERRUPTED_KEY = "AuthService.Interrupted";
const QString AUTH_ERROR_CONNECT_WITH_DEVELOPERS = "AuthService.ErrorConnectWithDevelopers";

} // namespace

void AuthService::Construct(IAccountService& account, ITransferringProgress& transferring, ITransferArrival& arrival,
    ILocalizationManager& localization, IConnect& connect, IAppMetrica& metrica, Preferences& preferences,
    LoadingScreen::Factory* loadingScreens, IGuestAuthService& guest, IVKAuthService* vk, IAppleAuthService* apple,
    IGoogleAuthService* google, ITGAuthService* tg, LoginMark* mark)
{
    _accountService = &account;
    _transferringProgress = &transferring;
    _transferArrival = &arrival;
    _localizationManager = &localization;
    _connect = &connect;
    _metrica = &metrica;
    _preferences = &preferences;
    _device.Construct(preferences);
    _mark = mark;
    _loadingScreens = loadingScreens;
    // A way to log in that the build lacks stays in the map as null: ReadStatus still accepts its
    // number, but ProviderOf gives nothing. The map's order is also the order in which ReLogin
    // asks who can resume the open page.
    _providers = {{AuthStatus::Guest, &guest}, {AuthStatus::VK, vk}, {AuthStatus::Apple, apple},
        {AuthStatus::Google, google}, {AuthStatus::TG, tg}};
}

void AuthService::Initialize()
{
    _authStatus = ReadStatus();
    // An open page is reason enough without a stored login: it may belong to a first one, whose
    // method is stored only in ComeIn.
    if (_authStatus != AuthStatus::None || _device.GetOpenPage())
        Forget(TryReLogin());
}

void AuthService::Dispose()
{
    // Answers that come later find their token stopped, and TakeAnswer drops them.
    _login.request_stop();
    _reLogin.reset();
}

// A status that is unreadable or unknown is as good as none.
AuthStatus AuthService::ReadStatus() const
{
    if (_mark && !_mark->Allows(_device.GetLogin()))
        return AuthStatus::None;
    // toInt gives 0 for text that is no number; the flag tells that from a stored 0.
    bool isNumber = false;
    const auto status =
        AuthStatus(_preferences->GetString(AuthUserPrefs::PLAYER_PREFS_LOGGED_IN_STATUS).toInt(&isNumber));
    return isNumber && _providers.contains(status) ? status : AuthStatus::None;
}

// None for a way to log in that this build doesn't have.
ICustomAuthService* AuthService::ProviderOf(AuthStatus method) const
{
    const auto found = _providers.find(method);
    return found == _providers.end() ? nullptr : found->second;
}

void AuthService::Login(AuthStatus method)
{
    if (_isLoggedIn) // the menu is on its way, and belongs to that player
        return;
    auto* provider = ProviderOf(method);
    if (!provider)
        return Fail(AUTH_ERROR_KEY, AuthFailedEvent);
    const auto stop = BeginLogin();
    _device.ForgetOpenPage();
    // Only after BeginLogin, which clears it.
    _isChoosing = true;
    Listen(*provider);
    // The callback is empty because the outcome of a chosen login is told by the events that
    // Listen has subscribed to.
    provider->Auth(TakeAnswer(method, stop, [](bool) {}), stop);
    if (_authStatus != AuthStatus::None && method == AuthStatus::Guest)
        Forget(GiveUpOnSilence(stop));
}

// Somebody new has to wait for a guest's profile until the server answers. Others have a profile, and after some time
// are logged in to that again.
Task<> AuthService::GiveUpOnSilence(std::stop_token stop)
{
    co_await DelayRealtime(PatienceWithAnother, stop);
    // Success, failure and the start of another login all clear the flag, so there is nothing left
    // to give up.
    if (!_isChoosing)
        co_return;
    // Stops the silent attempt before Fail returns to the earlier login; an answer that comes
    // after all can't replace that one.
    BeginLogin();
    Fail(AUTH_ERROR_KEY, AuthFailedEvent);
}

std::stop_token AuthService::BeginLogin()
{
    _isChoosing = false;
    // The new source is in place before the old one is stopped, and _reLogin is empty before its
    // waiters hear the outcome: whoever reacts to either finds the state of the next login.
    std::exchange(_login, std::stop_source()).request_stop();
    if (const auto running = std::exchange(_reLogin, std::nullopt))
        running->Finish(false);
    return _login.get_token();
}

Task<bool> AuthService::ReLogin()
{
    // A second caller shares the outcome of the login that is under way.
    if (_reLogin)
        return _reLogin->GetTask();
    auto* provider = ProviderOf(_authStatus);
    // A login that the player has just chosen isn't cut short by a silent one.
    if (_isChoosing || !(provider || _device.GetOpenPage()))
        return Finished(false);
    const auto stop = BeginLogin();
    // Has to follow BeginLogin, which would end it at once. The task is taken now because a
    // provider may answer before this method returns, and finish then removes the source.
    const auto outcome = _reLogin.emplace().GetTask();
    // Does nothing if BeginLogin has already reported the outcome.
    const auto finish = [this](bool isLoggedIn) {
        if (const auto running = std::exchange(_reLogin, std::nullopt))
            running->Finish(isLoggedIn);
    };
    // The step after the open page. If VK is stored and a page of TG was open, a login from that
    // page ends it; if the page gives none, VK's ExpressAuth follows. Without a provider for the
    // stored method the outcome is false. Method and provider are captured now, as they were when
    // the attempt began.
    const auto logIn = [=, this, status = _authStatus](bool isLoggedIn) {
        isLoggedIn || !provider ? finish(isLoggedIn) : provider->ExpressAuth(TakeAnswer(status, stop, finish), stop);
    };
    // The page that was open when the game ended counts more than the stored login.
    for (const auto& [method, service] : _providers)
        if (service && service->Resume(TakeAnswer(method, stop, logIn), stop))
            return outcome;
    // Nobody had a page to resume, so the stored login is next.
    logIn(false);
    return outcome;
}

// Under a loading screen, which stays after a success until the menu brings its own.
Task<> AuthService::TryReLogin()
{
    // The token belongs to the login of this moment: one that begins during the wait stops it.
    co_await WaitUntil([this] { return _connect->IsConnected(); }, _login.get_token());
    Ref<LoadingScreen> screen;
    if (_loadingScreens) {
        screen = &_loadingScreens->Create(true);
        screen->SetProgressUpdateStrategy(
            std::make_unique<AuthProgressStrategy>(screen->PercentText(), *_localizationManager));
        screen->LetLeave([screen] { screen->Close(); }); // the login goes on behind it
    }
    const auto login = ReLogin();
    // Read after ReLogin, which puts a new source into _login; an earlier token would already be
    // stopped.
    const auto stop = _login.get_token();
    if (co_await login)
        co_return;
    if (screen)
        screen->Close();
    // Stopped means that another login or a logout has taken over. Without a status there was no
    // stored login that could be refused. Neither is reported as a failure.
    if (stop.stop_requested() || _authStatus == AuthStatus::None)
        co_return;
    // Refused: the player decides what comes next, and the next start tries again.
    _beforeLogOutAuthStatus = std::exchange(_authStatus, AuthStatus::None);
    // Since _authStatus is None by now, Fail doesn't call TryReLogin again; otherwise a refused
    // login would be repeated without end.
    Fail(AUTH_ERROR_KEY, AuthFailedEvent);
}

void AuthService::Listen(ICustomAuthService& provider)
{
    // Events of a provider chosen earlier must not be taken for those of this one.
    _providerEvents.EndAll();
    _providerEvents += provider.OnFirstAuthStart.Subscribe([this] {
        Log::Write(LogLevel::Info, "[LOGIN] START");
        Forget(ShowPopupText(AUTH_KEY));
    });
    _providerEvents += provider.OnFirstAuthSuccess.Subscribe([this] {
        Log::Write(LogLevel::Info, "[LOGIN] SUCC");
        _isChoosing = false;
        Forget(ShowPopupText(AUTH_SUCCESS_KEY));
    });
    _providerEvents += provider.OnFirstAuthFailed.Subscribe([this] {
        Log::Write(LogLevel::Info, "[LOGIN] FAILED");
        Fail(AUTH_ERROR_KEY, AuthFailedEvent);
    });
    _providerEvents +=
        provider.OnFirstAuthInterrupted.Subscribe([this] { Fail(AUTH_INTERRUPTED_KEY, AuthInterruptedEvent); });
}

// Clears the flag first, because ReLogin refuses to run while a choice is under way. The event
// comes before the return to the earlier login.
void AuthService::Fail(const QString& key, const Event<>& event)
{
    _isChoosing = false;
    Forget(ShowPopupText(key));
    event();
    if (_authStatus != AuthStatus::None) // who was logged in before is so again
        Forget(TryReLogin());
}

// Takes the key by value: the coroutine may go on after the caller's string is gone.
Task<> AuthService::ShowPopupText(QString key)
{
    const auto text = co_await _localizationManager->GetLocalizedInterfaceValue(key);
    if (_showPopupText)
        _showPopupText(text);
}

ICustomAuthService::Callback AuthService::TakeAnswer(
    AuthStatus method, std::stop_token stop, std::function<void(bool)> done)
{
    return [this, method, stop = std::move(stop), done = std::move(done)](const std::optional<AuthDto>& login) {
        // done isn't called either: BeginLogin has already reported false to those who waited.
        if (stop.stop_requested())
            return;
        login ? Forget(ComeIn(method, *login, stop, done)) : done(false);
    };
}

// If the player has asked for another device's profile, and that has arrived here meanwhile, it is logged in instead.
// Not when they have just chosen an account of their own: then they mean that one.
Task<> AuthService::ComeIn(AuthStatus method, AuthDto login, std::stop_token stop, std::function<void(bool)> done)
{
    _accountService->UpdateJwtToken(login.token);
    // Settled before the wait below, during which _reLogin may change.
    const bool isDeviceMeant = _reLogin || method == AuthStatus::Guest;
    if (!_isLoggedIn && isDeviceMeant && co_await _transferArrival->TakeOverIfArrived()) {
        // Another login may have begun during the wait; then this one must not touch the account
        // any more.
        ThrowIfStopped(stop);
        // The token belongs to the login that is being replaced. The guest login that follows
        // keeps the same stop token and done, so a waiting ReLogin gets its outcome from there.
        _accountService->UpdateJwtToken({});
        Forget(_accountService->UpdateAccount());
        SaveAuthStatus(AuthStatus::Guest);
        co_return ProviderOf(AuthStatus::Guest)->Auth(TakeAnswer(AuthStatus::Guest, stop, done), stop);
    }
    ThrowIfStopped(stop);
    _accountService->Welcome(login.userId);
    SaveAuthStatus(method);
    // Comes after Welcome and the stored status, so that whoever observes it finds both done.
    _isLoggedIn = true;
    done(true);
}

void AuthService::SaveAuthStatus(AuthStatus status)
{
    _authStatus = status;
    _preferences->SetString(AuthUserPrefs::PLAYER_PREFS_LOGGED_IN_STATUS, QString::number(int(status)));
    _preferences->Save();
    // GetLogin reads the stored status, so the mark is set only after that has changed.
    if (_mark)
        _mark->Set(_device.GetLogin());
}

void AuthService::DeleteProfile()
{
    _transferringProgress->DeleteDeviceAndUserId();
    // With None there is no login to which BackToLogin could return.
    Leave(AuthStatus::None);
}

void AuthService::Leave(AuthStatus beforeLogOut)
{
    LogoutUntilNextStart();
    // Replaces what LogoutUntilNextStart has just noted. After LogoutToGuest from VK this is
    // Guest, not VK.
    _beforeLogOutAuthStatus = beforeLogOut;
    SaveAuthStatus(AuthStatus::None);
}

// Changes the status in memory only. The stored one stays, so Initialize reads it again at the
// next start; Leave is the way out that lasts.
void AuthService::LogoutUntilNextStart()
{
    _beforeLogOutAuthStatus = std::exchange(_authStatus, AuthStatus::None);
    _isLoggedIn = false;
    BeginLogin();
    _accountService->UpdateJwtToken({});
    Forget(_accountService->UpdateAccount());
}

// Returns to the login that was left. After Logout from VK the status is None and the noted one
// VK: VK is stored again and tried silently. Does nothing for a player who is logged in.
Task<> AuthService::BackToLogin()
{
    if (_isLoggedIn)
        return Finished();
    BeginLogin();
    if (_authStatus == AuthStatus::None)
        SaveAuthStatus(_beforeLogOutAuthStatus); // also after the next start
    return TryReLogin();
}

// The status alone isn't enough: it takes an earlier login that was left or refused in this run. A
// guest who has only just logged in for the first time gives false.
bool AuthService::IsGuest() const
{
    return (_authStatus == AuthStatus::None || _authStatus == AuthStatus::Guest) &&
           _beforeLogOutAuthStatus != AuthStatus::None;
}

// Asks the provider of the login that was left, and only while no status is set.
bool AuthService::IsLost() const
{
    const auto* provider = ProviderOf(_beforeLogOutAuthStatus);
    return _authStatus == AuthStatus::None && provider && provider->IsLost();
}

QString AuthService::GetLoginStatus() const
{
    const auto* provider = ProviderOf(_authStatus);
    return provider ? provider->StatusKey() : AUTH_ERROR_CONNECT_WITH_DEVELOPERS;
}

void AuthService::AppMetricaRequestStartupParams()
{
    Log::Info(
        QString("AppMetrica is activated: %1. Request startup params").arg(_metrica->IsActivated() ? "True" : "False"));
    _metrica->RequestStartupParams([this](const IAppMetrica::StartupParams& params) {
        // Only logged: a device id that comes along with an error is still taken.
        if (!params.ErrorReason.isEmpty())
            Log::Error("AppMetrica startup params callback error: " + params.ErrorReason);
        // An id obtained earlier stays.
        if (params.DeviceIdHash.isEmpty())
            return Log::Error("Failed to obtain AppMetricaDeviceId!");
        _appMetricaDeviceId = params.DeviceIdHash;
        Log::Info("AppMetrica device id from sdk: " + _appMetricaDeviceId);
    });
}

} // namespace Code
