/*
 * Registers the services behind the characters' looks with two containers. BindCharacters fills
 * the app's container, giving some classes the interfaces through which others ask for them and
 * leaving the rest under their own type, and then links the ActorBuilder behaviour.
 * BindCharactersOfScene adds the sprite storage to the container of a scene instead.
 */
#include "characters/CharactersBindings.h"

#include "characters/CharactersModelService.h"
#include "characters/CharactersRelatedModelsStorage.h"
#include "characters/LayerModelsResolvingService.h"
#include "characters/LookDtoService.h"
#include "characters/LookModelsService.h"
#include "characters/MainCharacterModelsService.h"
#include "characters/NonMainCharactersModelsService.h"
#include "characters/actors/ActorBuilder.h"
#include "characters/actors/ActorLooks.h"
#include "characters/actors/ActorSpritesStorage.h"
#include "platform/Container.h"

namespace Code {

void BindCharacters(Container& app)
{
    // Bound under its own type, because CharactersModelService::Construct asks for the class and
    // not for an interface.
    app.Bind<LookDtoService>();
    // IFavoritesModelService isn't in the list; it is reached through ILookModelsService, which
    // derives from it.
    app.Bind<LookModelsService>()
        .As<ILookModelsService, IMakeupModelService, IHairStylesModelService, IAccessoriesModelService,
            ICostumesModelService, IEmotionsModelService, IBodiesModelService, IAppearancesModelService>();
    app.Bind<LayerModelsResolvingService>().As<ILayerModelsResolvingService>();
    app.Bind<CharactersModelService>().As<ICharactersModelService>();
    app.Bind<CharactersRelatedModelsStorage>().As<ICharactersRelatedModelsStorage>();
    app.Bind<StoryPeople>();
    app.Bind<MainCharacterModelsService>().As<IMainCharacterModelsService, IMainCharacterWornItems>();
    app.Bind<NonMainCharactersModelsService>().As<INonMainCharactersModelsService, INonMainCharactersWornItems>();
    app.Bind<ActorLooks>();
    Behaviour::Link<ActorBuilder>();
}

void BindCharactersOfScene(Container& scene)
{
    scene.Bind<ActorSpritesStorage>();
}

} // namespace Code
