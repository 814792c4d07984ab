#include "wardrobe/WardrobeBindings.h"

#include "platform/Container.h"
#include "wardrobe/panels/WardrobeController.h"

namespace Code {

void BindWardrobeOfScene(Container& scene)
{
    scene.Bind<WardrobeController>();
}

} // namespace Code
