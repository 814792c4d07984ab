#include "outfits/ui/OutfitsUIBindings.h"

#include "outfits/ui/CompositeView.h"
#include "outfits/ui/OutfitPictures.h"

namespace Code {

void BindOutfitsUI(Container& application)
{
    application.Bind<OutfitPictures>();
    Behaviour::Link<CompositeView>();
}

} // namespace Code
