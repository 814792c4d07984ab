/*
 * Builds popups through the game's own service and looks at what reaches the overlay: active
 * popups, their texts and buttons, and the darkness behind them. Popups come one at a time, so a
 * later one appears only after the earlier one is closed and frames have passed. Tests act as the
 * player through Press and as the caller through the task's result.
 */
#include "ScreenFixture.h"

#include "platform/Log.h"
#include "ui/popups/PopupBuilderService.h"
#include "ui/popups/StoryInfoPopupWidgetFactory.h"

#include <QClipboard>
#include <QGuiApplication>

using namespace testing;

namespace Code {

struct PopupTest : ScreenFixture
{
    // Other children of the container and popups that are no longer active are left out. A hidden
    // popup still counts as active.
    std::vector<BaseInfoPopupWidget*> Popups()
    {
        std::vector<BaseInfoPopupWidget*> popups;
        for (auto* item : overlay.Container().childItems())
            if (auto* popup = qobject_cast<BaseInfoPopupWidget*>(item); popup && popup->IsActive())
                popups.push_back(popup);
        return popups;
    }
    // The strongest blackout among the active popups, or 0 without any. While one popup at 0.4
    // gives way to another at 1, the answer is 1.
    double Darkness()
    {
        double darkness = 0;
        for (auto* popup : Popups())
            darkness = std::max(darkness, popup->GetAnimationParams().BlackoutCanvasGroup.Alpha());
        return darkness;
    }
    void Press(const QString& entry)
    {
        // Throws if no popup is active, so a test must first let one appear.
        auto* button = Popups().at(0)->TryGetButton(entry);
        ASSERT_TRUE(button) << entry.toStdString();
        // The inner button is clicked directly, without a mouse event, so position and covering
        // items play no part.
        button->property("_button").value<Button*>()->Click();
    }
    // Collects the labels depth first, in the order of the child items, without hidden or empty
    // ones. The order in the list is therefore that of the item tree, not one measured on the
    // screen.
    QStringList Texts(QQuickItem& root)
    {
        QStringList texts;
        for (auto* item : root.childItems()) {
            if (auto* label = qobject_cast<Label*>(item); label && label->isVisible() && !label->Text().isEmpty())
                texts << label->Text();
            texts += Texts(*item);
        }
        return texts;
    }

    UICanvasOverlay& overlay = app->Get<UICanvasOverlay>();
    IPopupBuilderService& service = app->Get<IPopupBuilderService>();
};

TEST_F(PopupTest, ThreeAtOnceComeOneAfterAnotherUnderOneSteadyBlackout)
{
    QStringList shown;
    std::vector<Task<PopupBuilder::Popup>> tasks;
    // All three are requested before any frame runs, so the second and third have to wait. OnClose
    // copies the name, because the loop's variable is gone by the time a popup closes.
    for (const QString name : {"first", "second", "third"})
        tasks.push_back(service.NewAnimatedPopup(name)
                .WithTitle(ToConstantLocalizedString(name))
                .WithCloseButtons()
                .OnClose([&shown, name](auto&) { shown << name; })
                .CreateAndShow());
    StepFor(1s);
    for (int closed = 0; closed < 3; ++closed) {
        ASSERT_EQ(Popups().size(), 1u);
        EXPECT_EQ(Darkness(), 1);
        Press("Button.Close");
        for (int frame = 0; frame < 60; ++frame) {
            loop.Step();
            // Another popup follows the first two, so no frame may be lighter. After the third the
            // blackout is free to fade.
            if (closed < 2)
                ASSERT_EQ(Darkness(), 1) << "frame " << frame << " after popup " << closed;
        }
    }
    EXPECT_EQ(shown, QStringList({"first", "second", "third"}));
    EXPECT_TRUE(Popups().empty());
}

TEST_F(PopupTest, AfterALightOneTheScreenDarkensSoftly)
{
    const auto light = service.NewAnimatedPopup("light").WithoutBlackout().CreateAndShow();
    const auto dark = service.NewAnimatedPopup("dark").CreateAndShow();
    StepFor(1s);
    // The light popup has no blackout and the dark one still waits behind it.
    EXPECT_EQ(Darkness(), 0);
    light.Result()->Close();
    double before = 0;
    // The step of the loop keeps the last darkness for comparison. With less than 0.2 gained in a
    // frame, going from 0 to 1 takes at least six frames.
    for (int frame = 0; frame < 60; ++frame, before = Darkness()) {
        loop.Step();
        ASSERT_LT(Darkness() - before, 0.2) << "frame " << frame;
    }
    EXPECT_EQ(before, 1);
}

TEST_F(PopupTest, ItIsLaidOutByItsDescriptionClosingButtonsLast)
{
    // The closing button is requested first and yet expected last in the texts below.
    auto builder = service.NewPopup("layout")
                       .WithCloseButtons("Button.Close", false)
                       .WithErrorTitle("NetworkFailed.Header")
                       .AddContent("")
                       .AddContent(ToConstantLocalizedString("body"))
                       .AddUidContent("12345");
    const auto popup = AddCopyUidButton(builder, "12345").CreateAndShow();
    auto& shown = *Popups().at(0);
    EXPECT_EQ(Texts(shown), QStringList({"Нет связи", "body", "UID: 12345", "Скопировать номер", "Закрыть"}));
    EXPECT_TRUE(shown.property("hasErrorTitle").toBool());
    EXPECT_FALSE(shown.property("hasTopCloseButton").toBool());

    localization.ChangeLocale({"en", {}});
    QMetaObject::invokeMethod(&shown.GetAnimationParams().ButtonsRoot, "forceLayout"); // there is no window to do it
    // Buttons are found by their entry, not by their title, so the change of language does not
    // matter here.
    Press("CopyUID");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "12345");
    EXPECT_THAT(Texts(shown), Contains(localization.Tables().find("UIDCopied")));
    // Pressing gives the button a new entry along with its new title, so from now on it is found
    // as "UIDCopied" only.
    EXPECT_FALSE(shown.TryGetButton("CopyUID"));
    EXPECT_EQ(shown.TryGetButton("UIDCopied")->property("leftIcon"), "check");
    EXPECT_EQ(shown.TryGetButton("UIDCopied")->property("kind"), "raised") << "it leads nowhere";
}

