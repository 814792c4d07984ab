/*
 * Registers the services, screens and popup factories of the UI with a container, then puts the
 * result on screen. BindUI declares how each thing is made, and ShowUI resolves the screen
 * service, shows it in the window and adds a safe area to each canvas, so BindUI has to come
 * first. The canvases belong to the screen service, and the container only hands out pointers to
 * them.
 */
#include "ui/UIBindings.h"

#include "core/AppSettingsConfig.h"
#include "core/OptionalStep.h"
#include "ui/debug/FrameRate.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/notices/MessageWidgets.h"
#include "ui/notices/MissingLocalizationWidget.h"
#include "ui/parts/BlinkView.h"
#include "ui/parts/IconInstaller.h"
#include "ui/parts/IconsService.h"
#include "ui/popups/Interruptions.h"
#include "ui/popups/LastingPopups.h"
#include "ui/popups/PopupBuilderService.h"
#include "ui/popups/PopupWindowSystem.h"
#include "ui/popups/StoryInfoPopupWidgetFactory.h"
#include "ui/screens/InputBroadcaster.h"
#include "ui/screens/NoGreetings.h"
#include "ui/screens/PlayerReturns.h"
#include "ui/screens/SafeAreaView.h"
#include "ui/screens/ScreenBinding.h"
#include "ui/screens/ScreensOfScene.h"
#include "ui/screens/UIScreenService.h"
#include "ui/screens/UIWidgetContainer.h"
#include "ui/screens/WidgetQueueService.h"

namespace Code {

namespace {

// The type to bind is deduced from the return type of the method passed in, so each canvas can be
// asked for by its own class.
template <class TCanvas>
void BindCanvas(Container& app, TCanvas& (UIScreenService::*canvas)())
{
    app.Bind<TCanvas>().From([canvas](Container& level) {
        // The empty owner makes this pointer non-owning: dropping the last copy doesn't delete the
        // canvas, and holding one doesn't keep it alive. With an ordinary shared_ptr the canvas
        // would be deleted behind the service's back.
        return std::shared_ptr<TCanvas>(std::shared_ptr<void>(), &(level.Get<UIScreenService>().*canvas)());
    });
}

} // namespace

void BindUI(Container& app)
{
    app.Bind<UIScreenService>();
    BindCanvas(app, &UIScreenService::Canvas);
    BindCanvas(app, &UIScreenService::CanvasElement);
    BindCanvas(app, &UIScreenService::CanvasOverlay);
    app.BindValue(UIWidgetContainer());
    app.BindValue(ShownToasts());
    app.Bind<ScreensOfScene>().Eager();
    app.Bind<InputBroadcaster>();
    app.Bind<WidgetQueueService>().Eager();
    app.Bind<PlayerReturns>().Eager();

    BindScreen<LoadingScreen>(app);
    BindScreen<SimpleLoadingScreenContainer>(app);
    BindScreen<PopupWindowSystem>(app);
    BindScreen<IconPopupWindowSystem>(app);
    BindScreen<MessageItemWidget>(app);
    BindScreen<WarningWidget>(app);
    BindScreen<MissingLocalizationWidget>(app);

    Behaviour::Link<BlinkView>();
    Behaviour::Link<UIFramerateCounter>();
    Behaviour::Link<IconInstaller>();
    Behaviour::Link<NoGreetings>();

    app.BindValue(IconsConfig());
    // The type is spelled out because deduction would bind the type of LoadSprite itself, not
    // SpriteLoader.
    app.BindValue<SpriteLoader>(LoadSprite);
    app.Bind<IconsService>().Eager();
    BindOptionalStep<IconsService>(app, LoadingPlace::Player, "icons", &IconsService::PreloadIcons);

    BindResourceFactory<BaseInfoPopupWidgetFactory>(app, "BaseInfoPopupWidget");
    app.Bind<StoryInfoPopupWidgetFactory>();
    app.Bind<PopupsQueue>();
    BindPopups(app);
    // The builder is looked up in the container handed to the lambda, not in `app`, because
    // BindPopups can bind a different one for each scene.
    app.Bind<LastingPopups>().From([](Container& level) {
        return std::make_shared<LastingPopups>(LastingPopups{&level.Get<IPopupBuilderService>()});
    });
    app.Bind<Interruptions>();
}

void BindPopups(Container& level)
{
    level.Bind<PopupBuilderService>().As<IPopupBuilderService>();
}

void ShowUI(Container& app, QQuickWindow& window)
{
    auto& screens = app.Get<UIScreenService>();
    screens.ShowIn(window);
    for (auto* canvas : screens.All()) {
        auto& safe = app.Get<Templates>().Create<SafeAreaView>("SafeArea", app);
        // The parent item places the safe area in the canvas for drawing and layout; the QObject
        // parent set next makes the canvas delete it. Neither call does the work of the other.
        safe.setParentItem(canvas);
        safe.setParent(canvas);
        safe.Keep(canvas->Container());
    }
    app.Get<InputBroadcaster>().ListenTo(window);
    if (app.Get<AppSettingsConfig>().EnableFramerateCounter) {
        auto& counter = app.Get<Templates>().Create<UIFramerateCounter>("UIFramerateCounter", app);
        counter.setParentItem(&screens.CanvasOverlay().AboveEverythingContainer());
        // Reads back the parent item set just above, so the two calls can't be swapped.
        counter.setParent(counter.parentItem());
    }
}

} // namespace Code
