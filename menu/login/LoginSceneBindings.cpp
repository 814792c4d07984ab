/*
 * Sets up the login scene: binds its screen and an eager starter that forgets the last menu's
 * cards, creates the login screen and has the main menu's template read while the player logs in.
 */
#include "menu/login/LoginSceneBindings.h"

#include "menu/loading/MainMenuBootstrapper.h"
#include "menu/login/LoginScreen.h"
#include "server/AnalyticsEvent.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

namespace {

class LoginScreenBootstrapper : public IInitializable
{
public:
    void Construct(LoginScreen::Factory& loginFactory, Templates& templates, MainMenuRun& run)
    {
        _run = &run;
        _loginFactory = &loginFactory;
        _templates = &templates;
    }
    void Initialize() override
    {
        AnalyticsEvent::StartLoading();
        // Without cards, MainMenuBootstrapper takes the full way behind the loading screen instead
        // of OpenAgain.
        _run->Cards.clear(); // the next player's menu begins anew
        _loginFactory->Create();
        _templates->ReadAhead(TemplateName<MainMenuScreen>());
    }

private:
    MainMenuRun* _run = nullptr;
    LoginScreen::Factory* _loginFactory = nullptr;
    Templates* _templates = nullptr;
};

} // namespace

void BindLoginScene(Container& scene)
{
    BindScreen<LoginScreen>(scene);
    scene.Bind<LoginScreenBootstrapper>().Eager();
}

} // namespace Code
