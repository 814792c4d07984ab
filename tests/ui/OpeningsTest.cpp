/*
 * Opens and closes loading screens, messages, a toast and a popup hundreds of times and checks
 * that nothing of them stays: no memory, no handler of the language change, no child on the
 * canvases. Memory is counted only under the address sanitizer. Elsewhere Memory returns 0, and
 * only the checks of handlers and children can fail.
 */
#include "ScreenFixture.h"

#include "ui/LoadingScreen.h"
#include "ui/MessageWidgets.h"
#include "ui/PopupWindowSystem.h"
#include "ui/ProgressStrategies.h"
#include "ui/SimpleLoadingScreen.h"
#include "ui/popups/IPopupBuilderService.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

namespace Code {

struct OpeningsTest : ScreenFixture
{
    void OpenAndCloseAll()
    {
        auto& loading = app->Get<LoadingScreen::Factory>().Create(true);
        loading.SetStatusStrategy(std::make_unique<RandomStatusProgressStrategy>(loading.StatusText(), localization));
        loading.SetProgressUpdateStrategy(std::make_unique<PercentageProgressStrategy>(loading.PercentText()));
        auto& waiting = app->Get<SimpleLoadingScreenContainer::Factory>().Create();
        waiting.Show();
        auto& message = app->Get<MessageItemWidget::Factory>().Create("header", "message");
        auto& warning = app->Get<WarningWidget::Factory>().Create();
        auto& toast = app->Get<IconPopupWindowSystem::Factory>().Create("words");
        Forget(toast.LoadIcon("picture"), "OpeningsTest");
        toast.Show(true);
        const auto popup = app->Get<IPopupBuilderService>()
                               .NewPopup("popup")
                               .WithErrorTitle("NetworkFailed.Header")
                               .AddContent("NetworkErrorWidget.Description")
                               .WithCloseButtons()
                               .CreateAndShow();
        loop.Step();
        // The casts give the list one common type, without which it could not be deduced. The
        // popup is closed apart from these, through the handle in its task.
        for (UIElement* element : {static_cast<UIElement*>(&loading), static_cast<UIElement*>(&waiting),
                 static_cast<UIElement*>(&message), static_cast<UIElement*>(&warning), static_cast<UIElement*>(&toast)})
            element->Close();
        popup.Result()->Close();
        loop.Step();
    }
    size_t Memory()
    {
        // Garbage goes first, since collecting it may itself schedule deletions. The next line
        // carries those out, as they would otherwise wait for an event loop and count as leaked.
        engine.collectGarbage();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
#if __has_feature(address_sanitizer)
        return __sanitizer_get_current_allocated_bytes();
#else
        return 0;
#endif
    }
};

TEST_F(OpeningsTest, TwoHundredLeaveNothingBehind)
{
    const auto openOften = [this] {
        for (int opening = 0; opening < 200; ++opening)
            OpenAndCloseAll();
        return Memory();
    };
    const auto before = openOften(); // buffers have grown to what they need
    // The limit is 4000 bytes for 200 openings, so even 20 bytes lost at each one fail the test.
    EXPECT_LT(openOften(), before + 200 * 20);
    // A handler left here would belong to something already closed and would be called at the next
    // change of language.
    EXPECT_FALSE(localization.OnLocaleChanged.HasHandlers());
    EXPECT_TRUE(app->Get<UICanvas>().childItems().isEmpty());
    EXPECT_EQ(app->Get<UICanvasOverlay>().childItems().size(), 1) << "the place above everything";
}

} // namespace Code
