#pragma once

#include "platform/Ref.h"
#include "platform/Task.h"
#include "ui/loading/LoadingScreen.h"

namespace Code {

class IAuthService;
class IMainMenuScreensManager;
class IPopupBuilderService;
class ILocalStoryProgressService;
class ISaverService;
class IScenes;
class ISlotsCache;
class UICanvas;
class WidgetQueueService;

// The ways out of a profile. They begin in the settings and end at the login screen, and so outlive the menu's scene.
class ProfileExit
{
public:
    void Construct(ISlotsCache& slotsService, ISaverService& saverService, IAuthService& authService,
        ILocalStoryProgressService& localProgressService, WidgetQueueService& widgetQueueService,
        LoadingScreen::Factory& loadingScreenFactory, UICanvas& mainUICanvas, IScenes& scenes,
        IMainMenuScreensManager& mainMenuScreensManager, IPopupBuilderService& popupBuilder);

    enum class Reason
    {
        LogOut,
        LogIn,   // a guest, with an account of their own
        Transfer // to the profile that was brought here
    };

    Task<> Logout(Reason reason);
    // Asks the server once. Without its clear yes everything stays, and the player is told.
    Task<> DeleteProfile();

private:
    class Cover;
    Task<> ForgetPlayer();

    ISlotsCache* _slotsService = nullptr;
    ISaverService* _saverService = nullptr;
    IAuthService* _authService = nullptr;
    ILocalStoryProgressService* _localProgressService = nullptr;
    WidgetQueueService* _widgetQueueService = nullptr;
    LoadingScreen::Factory* _loadingScreenFactory = nullptr;
    UICanvas* _mainUICanvas = nullptr;
    IScenes* _scenes = nullptr;
    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
};

} // namespace Code
