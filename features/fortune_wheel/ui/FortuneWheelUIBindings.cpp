/*
 * Links the behaviours that the wheel's QML uses, and binds its screens and the factory that opens
 * it.
 */
#include "features/fortune_wheel/ui/FortuneWheelUIBindings.h"

#include "features/fortune_wheel/ui/FortuneWheelWidget.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

void BindFortuneWheelUI(Container& application)
{
    Behaviour::Link<FortuneWheelAnimator>();
    Behaviour::Link<FortuneOutfitView>();
    Behaviour::Link<FortuneRewardWidget>();
    Behaviour::Link<FortuneRageBarView>();
    BindScreen<FortuneIntermediatePrize>(application);
    BindScreen<FortuneWheelWidget>(application);
    application.Bind<FortuneWheelViewFactory>().From([](Container& level) {
        // The inner lambda holds this factory by reference, so the level's factory must outlive
        // the one returned. A wheel is created only when that is called.
        auto& factory = level.Get<FortuneWheelWidget::Factory>();
        return std::make_shared<FortuneWheelViewFactory>(
            [&factory]() -> IFortuneWheelView& { return factory.Create(); });
    });
}

} // namespace Code
