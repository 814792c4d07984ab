#include "ui/UIBindings.h"

#include "ui/IconsService.h"
#include "ui/LoadingScreen.h"
#include "ui/ScreenBinding.h"
#include "ui/UIScreenService.h"
#include "ui/popups/PopupBuilderService.h"

namespace Code {

namespace {

template <class TCanvas>
void BindCanvas(Container& app, TCanvas& (UIScreenService::*canvas)())
{
    app.Bind<TCanvas>().From([canvas](Container& level) {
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
    BindScreen<LoadingScreen>(app);

    app.BindValue(IconsConfig());
    app.BindValue<SpriteLoader>(LoadSprite);
    app.Bind<IconsService>().Eager();

    app.Bind<StoredGameObject>().Eager();
    BindResourceFactory<BaseInfoPopupWidgetFactory>(app, "BaseInfoPopupWidget");
    app.Bind<StoryInfoPopupWidgetFactory>();
    app.Bind<PopupBuilderService>().As<IPopupBuilderService>().Eager();
}

} // namespace Code
