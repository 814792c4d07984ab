/*
 * Registers the menu bar, the log, the rewind and the cheats of a story with the scene's
 * container, which StoryMenu and the widgets are built from.
 */
#include "story/menu_bar/StoryMenuBindings.h"

#include "story/cheats/StoryScreenCheats.h"
#include "story/log/StoryChronicleWidget.h"
#include "story/menu_bar/StoryMenu.h"
#include "story/menu_bar/StoryMenuBar.h"
#include "story/rewind/RewindControl.h"
#include "story/rewind/RewindPanelView.h"
#include "story/widgets/popups/PopupController.h"

namespace Code {

void BindStoryMenu(Container& scene)
{
    Behaviour::Link<TopPanelAnimator>();
    scene.Bind<StoryCheatsService>();
    // Bound for the scene, because TopPanelAnimator writes it for whatever makes room at the upper
    // edge.
    scene.Bind<StoryUpperEdge>();
    BindStoryWidget<StoryScreenCheats, StoryScreenCheats>(scene);
    scene.Bind<StoryMenu>();
    scene.Bind<StoryRewindService>().As<IStoryRewindService>();
    // Also bound as a bar user, the kind that StoryMenu::Begin hands the new bar to.
    scene.Bind<RewindControl>().As<IStoryMenuBarUser>();
    BindStoryWidget<IRewindPanelView, RewindPanelView>(scene);
    scene.Bind<StoryChronicle>();
    BindStoryWidget<IStoryChronicleWidget, StoryChronicleWidget>(scene);
    BindStoryWidget<IStoryMenuBar, StoryMenuBar>(scene);
    BindStoryWidget<IPopupController, PopupController>(scene);
}

} // namespace Code
