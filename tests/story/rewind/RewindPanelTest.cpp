/*
 * Drives the rewind panel through its QML view against the app's own rewind service and a fake
 * subscription. Open binds the services and the chapter before it makes the view, and records what
 * the service announces, so a test can press speeds and compare the order of starts and stops.
 */
#include "story/menu_bar/StoryMenuBindings.h"
#include "story/rewind/RewindPanelView.h"
#include "tests/save/SaveWorld.h"
#include "tests/story/widgets/StoryWidgetsFixture.h"

using namespace testing;

namespace Code {

struct RewindPanelTest : StoryWidgetsFixture
{
    FakeSubscriptions subscriptions;
    std::vector<bool> told;
    Subscription listening;

    RewindPanelView& Open(int chapter)
    {
        BindStoryMenu(*app);
        app->BindInstance<FakeSubscriptions, ISubscriptionsService>(subscriptions);
        SetChapter(
            open, std::make_shared<ChapterModel>(ChapterDto{.id = 10, .order = chapter, .enabled = true}, nullptr));
        listening = app->Get<StoryRewindService>().OnRewindSetActive.Subscribe([this](bool on) { told.push_back(on); });
        auto& panel = dynamic_cast<RewindPanelView&>(Make("RewindPanelView { width: 1080; height: 1920 }"));
        panel.Open();
        return panel;
    }
};

TEST_F(RewindPanelTest, AfterTheFirstChapterItIsForSubscribersOnly)
{
    auto& panel = Open(2);
    EXPECT_FALSE(panel.IsPanelShown());
    EXPECT_TRUE(screen.IsHeld());
    EXPECT_EQ(ClosePopups(), 1) << "the offer";
    EXPECT_FALSE(screen.IsHeld());

    subscriptions.isActive = true;
    panel.Open();
    EXPECT_TRUE(panel.IsPanelShown());
    panel.press(2);
    subscriptions.isActive = false;
    EXPECT_FALSE(panel.IsPanelShown());
    // One press made the start; the stop came without any press.
    EXPECT_THAT(told, ElementsAre(true, false));
}

TEST_F(RewindPanelTest, AnotherSpeedTakesOverAndTheSameOneStops)
{
    auto& panel = Open(1);
    EXPECT_TRUE(panel.IsPanelShown());
    panel.press(1);
    panel.press(3);
    // Going from speed 1 to speed 3 is announced as a stop and a new start, so two presses give
    // three entries.
    EXPECT_THAT(told, ElementsAre(true, false, true));
    EXPECT_TRUE(app->Get<StoryRewindService>().IsSkippingAnimationInRewind());
    // Hiding the panel leaves the rewind running; pressing the running speed again ends it.
    panel.Hide();
    EXPECT_TRUE(app->Get<StoryRewindService>().IsRewindActive());
    panel.press(3);
    EXPECT_FALSE(app->Get<StoryRewindService>().IsRewindActive());
}

} // namespace Code
