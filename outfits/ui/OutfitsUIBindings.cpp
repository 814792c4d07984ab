/*
 * Registers the outfit screens and their helpers in two steps, one for the application's container
 * and one for a scene's. The gallery screen is bound for a scene, while the menu place that leads
 * to it is bound for the application and reaches the gallery through the current scene.
 */
#include "outfits/ui/OutfitsUIBindings.h"

#include "economy/store/StoreTabContent.h"
#include "outfits/ui/GalleryScreen.h"
#include "outfits/ui/OutfitItemView.h"
#include "outfits/ui/OutfitPictures.h"
#include "outfits/ui/OutfitTexts.h"
#include "outfits/ui/OutfitsAway.h"
#include "outfits/ui/StoreOutfitController.h"
#include "platform/Scenes.h"
#include "ui/screens/IMainMenuScreensManager.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

void BindOutfitsUI(Container& application)
{
    application.Bind<OutfitPictures>();
    application.Bind<OutfitTexts>();
    Behaviour::Link<CompositeView>();
    Behaviour::Link<OutfitCollectionView>();
    Behaviour::Link<OutfitsAway>();
    BindScreen<PreviewScreen>(application);
    BindStoreTabContent<StoreOutfitController>(application, StoreButtonType::Outfits);
    // The gallery leads into stories, and so belongs to the menu's scene.
    application.Bind<MainMenuPlace>().From([](Container& level) {
        return std::make_shared<MainMenuPlace>(
            MainMenuPlace{ScreenName::OutfitGallery, [&scenes = level.Get<Scenes>()]() -> UIScreen& {
                              // The scene is looked up when the place is opened, as the factory
                              // has to come from the container of the scene that runs then.
                              return scenes.Current()->Get<GalleryScreen::Factory>().Create();
                          }});
    });
}

void BindOutfitsUIOfMenu(Container& scene)
{
    BindScreen<GalleryScreen>(scene);
}

} // namespace Code
