/*
 * Leads from the start of the game to the menu scene. Awake hides the screen, binds the buttons
 * and starts InitializeAsync, which waits in turn for the file cache, a server and a login. The
 * login buttons only ask the auth service to log in; the waiting task sees the result in
 * isLoggedIn, whichever way it came. ShowPopup sets up the overlay for each attempt and each
 * failure, while ShowWhoIsKnown works out which profile and buttons are offered.
 */
#include "menu/login/LoginScreen.h"

#include "content/FileCacheService.h"
#include "core/Settings.h"
#include "menu/loading/MenuAhead.h"
#include "platform/FrameLoop.h"
#include "platform/Images.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "platform/Tween.h"
#include "server/AnalyticsEvent.h"
#include "server/AuthUserPrefs.h"
#include "server/IAccountService.h"
#include "server/IConnect.h"
#include "server/IGameUpdateService.h"
#include "server/INetworkWarningManager.h"
#include "ui/loading/LoadingScreen.h"

#include <QDesktopServices>
#include <QUrl>

namespace Code {

void LoginScreen::Construct(IAuthService& auth, IAccountService& account, const AppSettingsConfig& settings,
    IGameUpdateService& gameUpdate, INetworkWarningManager& networkWarnings, IConnect& connect,
    FileCacheService& fileCache, IScenes& scenes, MenuAhead& menuAhead, const AuthUserPrefs& device, IVKAuthService* vk,
    ITGAuthService* tg, IGoogleAuthService* google)
{
    _authService = &auth;
    _accountService = &account;
    _appSettingsConfig = &settings;
    _gameUpdateService = &gameUpdate;
    _networkWarningManager = &networkWarnings;
    _connect = &connect;
    _fileCacheService = &fileCache;
    _scenes = &scenes;
    _menuAhead = &menuAhead;
    _device = &device;
    _hasVk = vk;
    _hasTg = tg;
    // Needs both the service and a build for this store; either alone leaves the button hidden.
    _hasGoogle = google && settings.ReleaseStoreName == StoreName::GooglePlay;
}

void LoginScreen::Awake()
{
    // Nothing can be seen or tapped until ShowButtons, which waits for the file cache; by then the
    // handlers are bound.
    _canvasGroup->SetAlpha(0);
    _canvasGroup->SetBlocksTaps(false);
    _authPopup->SetShown(false);
    BindButtons();
    Forget(ShowArt());
    Forget(InitializeAsync());
}

Task<> LoginScreen::InitializeAsync()
{
    co_await _fileCacheService->Initialize();
    ShowButtons();
    co_await WaitForServer();
    _menuAhead->Ask();
    // Whoever has a stored login is being logged in already, and hears of an update after that.
    if (_authService->GetAuthStatus() == AuthStatus::None) {
        // Whoever has no login yet learns of a needed update before logging in. The return ends
        // the only wait for a login, so none leads to the menu after it.
        co_await _gameUpdateService->AfterInitialize();
        if (_gameUpdateService->IsNeedUpdate())
            co_return;
    }
    co_await WaitUntil([this] { return _authService->isLoggedIn().Value(); });
    ShowPopup(true);                          // also for a login that has succeeded after it was interrupted
    Forget(_accountService->UpdateAccount()); // the menu waits for it, beside all else that it needs
    co_await _gameUpdateService->AfterInitialize();
    if (_gameUpdateService->IsNeedUpdate())
        co_return _authPopup->SetShown(false);

    _authService->AppMetricaRequestStartupParams();
    AnalyticsEvent::LoginSuccess(AnalyticsExtension::GetAuthParam(_authService->GetAuthStatus()));
    AnalyticsEvent::FinishLoading();
    co_await _scenes->Load("Scenes/MainMenuScene");
}

// Runs beside InitializeAsync, so no login waits for the picture.
Task<> LoginScreen::ShowArt()
{
    QFile file(":/Game/login_street.webp");
    if (!file.open(QFile::ReadOnly))
        throw std::runtime_error(file.errorString().toStdString());
    _art = co_await DecodeImageAsync(file.readAll(), Life());
    emit artChanged();
}

void LoginScreen::BindButtons()
{
    // This callback isn't among the subscriptions and may be called when the label is gone, so it
    // holds a Ref and checks it.
    _authService->SetAuthPopupText([text = Ref(_authPopupText)](const QString& words) {
        if (text)
            text->SetText(words);
    });
    _subscriptions += _authService->AuthFailedEvent.Subscribe([this] { OnLoginEnded(); });
    _subscriptions += _authService->AuthInterruptedEvent.Subscribe([this] { OnLoginEnded(); });

    _subscriptions += _anotherButton->Clicked.Subscribe([this] {
        _isAnotherWanted = true;
        ShowWhoIsKnown();
    });
    _subscriptions += _backButton->Clicked.Subscribe([this] { GoBack(); });
    _subscriptions += _guestButton->Clicked.Subscribe([this] {
        if (_isGuestBack)
            return GoBack();
        ShowPopup(true);
        _authService->LoginByGuest();
        // Has to follow ShowPopup, which stops _patience and would end this wait, too.
        Forget(TellWhenServerIsSlow(_patience.Restart()));
    });
    ShowWhoIsKnown();
    Offer(*_vkButton, _hasVk, &IAuthService::LoginByVk);
    Offer(*_tgButton, _hasTg, &IAuthService::LoginByTg);
    Offer(*_googleButton, _hasGoogle, &IAuthService::LoginByGoogle);
}

void LoginScreen::Offer(Button& button, bool isThere, void (IAuthService::*login)())
{
    button.setVisible(isThere);
    _subscriptions += button.Clicked.Subscribe([this, login] {
        ShowPopup(true);
        (_authService->*login)();
    });
}

void LoginScreen::ShowWhoIsKnown()
{
    const auto expected = _authService->GetAuthStatus();
    // After a guest has logged out, expected is None and own is Guest. Unless that profile is
    // lost, _isGuestBack is then set, the back button stays hidden and the guest button calls
    // GoBack.
    const auto own = expected == AuthStatus::None ? _authService->BeforeLogOutAuthStatus() : expected;
    // Without a server no other profile opens, so the player's own is offered first.
    _isExpected = expected != AuthStatus::None && !(_isAnotherWanted && _connect->IsConnected());
    _isLost = _authService->IsLost();
    _isGuestBack = own == AuthStatus::Guest && !_isLost;
    _hasMovedIn = _isGuestBack && _device->HasLeftForGood(_device->GetUserIdFromPrefs());
    _backButton->setVisible(own != AuthStatus::None && !_isGuestBack);
    emit guestChanged();
}

void LoginScreen::GoBack()
{
    // Cleared first, for ShowWhoIsKnown reads it to decide whether the known player is expected
    // again.
    _isAnotherWanted = false;
    Forget(_authService->BackToLogin());
    ShowWhoIsKnown();
}

void LoginScreen::open(const QString& page)
{
    // Whatever isn't "terms" opens the privacy policy.
    QDesktopServices::openUrl(page == "terms" ? Settings::TermsUrl() : Settings::PrivacyPolicyUrl());
}

void LoginScreen::ShowButtons()
{
    _canvasGroup->SetBlocksTaps(true);
    Tween(0, 1, 200ms, [this](double alpha) { _canvasGroup->SetAlpha(alpha); }).Start(Life());
}

// If the start has found no server, the player is told, and the search goes on.
Task<> LoginScreen::WaitForServer()
{
    if (_connect->IsConnected())
        co_return;
    // Not awaited, so the popup doesn't hold up the search for a server.
    Forget(_networkWarningManager->CreateErrorPopup());
    co_await WaitUntil([this] { return _connect->IsConnected(); });
    _networkWarningManager->CloseErrorPopup();
}

void LoginScreen::ShowPopup(bool isWaiting)
{
    // Calls off the hiding left from an earlier failure. If the player tries again one second
    // after it, the hiding due at two seconds would otherwise take away the new overlay.
    _hiding.request_stop();
    _authPopup->SetShown(true);
    _patience.Stop();
    _isWaiting = isWaiting;
    _isServerSlow = false;
    if (isWaiting) // the player may have been here for long: what the menu shows is asked for anew
        _menuAhead->Ask();
    emit isWaitingChanged();
}

Task<> LoginScreen::TellWhenServerIsSlow(std::stop_token answered)
{
    // Only the guest login begins this wait. The next ShowPopup stops its token through _patience,
    // be it for a success, a failure or a new attempt.
    co_await DelayRealtime(LoadingScreen::Patience, answered);
    _isServerSlow = true;
    emit isWaitingChanged();
}

// The overlay says what went wrong for two seconds, then the player can try again.
void LoginScreen::OnLoginEnded()
{
    ShowWhoIsKnown();
    ShowPopup(false);
    // Made new only after ShowPopup, which stops the old source. A stop can't be taken back, so
    // with the old token the overlay would stay.
    _hiding = std::stop_source();
    Forget(HideAuthPopup(_hiding.get_token()));
}

Task<> LoginScreen::HideAuthPopup(std::stop_token shownAgain)
{
    co_await DelayRealtime(2s);
    if (!shownAgain.stop_requested())
        _authPopup->SetShown(false);
}

} // namespace Code
