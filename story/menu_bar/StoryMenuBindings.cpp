#include "story/menu_bar/StoryMenuBindings.h"

#include "story/menu_bar/StoryMenu.h"
#include "story/menu_bar/StoryMenuBar.h"

namespace Code {

void BindStoryMenu(Container& scene)
{
    scene.Bind<StoryMenu>();
    BindStoryWidget<IStoryMenuBar, StoryMenuBar>(scene);
}

} // namespace Code
