/*
 * Declares the settings page that is shared by the menu and the story. QML assigns the child
 * controls through the properties with an underscore, reads the remaining properties for display,
 * and calls the invokable methods. Construct brings the services and has to come before Awake and
 * Start, which use both the services and the controls without checking them. The values that can
 * change while the page is open have a signal; the CONSTANT ones are not announced again.
 */
#pragma once

#include "core/LocalizationSelector.h"
#include "menu/settings/FontSizeDropDownList.h"
#include "menu/settings/ProgressTransfer.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/parts/SmallButtons.h"
#include "ui/popups/IInfoPopupWidget.h"
#include "ui/popups/PopupWindowSystem.h"
#include "ui/screens/UIScreen.h"

namespace Code {

struct AppSettingsConfig;
class DeviceGuest;
class FileCacheService;
class IAuthService;
class IMainAudioSource;
class IPopupBuilderService;
class ISettingsSaverService;
class ISlotsCache;
class LogCollector;
class ProfileExit;

// Sound, language, size of the text; who the player is, and the ways in and out; help.
class SettingsScreen : public UIScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(SettingsScreenBehaviour)
    Q_PROPERTY(Code::LocalizationSelector* _localizationSelector MEMBER _localizationSelector)
    Q_PROPERTY(Code::ToggleButtonUI* _soundToggle MEMBER _soundToggle)
    Q_PROPERTY(Code::FontSizeDropDownList* _fontSizeDropDownList MEMBER _fontSizeDropDownList)
    Q_PROPERTY(Code::ProgressTransfer* _progressTransfer MEMBER _progressTransfer)
    Q_PROPERTY(Code::SimpleLoadingScreen* _simpleLoadingScreen MEMBER _simpleLoadingScreen)
    Q_PROPERTY(QQuickItem* _infoPopupParent MEMBER _infoPopupParent)
    // Inside a story there is nothing about the account.
    Q_PROPERTY(bool hideLoginUserLayout MEMBER _hideLoginUserLayout CONSTANT)
    Q_PROPERTY(bool isGuest READ IsGuest CONSTANT)
    Q_PROPERTY(bool canTransferProgress READ CanTransferProgress CONSTANT)
    Q_PROPERTY(QString guestLeftBehind READ GuestLeftBehind CONSTANT) // by a transfer; empty: there is none
    Q_PROPERTY(QString uid MEMBER _uid NOTIFY uidChanged)
    Q_PROPERTY(QString loginStatus MEMBER _loginStatus NOTIFY loginStatusChanged)
    Q_PROPERTY(QString cacheSize MEMBER _cacheSize NOTIFY cacheChanged)
    Q_PROPERTY(FreeSpace freeSpace MEMBER _freeSpace NOTIFY cacheChanged)
    Q_PROPERTY(QString version READ Version CONSTANT)
public:
    // How much room the device has left for the cache: Scarce up to 100 MB, Little below 500 MB,
    // Ample from there on.
    enum FreeSpace
    {
        Ample,
        Little,
        Scarce
    };
    Q_ENUM(FreeSpace)

    struct Factory : UIFactory<SettingsScreen, bool>
    {
        bool IsSingle() const override { return false; }
    };
    struct InGameFactory : OverlayUIFactory<SettingsScreen, bool>
    {
        bool IsSingle() const override { return false; }
    };

    // Keeps the addresses of the services and owns none of them, so they have to outlive the
    // screen. The flag comes from whoever opens the page, as the one argument of both factories.
    void Construct(bool hideLoginUserLayout, ISlotsCache& slotsService, IAuthService& authService,
        IAccountService& accountService, IPopupBuilderService& popupBuilderService,
        ISettingsSaverService& settingsSaverService, PopupWindowSystem::Factory& popupWindowFactory,
        ILocalizationManager& localizationManager, FileCacheService& fileCacheService,
        const AppSettingsConfig& appSettingsConfig, IMainAudioSource& mainAudioSource, LogCollector& logCollector,
        ProfileExit& profileExit, DeviceGuest& deviceGuest, UICanvas& mainUICanvas);

