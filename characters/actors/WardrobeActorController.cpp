/*
 * Sets the actor builder up with the wardrobe, then refreshes the actor at each changed item while
 * the builder still exists.
 */
#include "characters/actors/WardrobeActorController.h"

#include "characters/IWardrobeSelection.h"
#include "characters/actors/ActorBuilder.h"

namespace Code {

WardrobeActorController::WardrobeActorController(ActorBuilder& actors, IWardrobeSelection& wardrobe)
{
    actors.Init(wardrobe);
    _changes = wardrobe.OnChangedItem.Subscribe([stage = Ref<ActorBuilder>(&actors)] {
        if (stage)
            Forget(stage->RefreshActor());
    });
}

} // namespace Code