TEST_F(PopupTest, APriceIsShownAlsoWithoutItsIcon)
{
    // This service was never given a configuration or asked to load, so there is no donut to show
    // beside the price.
    const IconsService notLoaded;
    PopupButtonBuilder buy;
    buy.WithTitle("PurchaseError.Buy").WithCurrency(PopupCurrencyIconType::Donut, "50");
    auto& button = static_cast<PopupButton&>(Make("PopupGameButton {}"));
    button.SetUp(notLoaded, localization, buy.Desc);
    EXPECT_THAT(Texts(button), Contains("50"));
    EXPECT_EQ(button.property("kind"), "glaze");
}

TEST_F(PopupTest, PressesCountOnlyUntilItGoesAndClosingHappensOnce)
{
    // The buy button hides the popup and does not close it, so OnClose must stay silent until
    // Close is called.
    int bought = 0, closed = 0;
    auto popup = service.NewAnimatedPopup("buy")
                     .AddPrimaryButton("buy",
                         [&](IInfoPopupWidget& popup) {
                             ++bought;
                             Forget(popup.Hide());
                         })
                     .WithCloseButtons()
                     .OnClose([&](auto&) {
                         ++closed;
                         // The exception must not break the closing: the waiting task still ends
                         // and the popup still goes away.
                         throw std::runtime_error("the caller's fault");
                     })
                     .CreateAndShow();
    StepFor(0.3s); // still coming
    // The first press starts the hiding. The other two fall on a popup that is already leaving and
    // must do nothing, so bought stays 1 and closed stays 0.
    Press("buy");
    Press("buy");
    Press("Button.Close");
    StepFor(1s);
    EXPECT_EQ(bought, 1);
    EXPECT_EQ(closed, 0);
    // This handle does not keep the popup alive: it turns empty when the popup is gone, as the
    // last check of the test shows.
    const auto hidden = popup.Result();
    EXPECT_FALSE(hidden->IsShown());
    EXPECT_FALSE(Popups().at(0)->GetAnimationParams().BodyCanvasGroup.BlocksTaps());

    Forget(hidden->Show());
    StepFor(1s);
    Press("buy");
    StepFor(0.1s);
    EXPECT_EQ(bought, 2) << "it was shown again";

    // Taken before the closing, so that there is still something to wait for. The two calls of
    // Close count as one.
    const auto waiting = hidden->WaitForClose();
    hidden->Close();
    hidden->Close();
    loop.Step();
    EXPECT_TRUE(waiting.IsDone());
    StepFor(1s);
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(hidden);
}

