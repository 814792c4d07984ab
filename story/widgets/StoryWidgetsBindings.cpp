#include "story/widgets/StoryWidgetsBindings.h"

#include "platform/Container.h"
#include "story/widgets/ItemsServices.h"

namespace Code {

void BindStoryWidgets(Container& app)
{
    app.Bind<ItemsModelsService>().As<IItemsModelsService>();
}

} // namespace Code
