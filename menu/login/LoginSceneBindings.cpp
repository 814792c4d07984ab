#include "menu/login/LoginSceneBindings.h"

#include "menu/loading/MainMenuBootstrapper.h"
#include "menu/login/LoginScreen.h"
#include "server/AnalyticsEvent.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

namespace {

class LoginScreenBootstrapper : public IInitializable
{
public:
    void Construct(LoginScreen::Factory& loginFactory, Templates& templates, UICanvas& menu, UICanvasElement& story,
        UICanvasOverlay& overlay, MainMenuRun& run)
    {
        _run = &run;
        _loginFactory = &loginFactory;
        _templates = &templates;
        _menu = &menu;
        _story = &story;
        _overlay = &overlay;
    }
    void Initialize() override
    {
        AnalyticsEvent::StartLoading();
        _run->Cards.clear(); // the next player's menu begins anew
        _loginFactory->Create();
        LeaveNothingElseOpen();
        _templates->ReadAhead(TemplateName<MainMenuScreen>());
    }

private:
    // The player may have been sent here from anywhere.
    void LeaveNothingElseOpen()
    {
        _menu->Clear<LoginScreen>();
        _story->Clear<LoginScreen>();
        _overlay->Clear<LoadingScreen>(); // whoever has opened that one closes it
    }

    MainMenuRun* _run = nullptr;
    LoginScreen::Factory* _loginFactory = nullptr;
    Templates* _templates = nullptr;
    UICanvas* _menu = nullptr;
    UICanvasElement* _story = nullptr;
    UICanvasOverlay* _overlay = nullptr;
};

} // namespace

void BindLoginScene(Container& scene)
{
    BindScreen<LoginScreen>(scene);
    scene.Bind<LoginScreenBootstrapper>().Eager();
}

} // namespace Code