    // Tells the new size of the story's lines as soon as it is chosen.
    Event<int>& ChangedFontSizeAction() { return _fontSizeDropDownList->ChangedFontSizeAction; }

    // Also the way in for a guest: IsGuest decides between the reasons LogIn and LogOut.
    Q_INVOKABLE void logOut();
    // Only opens the question; the profile is deleted from the popup's own button.
    Q_INVOKABLE void deleteProfile();
    // Clears at once, without asking, and then tells the player that the game has to be restarted.
    Q_INVOKABLE void clearCache();
    // Copies the text that QML passes in, while copyLogs takes the number kept in _uid.
    Q_INVOKABLE void copyUserID(const QString& uid);
    Q_INVOKABLE void copyLogs();
    Q_INVOKABLE void openPrivacyPolicy();
    Q_INVOKABLE void openTerms();
    Q_INVOKABLE void openSupport();
    Q_INVOKABLE void openChannel(const QString& network);

signals:
    void uidChanged();
    void loginStatusChanged();
    // Shared by cacheSize and freeSpace, because CheckFreeDiskSpace sets both before it emits
    // once.
    void cacheChanged();

protected:
    void Awake() override;
    void Start() override;
    void OnDestroy() override;

private:
    // True for AuthStatus::None as well as for Guest.
    bool IsGuest() const;
    // Read through a CONSTANT property, so a change while the page is open isn't announced to QML.
    bool CanTransferProgress() const;
    QString GuestLeftBehind() const;
    static QString Version();
    // Takes effect only where a MainMenuScreen lies on the main canvas, and needs
    // _localizationSelector and _simpleLoadingScreen to be assigned.
    void CoverWhileTheMenuChanges();
    void ShowLoginStatus();
    void CheckFreeDiskSpace();
    void OnChangedFontSize(int size);
    // Takes a localization key, not a finished text.
    void Toast(const QString& key);
    Task<> AskForDeletion();
    Task<> ClearAssetBundlesCacheAsync();

    bool _hideLoginUserLayout = false;
    ISlotsCache* _slotsService = nullptr;
    IAuthService* _authService = nullptr;
    IAccountService* _accountService = nullptr;
    IPopupBuilderService* _popupBuilderService = nullptr;
    ISettingsSaverService* _settingsSaverService = nullptr;
    PopupWindowSystem::Factory* _popupWindowFactory = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    FileCacheService* _fileCacheService = nullptr;
    const AppSettingsConfig* _appSettingsConfig = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    LogCollector* _logCollector = nullptr;
    ProfileExit* _profileExit = nullptr;
    DeviceGuest* _deviceGuest = nullptr;
    UICanvas* _mainUICanvas = nullptr;

    // Assigned by QML through the MEMBER properties above. Awake and Start dereference the
    // controls, so the page has to set them before either runs.
    LocalizationSelector* _localizationSelector = nullptr;
    ToggleButtonUI* _soundToggle = nullptr;
    FontSizeDropDownList* _fontSizeDropDownList = nullptr;
    ProgressTransfer* _progressTransfer = nullptr;
    SimpleLoadingScreen* _simpleLoadingScreen = nullptr;
    QQuickItem* _infoPopupParent = nullptr;

    QString _uid;
    QString _loginStatus;
    // A whole number as text, rounded up. It stays empty when the content is delivered as bundles,
    // as nothing is measured then.
    QString _cacheSize;
    FreeSpace _freeSpace = Ample;
    // Both are set once their popup has been created, and are tested before another is built.
    // OnDestroy closes the one about deletion only.
    Ref<IInfoPopupWidget> _clearCacheWidget;
    Ref<IInfoPopupWidget> _deleteProfileWidget;
    // The handlers capture this, so their subscriptions belong to the screen and end with it.
    Subscriptions _subscriptions;
};

} // namespace Code
