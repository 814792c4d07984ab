#pragma once

#include "platform/Event.h"

namespace Code {

class ActorBuilder;
class IWardrobeSelection;

// Lets the person on the stage follow what the wardrobe shows. A screen with a wardrobe holds one, beside both.
class WardrobeActorController
{
public:
    WardrobeActorController(ActorBuilder& actors, IWardrobeSelection& wardrobe);

private:
    Subscription _changes;
};

} // namespace Code
