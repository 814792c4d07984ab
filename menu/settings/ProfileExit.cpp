/*
 * Takes the player out of a profile and back to the login scene, by logging out or by deleting it.
 * Both ways delete the locally saved story data before the auth service lets go of the player, and
 * load the scene last. DeleteProfile waits for the save service first and goes on to ForgetPlayer
 * only if that succeeded; after a save error it shows a popup and the local data stays. Construct
 * must have run before either.
 */
#include "menu/settings/ProfileExit.h"

#include "menu/settings/SettingsScreen.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "save/ILocalStoryProgressService.h"
#include "save/ISaverService.h"
#include "save/ISlotsCache.h"
#include "save/SaveError.h"
#include "server/AnalyticsEvent.h"
#include "server/IAuthService.h"
#include "ui/loading/ProgressStrategies.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/screens/IMainMenuScreensManager.h"
#include "ui/screens/WidgetQueueService.h"

namespace Code {

// Shows the loading screen as long as this object lives, so that it also closes when the way out fails.
class ProfileExit::Cover
{
public:
    explicit Cover(LoadingScreen::Factory& factory) : _screen(&factory.Create(true))
    {
        _screen->SetProgressUpdateStrategy(std::make_unique<PercentageProgressStrategy>(_screen->PercentText()));
    }
    // A copy would close the same screen a second time.
    Cover(const Cover&) = delete;
    Cover& operator=(const Cover&) = delete;
    ~Cover()
    {
        if (_screen)
            _screen->Close();
    }
    void Report(float progress)
    {
        if (_screen)
            _screen->UpdateProgress(progress);
    }

private:
    Ref<LoadingScreen> _screen;
};

void ProfileExit::Construct(ISlotsCache& slotsService, ISaverService& saverService, IAuthService& authService,
    ILocalStoryProgressService& localProgressService, WidgetQueueService& widgetQueueService,
    LoadingScreen::Factory& loadingScreenFactory, UICanvas& mainUICanvas, IScenes& scenes,
    IMainMenuScreensManager& mainMenuScreensManager, IPopupBuilderService& popupBuilder)
{
    _slotsService = &slotsService;
    _saverService = &saverService;
    _authService = &authService;
    _localProgressService = &localProgressService;
    _widgetQueueService = &widgetQueueService;
    _loadingScreenFactory = &loadingScreenFactory;
    _mainUICanvas = &mainUICanvas;
    _scenes = &scenes;
    _mainMenuScreensManager = &mainMenuScreensManager;
    _popupBuilder = &popupBuilder;
}

Task<> ProfileExit::Logout(Reason reason)
{
    _mainMenuScreensManager->CloseAllScreens();
    _mainUICanvas->Clear<SettingsScreen>();
    Cover cover(*_loadingScreenFactory);
    cover.Report(0.15f);
    _slotsService->DeleteStoryDataLocalSaved();
    if (reason == Reason::LogIn)
        AnalyticsEvent::ChangedSettings("Authorization", "true");
    co_await Delay(100ms);
    cover.Report(0.75f);
    // A transfer leaves through its own call of the auth service; the other reasons share the
    // plain logout.
    if (reason == Reason::Transfer)
        _authService->LogoutToGuest();
    else
        _authService->Logout();
    co_await _scenes->Load("LoginScene");
    cover.Report(1);
}

Task<> ProfileExit::DeleteProfile()
{
    // Prepared for the general failure; it is replaced only when the request was never sent.
    auto popup = _popupBuilder->NewAnimatedPopup("DeleteProfile")
                     .WithErrorTitle("Settings.Error.Exclamation")
                     .AddContent("DeleteProfile.Failed")
                     .WithCloseButtons();
    {
        // The inner block closes the loading screen before the popup is shown. Other exceptions
        // leave the method, and the screen closes then too.
        const Cover cover(*_loadingScreenFactory);
        try {
            co_await _saverService->DeleteProfile();
            // Awaited in here rather than after the block, so that the cover stays until the login
            // scene has loaded.
            co_return co_await ForgetPlayer();
        } catch (const NeverSent&) {
            popup = NewUnsentPopup(*_popupBuilder);
        } catch (const SaveError& error) {
            Log::Error(QString("The profile isn't deleted: ") + error.what());
        }
    }
    // C++ allows no co_await in a catch block, so the handlers only settle which popup it is, and
    // it is shown here.
    co_await popup.CreateAndShow();
}

Task<> ProfileExit::ForgetPlayer()
{
    // By now the save service has finished deleting the profile, so nothing here needs to be
    // undone for a failed request.
    _widgetQueueService->Reset();
    _slotsService->DeleteStoryDataLocalSaved();
    _localProgressService->ClearProgress();
    _authService->DeleteProfile();
    _mainMenuScreensManager->CloseAllScreens();
    co_await _scenes->Load("LoginScene");
}

} // namespace Code
