#include "menu/login/LoginSceneBindings.h"

#include "menu/MainMenuScreen.h"
#include "menu/login/LoginScreen.h"
#include "server/AnalyticsEvent.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

namespace {

class LoginScreenBootstrapper : public IInitializable
{
public:
    void Construct(LoginScreen::Factory& loginFactory, Templates& templates)
    {
        _loginFactory = &loginFactory;
        _templates = &templates;
    }
    void Initialize() override
    {
        AnalyticsEvent::StartLoading();
        _loginFactory->Create();
        _templates->ReadAhead(TemplateName<MainMenuScreen>());
    }

private:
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
