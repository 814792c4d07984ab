/*
 * Connects the settings page with the services behind it. Awake subscribes to the controls and the
 * account, Start fills in what is shown first, and the invokable methods answer the buttons.
 * Leaving or deleting a profile is handed to ProfileExit, which doesn't depend on this screen
 * staying open. Popups are built as coroutines, and the references kept to them prevent a second
 * one from being opened over the first.
 */
#include "menu/settings/SettingsScreen.h"

#include "content/FileCacheService.h"
#include "content/IMainAudioSource.h"
#include "core/AppSettingsConfig.h"
#include "core/DiskSpaceChecker.h"
#include "core/ILocalizationManager.h"
#include "core/LogCollector.h"
#include "core/Settings.h"
#include "menu/MainMenuScreen.h"
#include "menu/settings/DeviceGuest.h"
#include "menu/settings/ProfileExit.h"
#include "save/ISettingsSaverService.h"
#include "save/ISlotsCache.h"
#include "server/AnalyticsEvent.h"
#include "server/IAccountService.h"
#include "ui/popups/IPopupBuilderService.h"

#include <QClipboard>
#include <QDesktopServices>
#include <QGuiApplication>

namespace Code {

namespace {

// Nothing closes it: the game has to be started anew.
void ShowReopenAppPopup(IPopupBuilderService& popups)
{
    Log::Info("Creating ReopenAppPopup");
    Forget(popups.NewAnimatedPopup("ShowReopenAppPopup")
            .WithErrorTitle("Resrart.Attention")
            .AddContent("Restart.RestartApp")
            .CreateAndShow());
}

SettingsScreen::FreeSpace Assess(double freeMegabytes)
{
    // The limits differ in kind: exactly 100 MB is still Scarce, while exactly 500 MB is already
    // Ample. So 100.5 and 499 both give Little.
    return freeMegabytes <= 100  ? SettingsScreen::Scarce
           : freeMegabytes < 500 ? SettingsScreen::Little
                                 : SettingsScreen::Ample;
}

} // namespace

void SettingsScreen::Construct(bool hideLoginUserLayout, ISlotsCache& slotsService, IAuthService& authService,
    IAccountService& accountService, IPopupBuilderService& popupBuilderService,
    ISettingsSaverService& settingsSaverService, PopupWindowSystem::Factory& popupWindowFactory,
    ILocalizationManager& localizationManager, FileCacheService& fileCacheService,
    const AppSettingsConfig& appSettingsConfig, IMainAudioSource& mainAudioSource, LogCollector& logCollector,
    ProfileExit& profileExit, DeviceGuest& deviceGuest, UICanvas& mainUICanvas)
{
    _hideLoginUserLayout = hideLoginUserLayout;
    _slotsService = &slotsService;
    _authService = &authService;
    _accountService = &accountService;
    _popupBuilderService = &popupBuilderService;
    _settingsSaverService = &settingsSaverService;
    _popupWindowFactory = &popupWindowFactory;
    _localizationManager = &localizationManager;
    _fileCacheService = &fileCacheService;
    _appSettingsConfig = &appSettingsConfig;
    _mainAudioSource = &mainAudioSource;
    _logCollector = &logCollector;
    _profileExit = &profileExit;
    _deviceGuest = &deviceGuest;
    _mainUICanvas = &mainUICanvas;
}

void SettingsScreen::Awake()
{
    // The copy in _uid serves QML and is what copyLogs puts with the logs.
    _subscriptions += _accountService->userIdProperty().Watch([this](const QString& uid) {
        _uid = uid;
        emit uidChanged();
    });
    // The toggle's state is read when the event arrives, as ChangedState carries no value here.
    _subscriptions += _soundToggle->ChangedState.Subscribe(
        [this] { _soundToggle->State() ? _mainAudioSource->TurnOnSound() : _mainAudioSource->TurnOffSound(); });
    _subscriptions += ChangedFontSizeAction().Subscribe([this](int size) { OnChangedFontSize(size); });
    // A finished transfer has changed whose device this is, so the current profile is left at
    // once, with a reason of its own.
    _subscriptions += _progressTransfer->Transferred.Subscribe(
        [this] { Forget(_profileExit->Logout(ProfileExit::Reason::Transfer)); });
    CoverWhileTheMenuChanges();
}

// Covers the settings while the menu makes its cards anew in another language.
void SettingsScreen::CoverWhileTheMenuChanges()
{
    // The menu is looked for among the main canvas's children. Where there is none, neither
    // subscription is made, so the cover can't be shown without something that hides it again.
    for (auto* item : _mainUICanvas->Container().childItems())
        if (auto* menu = qobject_cast<MainMenuScreen*>(item)) {
            _subscriptions +=
                _localizationSelector->LocalizationChanged.Subscribe([this] { _simpleLoadingScreen->Show(); });
            _subscriptions += menu->LocaleChangeCompleted.Subscribe([this] { _simpleLoadingScreen->Hide(); });
        }
}

void SettingsScreen::Start()
{
    // The text is looked up in the current language, which is why it is made again whenever the
    // locale changes.
    ShowLoginStatus();
    _subscriptions += _localizationManager->OnLocaleChanged.Subscribe([this](const QString&) { ShowLoginStatus(); });
    _fontSizeDropDownList->SetInitialState(_settingsSaverService->GetSavedReplicaFontSize());
    CheckFreeDiskSpace();
}

void SettingsScreen::OnDestroy()
{
    // A question about deletion makes no sense without the settings. The popup about the cleared
    // cache is left open on purpose of its construction: it is created without Life(), and still
    // has to lead to the restart.
    if (_deleteProfileWidget)
        _deleteProfileWidget->Close();
}

bool SettingsScreen::IsGuest() const
{
    // None counts as a guest too, so a player without any login is offered the way in and not the
    // way out.
    const auto status = _authService->GetAuthStatus();
    return status == AuthStatus::Guest || status == AuthStatus::None;
}

bool SettingsScreen::CanTransferProgress() const
{
    // Either reason is enough: the saved state of the button, or other guests that DeviceGuest
    // still knows of.
    return _settingsSaverService->GetSavedProgressButtonState() || _deviceGuest->AreOthersLeft();
}

QString SettingsScreen::GuestLeftBehind() const
{
    return _deviceGuest->Number();
}

QString SettingsScreen::Version()
{
    return QCoreApplication::applicationVersion();
}

void SettingsScreen::ShowLoginStatus()
{
    // GetLoginStatus gives a key for the localization, not the text itself.
    _loginStatus = _localizationManager->GetLocalizedValueWithoutAsync(_authService->GetLoginStatus());
    emit loginStatusChanged();
}

void SettingsScreen::CheckFreeDiskSpace()
{
    // With content in bundles nothing is measured: the size stays empty and the free space stays
    // Ample, so QML gets no warning.
    if (_appSettingsConfig->ContentDelivery == ContentDelivery::Bundles)
        return;
    // Rounded up, so a cache of 12.1 is shown as 13 and a small one doesn't look like 0.
    _cacheSize = QString::number(std::ceil(_fileCacheService->GetCacheSize()));
    _freeSpace = Assess(DiskSpaceChecker::GetFreeDiskSpaceInMb(_fileCacheService->GetCacheFolderPath()));
    emit cacheChanged();
}

void SettingsScreen::OnChangedFontSize(int size)
{
    _settingsSaverService->SaveReplicaFontSize(size);
    // The names are matched by position: the second entry of FontSizeDropDownList::Sizes() is
    // reported as Medium. The size has to be in that list, which needs the same order and no more
    // entries than there are names here. Change both together.
    static const QStringList names{"Small", "Medium", "Large"};
    AnalyticsEvent::ChangedSettings("TextSize", names.at(FontSizeDropDownList::Sizes().indexOf(size)));
}

void SettingsScreen::logOut()
{
    // One button serves both ways; the login status at the moment of the press decides which
    // reason is passed on.
    Forget(_profileExit->Logout(IsGuest() ? ProfileExit::Reason::LogIn : ProfileExit::Reason::LogOut));
}

void SettingsScreen::deleteProfile()
{
    // While the question is open, another press changes nothing.
    if (!_deleteProfileWidget)
        Forget(AskForDeletion());
}

Task<> SettingsScreen::AskForDeletion()
{
    AnalyticsEvent::ClickOnDeleteProfileButton();
    auto popup = _popupBuilderService->NewAnimatedPopup("ShowDeleteConfirmation")
                     .WithTitle("DeleteProfile.Header")
                     .AddContent("DeleteProfile.Description")
                     .AddSmallContent("DeleteProfile.Sure")
                     .AddButton([this](PopupButtonBuilder& button) {
                         // The click handler holds the ProfileExit and a Ref to the screen, not
                         // the screen itself. The deletion is started first and goes on without
                         // the settings, which are closed only if they still exist.
                         button.WithTitle("DeleteProfile.Delete")
                             .Destroying()
                             .OnClick([exit = _profileExit, screen = Ref(this)](IInfoPopupWidget& popup) {
                                 AnalyticsEvent::ProfileDeletionConfirmed();
                                 Forget(exit->DeleteProfile());
                                 popup.Close();
                                 if (screen)
                                     screen->Close();
                             });
                     })
                     .WithCloseButtons("Rating.Back")
                     .CreateAndShow(Life());
    // Kept so that OnDestroy can close the popup and deleteProfile can see that it is open.
    _deleteProfileWidget = co_await popup;
}

void SettingsScreen::clearCache()
{
    Forget(ClearAssetBundlesCacheAsync());
}

Task<> SettingsScreen::ClearAssetBundlesCacheAsync()
{
    {
        // The inner block ends the cover's life before the space is measured again and the popup
        // appears.
        const LoadingCover cover(*_simpleLoadingScreen);
        // The story data saved locally goes together with the files.
        _slotsService->DeleteStoryDataLocalSaved();
        _fileCacheService->ClearFilesCache();
        AnalyticsEvent::ChangedSettings("ClearCash", "true");
    }
    // Measured anew, so that the page shows the size after the clearing.
    CheckFreeDiskSpace();
    // The cache is cleared again on a repeated press, but a popup that is still open is enough.
    if (_clearCacheWidget)
        co_return;
    auto popup = _popupBuilderService->NewAnimatedPopup("ClearAssetBundlesCacheAsync")
                     .WithTitle("ClearCacheWidget.Header")
                     .AddContent("ClearCacheWidget.Content")
                     .AddPrimaryButton("GameUpdateWidget.Ok",
                         [popups = _popupBuilderService](IInfoPopupWidget& popup) {
                             // The next popup is asked for before this one closes. The handler
                             // captures the popup service instead of the screen, because the
                             // settings may be gone when the button is pressed.
                             ShowReopenAppPopup(*popups);
                             popup.Close();
                         })
                     .CreateAndShow();
    _clearCacheWidget = co_await popup;
}

void SettingsScreen::copyUserID(const QString& uid)
{
    QGuiApplication::clipboard()->setText(uid);
    Toast("UIDCopied");
    AnalyticsEvent::ChangedSettings("UIDCopy", "true");
}

void SettingsScreen::copyLogs()
{
    _logCollector->CopyLogsToClipboard(_uid);
    Toast("CustomLogs.SuccessfullyCopied.Settings");
}

void SettingsScreen::Toast(const QString& key)
{
    auto& toast = _popupWindowFactory->Create(_localizationManager->GetLocalizedValueWithoutAsync(key));
    // The toast hangs on an item given by QML, so it appears where the page wants it.
    toast.setParentItem(_infoPopupParent);
    toast.SetLabelSize(45);
    toast.SetTimer(2);
    toast.Show(true);
}

void SettingsScreen::openChannel(const QString& network)
{
    AnalyticsEvent::ClickedSocialMediaButton(network);
    OpenSocialChannel(network);
}

void SettingsScreen::openPrivacyPolicy()
{
    AnalyticsEvent::ChangedSettings("Privacy", "true");
    QDesktopServices::openUrl(Settings::PrivacyPolicyUrl());
}

void SettingsScreen::openTerms()
{
    AnalyticsEvent::ChangedSettings("TermOfUse", "true");
    QDesktopServices::openUrl(Settings::TermsUrl());
}

void SettingsScreen::openSupport()
{
    AnalyticsEvent::SupportOpen("Settings");
    QDesktopServices::openUrl(Settings::SupportUrl());
}

} // namespace Code
