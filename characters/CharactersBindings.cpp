#include "characters/CharactersBindings.h"

#include "characters/CharactersModelService.h"
#include "characters/CharactersRelatedModelsStorage.h"
#include "characters/LayerModelsResolvingService.h"
#include "characters/LookDtoService.h"
#include "characters/LookModelsService.h"
#include "platform/Container.h"

namespace Code {

void BindCharacters(Container& app)
{
    app.Bind<LookDtoService>()
        .As<IMakeupDtoService, IHairStylesDtoService, IEmotionsDtoService, IBodiesDtoService, IAppearancesDtoService,
            IAccessoriesDtoService, ICostumesDtoService, ICharactersDtoService>();
    app.Bind<LookModelsService>()
        .As<IMakeupModelService, IHairStylesModelService, IEmotionsModelService, IBodiesModelService,
            IAppearancesModelService, IAccessoriesModelService, ICostumesModelService>();
    app.Bind<LayerModelsResolvingService>().As<ILayerModelsResolvingService>();
    app.Bind<CharactersModelService>().As<ICharactersModelService>();
    app.Bind<CharactersRelatedModelsStorage>().As<ICharactersRelatedModelsStorage>();
}

} // namespace Code
