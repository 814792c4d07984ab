/*
 * Lists what the game is made of: ComposeApplication fills the container that lasts for the whole
 * run, and ComposeScenes tells Scenes which function adds the bindings of each scene. Game calls
 * both while it is constructed, the application first.
 */
#include "start/Composition.h"

#include "characters/CharactersBindings.h"
#include "content/ContentBindings.h"
#include "core/CoreBindings.h"
#include "economy/EconomyBindings.h"
#include "economy/ads/AdsBindings.h"
#include "economy/daily_bonus/DailyBonusBindings.h"
#include "economy/promotions/PromotionsBindings.h"
#include "economy/promotions/gold_rush/GoldRushBindings.h"
#include "economy/purchases/PurchasesBindings.h"
#include "economy/store/StoreBindings.h"
#include "economy/subscriptions/SubscriptionsBindings.h"
#include "features/FeaturesBindings.h"
#include "features/fortune_wheel/FortuneWheelBindings.h"
#include "menu/MenuBindings.h"
#include "menu/login/LoginSceneBindings.h"
#include "outfits/OutfitsBindings.h"
#include "outfits/ui/OutfitsUIBindings.h"
#include "platform/Scenes.h"
#include "save/SaveBindings.h"
#include "server/AccountBindings.h"
#include "server/NetworkBindings.h"
#include "start/AppStartup.h"
#include "story/StoryBindings.h"
#include "story/widgets/StoryWidgetsBindings.h"
#include "ui/UIBindings.h"
#include "ui/screens/ScreenBinding.h"
#include "wardrobe/WardrobeBindings.h"

namespace Code {

namespace {

// It leads to "Scenes/LoginScene".
void BindEntryScene(Container& scene)
{
    // AppStartup asks for the factory of this screen, so both are bound in the same scene.
    BindScreen<EntryScreen>(scene);
    // Eager, so that it is made without being asked for; it is what leads out of this scene.
    scene.Bind<AppStartup>().Eager();
}

} // namespace

void ComposeApplication(Container& application, const AppSettingsConfig& settings)
{
    // Game binds its own ServerAddresses and SceneFailure only after this function, so these calls
    // can't rely on them yet.
    BindCore(application, settings);
    BindAnalytics(application);
    BindNetwork(application);
    BindSaves(application);
    BindEconomy(application);
    BindSubscriptions(application);
    BindAds(application);
    BindAccount(application);
    BindUI(application);
    BindPurchases(application);
    BindStore(application);
    BindPromotions(application);
    BindFortuneWheel(application);
    BindGoldRush(application);
    BindDailyBonus(application);
    BindContent(application);
    BindCharacters(application);
    BindStoryWidgets(application);
    BindStories(application);
    BindOutfits(application);
    BindMenu(application);
    BindFeatures(application);
    BindOutfitsUI(application);
}

void ComposeScenes(Scenes& scenes)
{
    // The names are keys: Game::Start begins with this one by default, and AppStartup loads
    // "Scenes/LoginScene". A name changed here has to change there too.
    scenes.Add("Scenes/EntryScene", BindEntryScene);
    scenes.Add("Scenes/LoginScene", BindLoginScene);
    // The menu and the story each bind popups in their own container, before the rest of the
    // scene.
    scenes.Add("Scenes/MainMenuScene", [](Container& scene) {
        BindPopups(scene);
        BindMainMenuScene(scene);
        BindOutfitsUIOfMenu(scene);
    });
    scenes.Add("Scenes/StoryScene", [](Container& scene) {
        BindPopups(scene);
        BindStoryScene(scene);
        BindWardrobeOfStoryScene(scene);
        BindFeaturesOfStoryScene(scene);
    });
}

} // namespace Code
