#include "wardrobe/WardrobeBindings.h"

#include "platform/Container.h"
#include "wardrobe/items/WardrobeCharactersOrderService.h"
#include "wardrobe/panels/WardrobeController.h"
#include "wardrobe/panels/WardrobePurchase.h"

namespace Code {

void BindWardrobeOfScene(Container& scene)
{
    scene.Bind<WardrobeCharactersOrderService>().As<IWardrobeCharactersOrderService>();
    scene.Bind<WardrobeSources>();
    scene.Bind<WardrobePurchase>();
    scene.Bind<WardrobeController>();
}

} // namespace Code
