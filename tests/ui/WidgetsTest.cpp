/*
 * Checks what lies over a screen for a while: loading screens, toasts, notices, the queue of
 * greetings, popups and the blackout. The tests make these with factories from the container or
 * with Make, let seconds pass with StepFor, and then read texts, opacity and whether taps are
 * blocked. Several of them close a widget in the middle of its waiting or fading and step on,
 * because what was begun must cope with the widget being gone. Expected times leave room for a
 * frame or two.
 */
#include "ScreenFixture.h"

#include "core/AppSignals.h"
#include "features/in_gallery_only/AssetBundlesDebugger.h"
#include "platform/Progress.h"
#include "platform/SignalBus.h"
#include "ui/debug/FrameRate.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/loading/ProgressStrategies.h"
#include "ui/loading/ScreenBlackout.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/notices/MessageWidgets.h"
#include "ui/notices/MissingLocalizationWidget.h"
#include "ui/parts/BlinkView.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/popups/PopupWindowSystem.h"
#include "ui/screens/ScreenBinding.h"
#include "ui/screens/WidgetQueueService.h"

using namespace testing;

namespace Code {

using WidgetsTest = ScreenFixture;

TEST_F(WidgetsTest, ALoadingScreenShowsProgressInItsStrategysWords)
{
    auto& screen = app->Get<LoadingScreen::Factory>().Create(false);
    EXPECT_EQ(screen.StatusText().Text(), "Зажигаем фонари");
    struct Case
    {
        ProgressContext report;
        QString percent, precise, operation;
    };
    // Percentages are cut and not rounded: 0.999 gives 99%, so 100% appears at the very end. The
    // precise form has two decimals unless the number is whole, and a name made of blanks counts
    // as none.
    const Case cases[] = {
        {0.5f, "50%", "50%", ""},
        {{0.123f, "menu"}, "12%", "12.30%", "Loading: menu"},
        {{0.999f, "  "}, "99%", "99.90%", ""},
        {1.f, "100%", "100%", ""},
    };
    for (const auto& [report, percent, precise, operation] : cases) {
        // Both strategies get the same report on the same screen, so a change of strategy has to
        // take over the labels completely.
        screen.SetProgressUpdateStrategy(std::make_unique<PercentageProgressStrategy>(screen.PercentText()));
        screen.UpdateProgress(report);
        EXPECT_EQ(screen.PercentText().Text(), percent);
        screen.SetProgressUpdateStrategy(
            std::make_unique<OperationProgressStrategy>(screen.PercentText(), screen.OperationText()));
        screen.UpdateProgress(report);
        EXPECT_EQ(screen.PercentText().Text(), precise);
        EXPECT_EQ(screen.OperationText().Text(), operation);
        // The bar gets the exact value, whatever the words make of it.
        EXPECT_FLOAT_EQ(screen.property("progress").toFloat(), report.Value);
    }
}

// However much has failed meanwhile.
TEST_F(WidgetsTest, ALoadingScreenTellsWhenNothingHasComeForLongAndWhenItAllTakesLong)
{
    // Answers come every 5 s. Without one the screen is slow after 8 s; one at 5 s moves that to 5
    // + 8 = 13 s; with ten there are never 8 s of silence, and the limit of 20 s for the whole
    // applies.
    for (const auto& [arrivals, slowAfter] : {std::pair(0, 8s), {1, 13s}, {10, 20s}}) {
        Event<QString> answered;
        auto& screen = app->Get<LoadingScreen::Factory>().Create(false);
        screen.MoveWithEach(answered);
        const auto start = loop.RealTime();
        int come = 0;
        // The limit of 30 s ends the loop if the screen doesn't become slow at all.
        while (!screen.property("isSlow").toBool() && loop.RealTime() - start < 30s) {
            loop.Step();
            if (come < arrivals && loop.RealTime() - start >= 5s * (come + 1))
                answered(""), ++come;
            // Progress is reported in every frame and must not count as a sign of life, or the
            // first case would not be slow after 8 s.
            screen.UpdateProgress(0.01F); // a step that has failed
        }
        EXPECT_NEAR((loop.RealTime() - start).count(), Seconds(slowAfter).count(), 0.1);
        // The screen goes before the event it listens to, which ends with this round.
        screen.Close();
        loop.Step();
    }
}

TEST_F(WidgetsTest, HintsFollowEachOtherUntilTheScreenGoes)
{
    auto& screen = app->Get<LoadingScreen::Factory>().Create(false);
    auto& text = screen.StatusText();
    screen.SetStatusStrategy(std::make_unique<RandomStatusProgressStrategy>(text, localization));
    std::set<QString> hints{text.Text()};
    StepFor(2.5s);
    // The dots are added to the same hint while it stands, so the text without them is still the
    // first one.
    EXPECT_EQ(text.Text(), *hints.begin() + "...");
    for (int hint = 1; hint < 15; ++hint) {
        StepFor(3.2s);
        // Takes off the three dots, so that a hint is compared by its words. The first hint and 14
        // more have to be 15 different ones, so none comes twice in that time.
        hints.insert(text.Text().chopped(3));
    }
    EXPECT_EQ(hints.size(), 15u);
    screen.Close();
    // Steps on after closing, when the next hint would have been due but its label is gone.
    StepFor(5s);
}

TEST_F(WidgetsTest, AnyOpenLoadingScreenCounts)
{
    auto& factory = app->Get<LoadingScreen::Factory>();
    EXPECT_FALSE(LoadingScreen::IsCreated());
    factory.Create(false);
    // The older screen goes after the newer one has come, so IsCreated can't be a flag that each
    // screen clears as it leaves.
    auto& newer = factory.Create(false);
    loop.Step();
    EXPECT_TRUE(LoadingScreen::IsCreated()) << "the older one has gone, the newer hasn't";
    newer.Close();
    loop.Step();
    EXPECT_FALSE(LoadingScreen::IsCreated());
}

TEST_F(WidgetsTest, TheSmallLoadingScreenBlocksAtOnceAndShowsItselfAfterASecond)
{
    auto& screen = static_cast<SimpleLoadingScreen&>(Make("SimpleLoadingScreen {}"));
    auto& group = *screen.findChild<CanvasGroup*>();
    // Reaches the turning item through the template's own properties, as it has no name to look
    // for.
    auto& ring = *screen.property("_iconRotator").value<Rotator*>()->property("_rectTransform").value<QQuickItem*>();
    // Compares the rotation before and after one frame, so each call lets a frame pass.
    const auto turns = [&] {
        const auto before = ring.rotation();
        loop.Step();
        return ring.rotation() != before;
    };
    EXPECT_FALSE(group.BlocksTaps());
    {
        // Shows the screen for as long as it lives; the end of the block hides it again.
        const LoadingCover cover(screen);
        EXPECT_TRUE(group.BlocksTaps());
        StepFor(0.5s);
        screen.Show();
        StepFor(0.9s);
        // 1.4 s have passed since the first call but 0.9 s since the second, so the sign still
        // waits for its second to be over.
        EXPECT_EQ(group.Alpha(), 0) << "the wait for the sign began anew";
        EXPECT_FALSE(turns());
        StepFor(0.7s);
        EXPECT_EQ(group.Alpha(), 1);
        EXPECT_TRUE(turns());
        StepFor(15s);
        EXPECT_FALSE(turns()) << "a long wait costs nothing";
        StepFor(7s);
        // After a long wait the ring has stopped; being shown again sets it turning anew.
        screen.Show();
        StepFor(1.1s);
        EXPECT_TRUE(turns());
    }
    // Taps pass again at once, while the fade still runs and the ring turns until it is over.
    EXPECT_FALSE(group.BlocksTaps());
    StepFor(0.3s);
    EXPECT_TRUE(turns());
    StepFor(0.3s);
    EXPECT_EQ(group.Alpha(), 0);
    EXPECT_FALSE(turns());

    auto& container = app->Get<SimpleLoadingScreenContainer::Factory>().Create();
    container.Show();
    // Closes halfway through the one-second wait, then steps past it: the sign that was due must
    // not reach for the closed screen.
    StepFor(0.5s);
    container.Close();
    StepFor(2s);
}

TEST_F(WidgetsTest, AToastComesStaysForItsTimeAndGoes)
{
    loop.SetTimeScale(0.5); // only the fades are in game time
    Code::Ref<PopupWindowSystem> toast = &app->Get<PopupWindowSystem::Factory>().Create("copied");
    int hidden = 0;
    const auto hearing = toast->HiddenEvent.Subscribe([&] { ++hidden; });
    toast->SetTimer(2);
    toast->Show(true);
    // The timer of 2 s runs in real time despite the halved time scale, so after 1.9 s the toast
    // is fully there and a second later it has gone.
    StepFor(1.9s);
    EXPECT_EQ(toast->findChild<CanvasGroup*>()->Alpha(), 1);
    EXPECT_TRUE(toast->IsVisible());
    StepFor(1s);
    EXPECT_EQ(hidden, 1);
    EXPECT_FALSE(toast);
}

TEST_F(WidgetsTest, AToastMovedIntoAScreenGoesWithIt)
{
    auto& screen = app->Get<SimpleLoadingScreenContainer::Factory>().Create();
    Code::Ref<PopupWindowSystem> toast = &app->Get<PopupWindowSystem::Factory>().Create("copied");
    // The new visual parent is enough: when the screen closes, the toast goes in the same frame,
    // long before its own time is up.
    toast->setParentItem(&screen);
    toast->Show(true);
    screen.Close();
    loop.Step();
    EXPECT_FALSE(toast);
}

// In a story, whose own notices come one below the other.
TEST_F(WidgetsTest, AToastForAllGivesWayToThoseThatHaveAPlace)
{
    auto& toasts = app->Get<PopupWindowSystem::Factory>();
    auto& forAll = toasts.Create("no connection");
    forAll.Show(true);
    StepFor(0.5s);
    const double place = forAll.y();
    auto& story = Make("Item { y: 24 }");
    std::vector<PopupWindowSystem*> own;
    for (const char* text : {"Vera is pleased", "Lev isn't"}) {
        auto& toast = toasts.Create(text);
        toast.setParentItem(&story);
        // Puts each toast 10 below the one before it, which needs the height that the earlier
        // toast already has.
        toast.setY(own.empty() ? 0 : own.back()->y() + own.back()->height() + 10);
        toast.SetTimer(2);
        toast.Show(true);
        own.push_back(&toast);
    }
    StepFor(0.5s);
    // The toasts have different parents, so their rectangles are compared in the coordinates of
    // the scene.
    const auto placeOf = [](const QQuickItem& toast) { return toast.mapRectToScene(toast.boundingRect()); };
    for (const auto* toast : own)
        EXPECT_FALSE(placeOf(*toast).intersects(placeOf(forAll)));
    // Long enough for the story's toasts, which stay 2 s, to go; the one for all is still open and
    // moves back.
    StepFor(3s);
    EXPECT_EQ(forAll.y(), place) << "where it stood before";
}

TEST_F(WidgetsTest, NoticesOfMissingTranslationsAreKnownWhileTheyAreOpen)
{
    // A reference to the list itself and not a copy, so it follows each opening and closing.
    const auto& open = app->Get<UIWidgetContainer>();
    auto& factory = app->Get<MissingLocalizationWidget::Factory>();
    auto& first = factory.Create("en");
    auto& second = factory.Create("tr");
    EXPECT_THAT(open, ElementsAre(Ref<UIWidget>(&first), Ref<UIWidget>(&second)));
    first.Close();
    loop.Step();
    EXPECT_THAT(open, ElementsAre(Ref<UIWidget>(&second)));
}

TEST_F(WidgetsTest, AStopwatchTellsWhatPassedBetweenItsButtons)
{
    BindScreen<AssetBundlesDebugger>(*app);
    auto& factory = app->Get<AssetBundlesDebugger::Factory>();
    auto& watch = factory.Create();
    // A second one doesn't take the first one's place: Instance still gives the one that came
    // first.
    factory.Create();
    EXPECT_EQ(AssetBundlesDebugger::Instance(), &watch);
    watch.findChild<Button*>("start")->Click();
    StepFor(1.5s);
    watch.findChild<Button*>("stop")->Click();
    // The second after the stop must not be counted, so the result stays at 1.5.
    StepFor(1s);
    const auto told = watch.findChild<Label*>()->Text().split(' ');
    EXPECT_NEAR(told[0].toDouble(), 1.5, 0.02);
    EXPECT_EQ(told[1], "sec");
}

TEST_F(WidgetsTest, GreetingsComeInTheirOrderOnceTheMenuIsOpen)
{
    // These types merely serve as keys by which the queue tells its entries apart.
    struct First : MessageItemWidget
    {
    };
    struct Second : MessageItemWidget
    {
    };
    struct Third : MessageItemWidget
    {
    };
    auto& queue = app->Get<WidgetQueueService>();
    auto& messages = app->Get<MessageItemWidget::Factory>();
    auto& menu = app->Get<UICanvas>();
    // Returns a function that makes the widget when its turn comes. The name is captured by copy,
    // since the parameter is gone by then.
    const auto greeting = [&](const QString& name) {
        return [&, name]() -> UIWidget& {
            auto& widget = messages.Create(name, name);
            widget.setObjectName(name);
            return widget;
        };
    };
    queue.EnqueueAndRun<First>(greeting("newbie"), WidgetQueuePriority::PopupPriority);
    queue.EnqueueAndRun<Second>(greeting("bonus"), WidgetQueuePriority::BonusPopupPriority);
    // The key Second is already waiting, so this one is dropped. With 100 it would otherwise have
    // come first, as higher numbers go before lower ones.
    queue.EnqueueAndRun<Second>(greeting("refused"), 100);
    // Fails when its turn comes, just before the bonus, and has to be passed over.
    queue.Enqueue<Third>([]() -> Task<UIWidget*> { throw std::runtime_error("not today"); }, 20);
    loop.Step();
    // Nothing is shown until the signal tells that the menu is open.
    EXPECT_EQ(Shown(menu), QStringList());
    EXPECT_TRUE(queue.HasEnqueued<Third>());

    signals_.Fire(OpenMainMenuSignal());
    loop.Step();
    EXPECT_EQ(Shown(menu), QStringList("bonus")) << "the failed one before it blocks nothing";
    EXPECT_FALSE(queue.HasEnqueued<Third>());
    // An entry leaves the queue when it is started, so the bonus no longer counts as waiting
    // although it is on the screen.
    EXPECT_FALSE(queue.HasEnqueued<Second>());

    queue.EnqueueAndRun<Third>(greeting("again"), 0);
    // The queue has to notice that the widget has vanished even though no closing was told.
    qobject_cast<UIElement*>(menu.Container().childItems().at(0))->Destroy(); // vanishes without Close
    StepFor(0.1s);
    EXPECT_EQ(Shown(menu), QStringList("newbie"));
    // After Reset the queue waits for the menu to open again but keeps its entries: closing
    // "newbie" brings nothing, and the next signal brings "again".
    queue.Reset();
    qobject_cast<UIElement*>(menu.Container().childItems().at(0))->Close();
    StepFor(0.1s);
    EXPECT_EQ(Shown(menu), QStringList());
    signals_.Fire(OpenMainMenuSignal());
    loop.Step();
    EXPECT_EQ(Shown(menu), QStringList("again"));
}

TEST_F(WidgetsTest, APopupGreetsUntilItIsClosed)
{
    auto& queue = app->Get<WidgetQueueService>();
    auto& popups = app->Get<IPopupBuilderService>();
    const auto notice = [&] { return popups.NewAnimatedPopup("").AddContent("Button.Close").CreateAndShow(); };
    bool hasNextCome = false;
    queue.EnqueueAndRun<WidgetsTest>(notice, WidgetQueuePriority::PopupPriority);
    queue.EnqueueAndRun<MessageItemWidget>(
        [&]() -> UIWidget& {
            hasNextCome = true;
            return app->Get<MessageItemWidget::Factory>().Create("", "");
        },
        0);
    signals_.Fire(OpenMainMenuSignal());
    StepFor(1s);
    // Stops the test here if nothing is shown, since the pointer is used below.
    ASSERT_TRUE(queue.Shown());
    // The message has priority 0 and waits until the popup is closed, not just until it has been
    // shown.
    EXPECT_FALSE(hasNextCome);
    queue.Shown()->Close();
    StepFor(1s);
    EXPECT_TRUE(hasNextCome);
}

TEST_F(WidgetsTest, ABlackoutFinishesOneFadeBeforeTheNext)
{
    auto& blackout = static_cast<ScreenBlackout&>(Make("ScreenBlackout {}"));
    auto& group = *blackout.findChild<CanvasGroup*>();
    QStringList told;
    const auto tell = [&](const char* what) { return [&told, what] { told << what; }; };
    blackout.SetVisibility(true, tell("black"));
    EXPECT_TRUE(group.BlocksTaps());
    // Asked for while the first fade still runs, so it waits for it; "black" has to be told before
    // "clear".
    blackout.ChangeVisibility(0, 0s, 0s, false, tell("clear"));
    StepFor(0.5s);
    blackout.ChangeVisibility(1, 5s, 5s, false, tell("replaced"));
    // One request at a time can wait. This one takes the place of the one before it, whose
    // "replaced" is never told.
    blackout.ChangeVisibility(1, 5s, 5s, false, tell("black again"));
    StepFor(1s);
    EXPECT_EQ(told, QStringList({"black", "clear"}));
    StepFor(1s);
    EXPECT_NEAR(group.Alpha(), 1, 0.01);
    EXPECT_TRUE(group.BlocksTaps());
    EXPECT_EQ(told.last(), "black again");

    blackout.ChangeVisibility(0, 0s, 0s, false, tell("never"));
    StepFor(0.2s);
    // A forced change doesn't wait: it breaks off the fade that is running, and that one's
    // callback is dropped.
    blackout.ChangeVisibility(1, 0s, 0s, true, tell("forced"));
    StepFor(2s);
    // The first three entries are known from above, so just what came after them is compared.
    EXPECT_EQ(told.mid(3), QStringList("forced"));
    const auto fade = blackout.DoFade(0, 100ms, 100ms, 300ms);
    StepFor(0.6s);
    EXPECT_TRUE(fade.IsDone());
    EXPECT_EQ(group.Alpha(), 0);
    EXPECT_FALSE(group.BlocksTaps());

    const auto darkening = blackout.Darken();
    // Overtakes the darkening before it is complete; its task has to finish all the same.
    const auto lighting = blackout.DoFade(0, 0s, 500ms, 2s);
    StepFor(4s);
    EXPECT_TRUE(darkening.IsDone()) << "whoever waits for the dark waits for ever";
}

} // namespace Code
