/*
 * Registers the story widgets and the services around them, split by lifetime: one function fills
 * the app's container, the other that of a story scene. Both also link behaviour types, which
 * needs no container.
 */
#include "story/widgets/StoryWidgetsBindings.h"

#include "platform/Container.h"
#include "story/widgets/StoryStatsView.h"
#include "story/widgets/choices/ChoiceRecords.h"
#include "story/widgets/choices/ChoicesHintsController.h"
#include "story/widgets/choices/ChoicesHintsService.h"
#include "story/widgets/choices/StoryOffers.h"
#include "story/widgets/choices/StoryStore.h"
#include "story/widgets/items/ItemsChooseWidget.h"
#include "story/widgets/items/ItemsServices.h"
#include "story/widgets/lines/ReplicaWidget.h"

namespace Code {

void BindStoryWidgets(Container& app)
{
    app.Bind<ItemsModelsService>().As<IItemsModelsService>();
    Behaviour::Link<StoryStatsView>();
}

void BindStoryWidgetsOfStoryScene(Container& scene)
{
    Behaviour::Link<ChoiceHintWidget>();
    Behaviour::Link<CurrencyButton>();
    Behaviour::Link<CurrencyPanel>();
    scene.Bind<ChoiceRecords>();
    // Bound under the menu bar's interface, so its users needn't know the class.
    scene.Bind<ChoicesHintsController>().As<IStoryMenuBarUser>();
    scene.Bind<ChoicesHintsService>();
    scene.Bind<StoryOffers>();
    scene.Bind<StoryStore>();
    // This widget is bound under its own type, while the two below are bound under their
    // interfaces.
    BindStoryWidget<ChooseWidget, ChooseWidget>(scene);
    BindStoryWidget<IReplicaWidget, ReplicaWidget>(scene);
    BindStoryWidget<IItemsChooseWidget, ItemsChooseWidget>(scene);
}

} // namespace Code
