#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "platform/Label.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

#include <QImage>

namespace Code {

class AuthUserPrefs;
class FileCacheService;
class IAccountService;
class IAuthService;
class IConnect;
class IGameUpdateService;
class IGoogleAuthService;
class INetworkWarningManager;
class IScenes;
class ITGAuthService;
class IVKAuthService;
class MenuAhead;

// The door: offers the ways to log in, waits for whichever succeeds and leads on to the menu. Whoever is known comes in
// by themselves, and is offered no other way unless they ask for one.
class LoginScreen : public UIScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(LoginScreenBehaviour)
    Q_PROPERTY(CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(CanvasGroup* _authPopup MEMBER _authPopup)
    Q_PROPERTY(Label* _authPopupText MEMBER _authPopupText)
    Q_PROPERTY(Button* _anotherButton MEMBER _anotherButton)
    Q_PROPERTY(Button* _backButton MEMBER _backButton)
    Q_PROPERTY(Button* _guestButton MEMBER _guestButton)
    Q_PROPERTY(Button* _vkButton MEMBER _vkButton)
    Q_PROPERTY(Button* _tgButton MEMBER _tgButton)
    Q_PROPERTY(Button* _googleButton MEMBER _googleButton)
    Q_PROPERTY(bool isExpected MEMBER _isExpected NOTIFY guestChanged)
    Q_PROPERTY(bool isAnotherWanted MEMBER _isAnotherWanted NOTIFY guestChanged)
    Q_PROPERTY(bool isGuestBack MEMBER _isGuestBack NOTIFY guestChanged)
    Q_PROPERTY(bool isLost MEMBER _isLost NOTIFY guestChanged)
    Q_PROPERTY(bool hasMovedIn MEMBER _hasMovedIn NOTIFY guestChanged)
    Q_PROPERTY(bool isWaiting MEMBER _isWaiting NOTIFY isWaitingChanged)
    Q_PROPERTY(bool isServerSlow MEMBER _isServerSlow NOTIFY isWaitingChanged)
    Q_PROPERTY(QImage art MEMBER _art NOTIFY artChanged)
public:
    struct Factory : UIFactory<LoginScreen>
    {
    };

    // Ways to log in that the build doesn't have are missing, and so are their buttons.
    void Construct(IAuthService& auth, IAccountService& account, const AppSettingsConfig& settings,
        IGameUpdateService& gameUpdate, INetworkWarningManager& networkWarnings, IConnect& connect,
        FileCacheService& fileCache, IScenes& scenes, MenuAhead& menuAhead, const AuthUserPrefs& device,
        IVKAuthService* vk, ITGAuthService* tg, IGoogleAuthService* google);

    // What the player agrees to: "terms" or "privacy".
    Q_INVOKABLE void open(const QString& page);

signals:
    void guestChanged();
    void isWaitingChanged();
    void artChanged();

protected:
    void Awake() override;

private:
    Task<> InitializeAsync();
    Task<> ShowArt();
    void BindButtons();
    void Offer(Button& button, bool isThere, void (IAuthService::*login)());
    void ShowWhoIsKnown();
    void GoBack();
    void ShowButtons();
    Task<> WaitForServer();

    void ShowPopup(bool isWaiting);
    Task<> TellWhenServerIsSlow(std::stop_token answered);
    void OnLoginEnded();
    Task<> HideAuthPopup(std::stop_token shownAgain);

    IAuthService* _authService = nullptr;
    IAccountService* _accountService = nullptr;
    const AppSettingsConfig* _appSettingsConfig = nullptr;
    IGameUpdateService* _gameUpdateService = nullptr;
    INetworkWarningManager* _networkWarningManager = nullptr;
    IConnect* _connect = nullptr;
    FileCacheService* _fileCacheService = nullptr;
    IScenes* _scenes = nullptr;
    MenuAhead* _menuAhead = nullptr;
    const AuthUserPrefs* _device = nullptr;
    bool _hasVk = false;
    bool _hasTg = false;
    bool _hasGoogle = false;

    CanvasGroup* _canvasGroup = nullptr;
    CanvasGroup* _authPopup = nullptr;
    Label* _authPopupText = nullptr;
    Button* _anotherButton = nullptr;
    Button* _backButton = nullptr; // to the player's own profile
    Button* _guestButton = nullptr;
    Button* _vkButton = nullptr;
    Button* _tgButton = nullptr;
    Button* _googleButton = nullptr;
    bool _isAnotherWanted = false;
    bool _isExpected = false;  // who is known comes in as soon as the server answers
    bool _isGuestBack = false; // the player's own profile is the guest's: one button leads there
    bool _isLost = false;      // the server has the player's own profile no more
    bool _hasMovedIn = false;  // it was just brought here from another device
    bool _isWaiting = false;
    bool _isServerSlow = false;
    Routine _patience;
    QImage _art;
    std::stop_source _hiding; // of the overlay, after a failure
    Subscriptions _subscriptions;
};

} // namespace Code
