/*
 * Registers the wardrobe's services, widgets and screen in the container of a scene. The story's
 * scene and the menu's both run the shared part first and then add what is their own. The story
 * gets IStoryWardrobe; the menu gets the backdrop and the story screen, together with the
 * background and animated layer services bound beside them.
 */
#include "wardrobe/WardrobeBindings.h"

#include "platform/Container.h"
#include "story/stage/BackgroundLoader.h"
#include "story/stage/animated/AnimatedLayerService.h"
#include "ui/screens/ScreenBinding.h"
#include "wardrobe/OutfitWardrobe.h"
#include "wardrobe/StoryWardrobe.h"
#include "wardrobe/items/WardrobeCharactersOrderService.h"
#include "wardrobe/panels/WardrobeController.h"
#include "wardrobe/panels/WardrobePurchase.h"
#include "wardrobe/story_screen/StoryWardrobeBackdrop.h"
#include "wardrobe/story_screen/WardrobeStoryScreen.h"
#include "wardrobe/ui/CurrencyAccountPanel.h"
#include "wardrobe/ui/WardrobeWidget.h"

namespace Code {

void BindWardrobeOfScene(Container& scene)
{
    // Bound under its interface, which is what StoryWardrobe asks for in its Construct.
    scene.Bind<WardrobeCharactersOrderService>().As<IWardrobeCharactersOrderService>();
    scene.Bind<WardrobeSources>();
    scene.Bind<WardrobePurchase>();
    scene.Bind<WardrobeController>();
    Behaviour::Link<CurrencyAccountPanel>();
    Behaviour::Link<CurrencyButton>();
    Behaviour::Link<WardrobeCharactersPanel>();
    Behaviour::Link<WardrobePanelView>();
    BindScreen<WardrobeWidget>(scene);
}

void BindWardrobeOfStoryScene(Container& scene)
{
    BindWardrobeOfScene(scene);
    scene.Bind<StoryWardrobe>().As<IStoryWardrobe>();
    scene.Bind<OutfitWardrobe>().As<IOutfitWardrobe>();
}

void BindWardrobeOfMenu(Container& scene)
{
    BindWardrobeOfScene(scene);
    scene.Bind<OutfitWardrobe>().As<IOutfitWardrobe>();
    scene.Bind<AnimatedLayerService>().As<IAnimatedLayerService>();
    scene.Bind<BackgroundLoader>();
    scene.Bind<StoryWardrobeBackdrop>();
    Behaviour::Link<BackgroundComposition>();
    Behaviour::Link<WardrobeStoryScreen>();
    // The factory needs the container it is resolved from, so it is made by hand here, and it is
    // bound under its base type as well.
    scene.Bind<WardrobeStoryScreen::Factory>()
        .From([](Container& level) { return std::make_shared<WardrobeStoryScreen::Factory>(level); })
        .As<WardrobeStoryScreenFactory>();
}

} // namespace Code
