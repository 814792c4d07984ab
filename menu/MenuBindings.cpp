#include "menu/MenuBindings.h"

#include "menu/CurrencyWidgets.h"
#include "menu/MainMenuBootstrapper.h"
#include "menu/NovelStatusesService.h"
#include "menu/SettingsBindings.h"
#include "menu/StoryCardDataFactory.h"
#include "ui/ScreenBinding.h"

namespace Code {

void BindMenu(Container& application)
{
    application.Bind<NovelStatusesService>();
    application.BindValue(MainMenuRun());
    BindSettings(application);
    Behaviour::Link<HardCurrencyWidget>();
    Behaviour::Link<SoftCurrencyWidget>();
    Behaviour::Link<TrophyCurrencyWidget>();
}

void BindMainMenuScene(Container& scene)
{
    scene.Bind<StoryCardDataFactory>();
    BindScreen<MainMenuScreen>(scene);
    scene.Bind<PlayerLoader>();
    scene.Bind<CatalogueLoader>();
    scene.Bind<MainMenuBootstrapper>().Eager();
}

} // namespace Code
