#include "story/widgets/StoryWidgetsBindings.h"

#include "platform/Behaviour.h"
#include "story/widgets/ItemsServices.h"
#include "story/widgets/StoryStatsView.h"

namespace Code {

void BindStoryWidgets(Container& app)
{
    app.Bind<ItemsModelsService>().As<IItemsModelsService>();
    Behaviour::Link<StoryStatsView>();
}

} // namespace Code
