/*
 * Checks how GameUpdateService compares the version of the game with the one published for its
 * store, and what follows when the game is too old. Publish() sets the answer for later requests,
 * Initialize starts the search, and AfterInitialize gives a task for those who have to wait for
 * the first result. A version that is too low raises NeedUpdateSignal and shows a popup. Time
 * passes through StepFor, so the repeated requests can be counted.
 */
#include "core/AppSignals.h"
#include "platform/SignalBus.h"
#include "server/GameUpdateService.h"
#include "tests/support/FakeServer.h"
#include "tests/ui/ScreenFixture.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

struct GameUpdateTest : ScreenFixture
{
    GameUpdateTest()
    {
        settings.ReleaseStoreName = StoreName::RuStore;
        // The version is global to the application. The service compares it with the published
        // one, and the destructor empties it again for other tests.
        QCoreApplication::setApplicationVersion("1.4.12");
        service.Construct(bus, requests, settings, account, app->Get<IPopupBuilderService>(), addresses, auth);
    }
    ~GameUpdateTest() override
    {
        service.Dispose();
        app->Dispose(); // its popup knows the service
        QCoreApplication::setApplicationVersion({});
    }
    void Publish(const QByteArray& version)
    {
        // Replaces the answer, so a version published between two requests is seen by the next
        // one.
        requests.Answers["Data/ReleasePlatforms"] = {{200, R"([{"store":"RuStore","version":")" + version + "\"}]"}};
    }

    SignalBus bus;
    AppSettingsConfig settings;
    FakeRequests requests;
    FakeAccount account;
    FakeAddresses addresses;
    FakeAuth auth;
    GameUpdateService service;
};

TEST_F(GameUpdateTest, OnlyAReadableHigherVersionStopsTheGame)
{
    // The relation is that of the game, 1.4.12, to the published version. The parts are compared
    // as numbers from the left: 1.3.99 is older because 3 is less than 4, whatever follows.
    // Anything but three numbers gives None.
    const std::pair<const char*, VersionRelation> cases[] = {{"1.4.12", VersionRelation::Equal},
        {"1.4.13", VersionRelation::Lower}, {"2.0.0", VersionRelation::Lower}, {"1.3.99", VersionRelation::Higher},
        {"1.4", VersionRelation::None}, {"1.4.x", VersionRelation::None}, {"", VersionRelation::None}};
    for (const auto& [least, relation] : cases)
        EXPECT_EQ(
            service.CheckAppVersion(
                QString(R"([{"store":"Amazon","version":"9.9.9"},{"store":"RuStore","version":"%1"}])").arg(least),
                "1.4.12"),
            relation)
            << least;
    // The name of the store has to match in case too, so "rustore" is not found and its 9.9.9
    // stops nobody.
    for (const auto* list : {"", "null", "[]", "<html>", R"([{"store":"rustore","version":"9.9.9"}])"})
        EXPECT_EQ(service.CheckAppVersion(list, "1.4.12"), VersionRelation::None) << list;
}

TEST_F(GameUpdateTest, ALaterFindingIsToldToo)
{
    int found = 0;
    const auto subscription = bus.Subscribe<NeedUpdateSignal>([&](const auto&) { ++found; });
    Publish("1.4.12");
    const auto ready = service.AfterInitialize();
    // Asked for before Initialize, the task has to wait and is completed by the first result.
    EXPECT_FALSE(ready.IsDone());
    Forget(service.Initialize());
    EXPECT_TRUE(ready.IsDone());
    EXPECT_FALSE(service.IsNeedUpdate());
    Publish("1.5.0");
    // Long enough for the service to ask once more on its own, which finds the version published
    // meanwhile.
    StepFor(91s);
    EXPECT_TRUE(service.IsNeedUpdate());
    EXPECT_EQ(found, 1);
    EXPECT_THAT(Shown(app->Get<UICanvasOverlay>()), testing::Contains(QString("popup")));
}

TEST_F(GameUpdateTest, ItIsAskedForOnceInAWhileHoweverOftenSomebodyComesIn)
{
    Publish("1.4.12");
    Forget(service.Initialize());
    // Several callers must not each set off a search that repeats. The two requests expected below
    // belong to a single one.
    for (int i = 0; i < 3; ++i)
        Forget(service.AfterInitialize());
    requests.Asked.clear();
    StepFor(185s);
    EXPECT_EQ(requests.Asked.size(), 2);
}

TEST_F(GameUpdateTest, TooOldStaysSoHoweverLateItIsSaidAndWhateverFailsThen)
{
    LateRequests late;
    GameUpdateService slow;
    slow.Construct(bus, late, settings, account, app->Get<IPopupBuilderService>(), addresses, auth);
    int found = 0;
    const auto subscription = bus.Subscribe<NeedUpdateSignal>([&](const auto&) { ++found; });
    Forget(slow.Initialize());
    const auto ready = slow.AfterInitialize();
    StepFor(4s);
    ASSERT_TRUE(ready.IsDone()) << "nobody waits longer";
    // The service has asked again while its first request was still open, so either answer may
    // come first.
    ASSERT_EQ(late.open.size(), 2);
    late.open[0].Answer(R"([{"store":"RuStore","version":"1.5.0"}])");
    StepFor(1s);
    EXPECT_EQ(found, 1);
    EXPECT_THAT(Shown(app->Get<UICanvasOverlay>()), testing::ElementsAre("popup"));
    // A failure that arrives after the finding must not take it back.
    late.open[1].Answer("", 500);
    EXPECT_TRUE(slow.IsNeedUpdate());
    Forget(slow.CreatePopup()); // who stops because of it
    StepFor(1s);
    // Exactly one popup: asking for it again while it is shown adds none.
    EXPECT_THAT(Shown(app->Get<UICanvasOverlay>()), testing::ElementsAre("popup")) << "a second one";
    // The popup refers to slow, which is local to this test, so the popup has to go before the
    // function ends.
    slow.Dispose();
    app->Dispose(); // its popup knows it
}

TEST_F(GameUpdateTest, ABuildForNoStoreNeverWaits)
{
    // Changed after the service was constructed, so the test relies on the service reading the
    // fixture's settings when it starts and not a copy made earlier.
    settings.ReleaseStoreName = StoreName::None;
    Forget(service.Initialize());
    EXPECT_TRUE(service.AfterInitialize().IsDone());
    EXPECT_TRUE(requests.Asked.empty());
}

} // namespace Code
