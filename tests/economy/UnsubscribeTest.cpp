/*
 * Checks how a subscription is cancelled, from the click on the button to the last message, with
 * fakes for the service, the addresses and the browser. A test says where the subscription was
 * bought, agrees to the question and compares the names of what is left on the canvas. For a
 * phone's store the outcome depends on AppLife, which tells the manager that the player is back.
 * Everything is bound before the manager is made.
 */
#include "core/ServerAddresses.h"
#include "economy/subscriptions/SubscriptionPages.h"
#include "economy/subscriptions/UnsubscribeManager.h"
#include "platform/AppLife.h"
#include "platform/Button.h"
#include "tests/support/FakeServer.h"
#include "tests/support/FakeSubscriptions.h"
#include "tests/support/PlayersBrowser.h"
#include "tests/ui/ScreenFixture.h"
#include "ui/screens/ScreenBinding.h"

using namespace testing;

namespace Code {

struct UnsubscribeTest : ScreenFixture
{
    UnsubscribeTest()
    {
        app->BindInstance<FakeSubscriptions, ISubscriptionsService>(subscriptions);
        app->BindInstance<FakeAddresses, IAppServerService>(addresses);
        app->BindInstance(life);
        app->BindValue(ServerAddresses());
        app->Bind<SubscriptionPages>();
        BindScreen<WebBrowserScreen>(*app);
        BindScreen<UnsubscribeConfWidget>(*app);
        BindScreen<SubscribeConfWidget>(*app);
        BindScreen<UnsubscribeCompliteWidget>(*app);
        Behaviour::Link<UnsubscribeManager>();
        subscriptions.isActive = true;
        subscriptions.info.LastActiveSubscription = SubscribeResponseData{.product_id = "premium_30"};
        manager = dynamic_cast<UnsubscribeManager*>(
            &Make("UnsubscribeManager { _loadingScreen: cover; SimpleLoadingScreen { id: cover } }"));
    }
    // Lets a second pass first, so that what is opening or closing has finished before the names
    // are taken.
    QStringList Shown()
    {
        StepFor(1s);
        return ScreenFixture::Shown(app->Get<UICanvas>());
    }
    // The newest popup is the last child. Something must be open, since an empty list has no last
    // item.
    UIElement& Open() { return *dynamic_cast<UIElement*>(app->Get<UICanvas>().Container().childItems().last()); }
    void Agree()
    {
        manager->OnClickButton();
        // One step lets the question appear; its button can't be found before.
        loop.Step();
        Open().findChild<Button*>("continue")->Click();
    }

    FakeSubscriptions subscriptions;
    FakeAddresses addresses;
    AppLife life;
    PlayersBrowser browser;
    UnsubscribeManager* manager = nullptr;
};

TEST_F(UnsubscribeTest, OnlyTheServersWordCounts)
{
    auto& info = subscriptions.info;
    info.PurchaseSource = StorePpurchase::OnlineStore;
    subscriptions.onCancel = [] { return RequestProcessStatus::Error; };
    Agree();
    EXPECT_THAT(Shown(), ElementsAre("warning"));
    // The warning has to go, or it would still be listed beside the final message below.
    Open().Close();

    // The flag changes only within the cancellation, as it would on the server, so the message
    // can't come from an earlier state.
    subscriptions.onCancel = [&] {
        info.IsCanceledForOnlineStore = true;
        return RequestProcessStatus::Completed;
    };
    Agree();
    EXPECT_THAT(Shown(), ElementsAre("UnsubscribeCompliteWidget"));
}

TEST_F(UnsubscribeTest, APhonesStoreIsVisitedAndThePlayerAwaited)
{
    auto& info = subscriptions.info;
    info.PurchaseSource = StorePpurchase::GooglePlay;
    Agree();
    // A minute away causes no reading; only the returning focus does, and exactly one.
    StepFor(60s);
    EXPECT_EQ(subscriptions.readings, 0);
    life.FocusChanged(true); // without having cancelled
    EXPECT_THAT(Shown(), IsEmpty());
    EXPECT_EQ(subscriptions.readings, 1);

    Agree();
    info.IsCanceled = true;
    life.FocusChanged(true);
    EXPECT_THAT(Shown(), ElementsAre("UnsubscribeCompliteWidget"));
}

TEST_F(UnsubscribeTest, AQuestionThatHasBecomeIdleGoes)
{
    subscriptions.info.PurchaseSource = StorePpurchase::OnlineStore;
    // The first change is announced by an event. The second isn't, so the open question has to
    // notice by itself that nothing is active any more.
    const std::function<void()> elsewhere[] = {
        [this] {
            subscriptions.info.IsCanceledForOnlineStore = true;
            subscriptions.LoadDataCompleted(false);
        },
        [this] { subscriptions.isActive = false; },
    };
    for (const auto& change : elsewhere) {
        manager->OnClickButton();
        EXPECT_THAT(Shown(), SizeIs(1));
        change();
        EXPECT_THAT(Shown(), IsEmpty());
    }
}

TEST_F(UnsubscribeTest, WhoLeavesIsNotFollowed)
{
    subscriptions.info.PurchaseSource = StorePpurchase::AppStore;
    manager->OnClickButton();
    EXPECT_THAT(Shown(), ElementsAre("UnsubscribeConfWidget"));
    // The fixture gives up its ownership first, because Destroy ends the manager and it would
    // otherwise be deleted twice.
    pieces.back().release();
    pieces.pop_back();
    manager->Destroy();
    EXPECT_THAT(Shown(), IsEmpty());
}

} // namespace Code
