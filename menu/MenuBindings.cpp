/*
 * Registers the menu's types in two stages. BindMenu fills the application container with what is
 * shared beyond one scene, and BindMainMenuScene fills a scene's container with what prepares,
 * loads and shows its stories. Services and screens are bound into the container at hand, while
 * behaviours are linked by type alone. Objects of the scene also take services of the application,
 * so what BindMenu binds has to be within reach of the scene.
 */
#include "menu/MenuBindings.h"

#include "characters/CharactersBindings.h"
#include "core/OptionalStep.h"
#include "menu/MainMenuScreensManager.h"
#include "menu/bars/ControlScreen.h"
#include "menu/bars/CurrencyWidgets.h"
#include "menu/bars/MainMenuTiles.h"
#include "menu/cards/NovelStatusesService.h"
#include "menu/cards/StoryCardDataFactory.h"
#include "menu/catalogue/CatalogScreen.h"
#include "menu/categories/CategoryService.h"
#include "menu/cheats/MenuCheatsScreen.h"
#include "menu/description/StoryEntrance.h"
#include "menu/description/StoryRestart.h"
#include "menu/description/StoryViewService.h"
#include "menu/loading/MainMenuBootstrapper.h"
#include "menu/loading/MenuAhead.h"
#include "menu/loading/MenuLoader.h"
#include "menu/loading/MenuLoadingScreen.h"
#include "menu/loading/OptionalSteps.h"
#include "menu/loading/PlayerLoader.h"
#include "menu/posters/PosterModelStorage.h"
#include "menu/settings/SettingsBindings.h"
#include "menu/slots/SlotViewsController.h"
#include "menu/snowfall/SnowfallEffectOrchestrationService.h"
#include "menu/widgets/StoryWidget.h"
#include "save/SaveBindings.h"
#include "story/ServerSilence.h"
#include "story/StoryLoadService.h"
#include "story/StoryPreparation.h"
#include "ui/screens/ScreenBinding.h"
#include "wardrobe/WardrobeBindings.h"

namespace Code {

void BindMenu(Container& application)
{
    application.Bind<NovelStatusesService>();
    application.BindValue(MainMenuRun());
    // Brings SettingsScreen::Factory, which the Construct of TopBarView takes by reference.
    BindSettings(application);
    BindScreen<EditSlotWidget>(application);
    BindScreen<CoffeeWidget>(application);
    Behaviour::Link<StoryDetailsView>();
    Behaviour::Link<SlotViewsController>();
    // ControlScreen and MainMenuTiles ask for the manager by this interface, so without As their
    // Construct would not find it.
    application.Bind<MainMenuScreensManager>().As<IMainMenuScreensManager>();
    Behaviour::Link<ControlScreen>();
    Behaviour::Link<TopBarView>();
    Behaviour::Link<BottomBarView>();
    Behaviour::Link<MainMenuTiles>();
    BindScreen<SocialWidget>(application);
    application.Bind<PosterModelStorage>();
    // The storage itself is bound just above; this makes its LoadAnew the work of an optional
    // loading step.
    BindOptionalStep<PosterModelStorage>(
        application, LoadingPlace::FirstScreen, "posters", &PosterModelStorage::LoadAnew);
    application.Bind<MenuAhead>().Eager();
    Behaviour::Link<MenuCheatsScreen>();
    // The three counters are linked one by one, since their base CurrencyWidget is abstract and
    // can't be created itself.
    Behaviour::Link<HardCurrencyWidget>();
    Behaviour::Link<SoftCurrencyWidget>();
    Behaviour::Link<TrophyCurrencyWidget>();
}

void BindMainMenuScene(Container& scene)
{
    // Its Construct also takes NovelStatusesService, which BindMenu puts into the application and
    // not into this scene.
    scene.Bind<StoryCardDataFactory>();
    scene.Bind<ServerSilence>();
    scene.Bind<StoryPreparation>();
    scene.Bind<StoryLoadService>();
    BindCharactersOfScene(scene);
    BindSavesOfScene(scene);
    BindWardrobeOfMenu(scene);
    scene.Bind<StoryEntrance>();
    BindScreen<FullDescriptionStoryView>(scene);
    BindScreen<RestartProgressWidget>(scene);
    scene.Bind<StoryRestart>();
    scene.Bind<StoryViewService>();
    scene.Bind<CategoryService>();
    scene.Bind<SnowfallEffect>();
    scene.Bind<SnowfallEffectOrchestrationService>();
    Behaviour::Link<CategoryScreen>();
    BindScreen<StoryWidget>(scene);
    scene.Bind<CatalogService>();
    Behaviour::Link<CatalogScreen>();
    BindScreen<MainMenuScreen>(scene);
    scene.Bind<OptionalSteps>();
    scene.Bind<PlayerLoader>();
    scene.Bind<MenuLoader>();
    scene.Bind<MenuLoadingScreen>();
    scene.Bind<MainMenuBootstrapper>().Eager();
}

} // namespace Code
