/*
 * Registers the three story cards in the scene's container, each under its interface, so that the
 * scene can ask for a card without knowing its class.
 */
#include "story/widgets/cards/StoryCardsBindings.h"

#include "story/widgets/cards/ChangeHeroNameWidget.h"
#include "story/widgets/cards/InGameStoryStatsWidget.h"
#include "story/widgets/cards/PreviousInfoWidget.h"

namespace Code {

void BindStoryCards(Container& scene)
{
    BindStoryWidget<IPreviousInfoWidget, PreviousInfoWidget>(scene);
    BindStoryWidget<IChangeHeroNameWidget, ChangeHeroNameWidget>(scene);
    BindStoryWidget<IInGameStoryStatsWidget, InGameStoryStatsWidget>(scene);
}

} // namespace Code
