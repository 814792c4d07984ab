#include "menu/login/LoginSceneBindings.h"

#include "menu/login/LoginScreen.h"
#include "server/AnalyticsEvent.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

namespace {

class LoginScreenBootstrapper : public IInitializable
{
public:
    void Construct(LoginScreen::Factory& loginFactory) { _loginFactory = &loginFactory; }
    void Initialize() override
    {
        AnalyticsEvent::StartLoading();
        _loginFactory->Create();
    }

private:
    LoginScreen::Factory* _loginFactory = nullptr;
};

} // namespace

void BindLoginScene(Container& scene)
{
    BindScreen<LoginScreen>(scene);
    scene.Bind<LoginScreenBootstrapper>().Eager();
}

} // namespace Code