TEST_F(PopupTest, TakesNoTapsThatFellBeforeItCouldBeRead)
{
    const auto popup = service.NewAnimatedPopup("slow").WithCloseButtons().CreateAndShow();
    const auto& close = *Popups().at(0)->TryGetButton("Button.Close");
    // Two seconds pass here, but in only two frames, and the button stays disabled. Time alone is
    // not enough: the next ordinary frame enables it.
    for (int longFrames = 0; longFrames < 2; ++longFrames) {
        loop.Step(1s);
        EXPECT_FALSE(close.isEnabled());
    }
    loop.Step();
    EXPECT_TRUE(close.isEnabled());
}

TEST_F(PopupTest, NothingBlocksTheQueue)
{
    // A queue of the test's own, filled directly, so that factories may fail and entries may be
    // stopped at chosen moments.
    PopupsQueue queue;
    auto& popups = app->Get<BaseInfoPopupWidgetFactory>();
    const InfoPopupFactory good = [&]() -> BaseInfoPopupWidget& { return popups.Create(); };
    const InfoPopupFactory bad = []() -> BaseInfoPopupWidget& { throw std::runtime_error("no template"); };
    // With once, a request is dropped while another with the same slag waits. Without it the
    // request is queued anyway.
    const auto add = [&](const char* slag, InfoPopupFactory factory, bool once = true, std::stop_token stop = {}) {
        return queue.AddPopupToQueueWaitForCreation(
            std::make_shared<InfoPopupDesc>(slag), std::move(factory), once, stop);
    };
    std::stop_source early, late;
    // Nothing is shown yet, so the factory runs and throws at once. The entry is then gone, which
    // is why "failed" can be added again below.
    const auto failed = add("failed", bad);
    EXPECT_THROW(failed.Result(), std::runtime_error);
    const auto first = add("first", good);
    const auto failedLater = add("failed", bad);
    const auto cancelled = add("cancelled", good, true, early.get_token());
    const auto handled = add("handled", good, true, late.get_token());
    const auto last = add("last", good);
    const auto dropped = add("last", good);
    const auto again = add("last", good, false);
    EXPECT_FALSE(dropped.Result()) << "another of its kind waits";
    // Stopping an entry that still waits ends its task at once with an empty result, and the
    // others keep waiting.
    early.request_stop();
    EXPECT_FALSE(cancelled.Result());
    EXPECT_FALSE(last.IsDone());

    // Closing the first moves the queue on. The failing factory reports to its own caller, the
    // cancelled entry is passed over, and "handled" gets its turn.
    first.Result()->Close();
    EXPECT_THROW(failedLater.Result(), std::runtime_error);
    loop.Step();
    // This stop comes after the popup was made, so its task still holds a popup that can be
    // closed.
    late.request_stop();
    EXPECT_TRUE(handled.IsDone());
    handled.Result()->Close();
    last.Result()->Close();
    StepFor(0.1s);
    EXPECT_TRUE(again.Result());
    again.Result()->Close();
    loop.Step();
    EXPECT_TRUE(Popups().empty());
}

TEST_F(PopupTest, APopupWhoseCreatorLeftTakesTheBlackoutAway)
{
    std::stop_source stop;
    const auto first = service.NewAnimatedPopup("first").CreateAndShow();
    const auto second = service.NewAnimatedPopup("second").CreateAndShow(stop.get_token());
    StepFor(1s);
    // The first popup hands its blackout to the second, so that one must fade it out when it is
    // stopped. It is still partly dark after 0.4 seconds and gone a second later.
    first.Result()->Close();
    loop.Step();
    stop.request_stop(); // the blackout has already been left to it
    StepFor(0.4s);
    EXPECT_GT(Darkness(), 0) << "it fades";
    StepFor(1s);
    EXPECT_TRUE(Popups().empty());
    EXPECT_FALSE(second.Result());
}

TEST_F(PopupTest, AStoryMayBringItsOwnTemplate)
{
    auto& templates = app->Get<StoryInfoPopupWidgetFactory>();
    templates.UseTemplate("StoryPopup");
    // The builder takes the template in use at this moment. Resetting it on the next line must not
    // affect this story.
    auto story = service.NewStoryPopup("story");
    templates.UseTemplate({});
    const auto names = [&](PopupBuilder builder) {
        Forget(builder.CreateAndShow());
        const auto name = Popups().at(0)->objectName();
        // The name is copied before closing, and the step clears the way, so that the next popup
        // does not queue behind this one.
        Popups().at(0)->Close();
        loop.Step();
        return name;
    };
    EXPECT_EQ(names(story), "storyPopup") << "as it was when the popup was described";
    EXPECT_EQ(names(service.NewStoryPopup("story")), "popup");
    EXPECT_EQ(names(service.NewPopup("menu")), "popup");
}

} // namespace Code
