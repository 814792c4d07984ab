/*
 * Registers the outfit services with the application's container: the lists alone, or the lists
 * together with the shop, the purchases and an optional step that loads outfits for the menu.
 */
#include "outfits/OutfitsBindings.h"

#include "core/OptionalStep.h"
#include "outfits/OutfitContainerService.h"
#include "outfits/OutfitDtoService.h"
#include "outfits/OutfitModelService.h"
#include "outfits/OutfitPurchaseService.h"

namespace Code {

void BindOutfitLists(Container& application)
{
    application.Bind<OutfitDtoService>();
    application.Bind<OutfitModelService>();
    application.Bind<OutfitContainerService>().As<IOutfitContainerService, IPlayerMemory>();
}

void BindOutfits(Container& application)
{
    BindOutfitLists(application);
    application.Bind<OutfitShop>();
    application.Bind<OutfitPurchaseService>().As<IOutfitPurchaseService>();
    // The step calls LoadForMenu on the OutfitContainerService that BindOutfitLists has bound.
    BindOptionalStep<OutfitContainerService>(
        application, LoadingPlace::Menu, "outfits", &OutfitContainerService::LoadForMenu);
}

} // namespace Code
