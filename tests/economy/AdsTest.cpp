/*
 * Plays the game by script against its test server and checks what watching an advertisement
 * brings: the reward, the day's count, the music and what is reported. Faults are set on the
 * server just before an ad is watched, so that the request for its reward is the one that suffers.
 * A player begins with 100 donuts, and a rewarded ad brings 2, which is where the expected sums
 * come from. The tests of AdsRulesTest build single services by hand, without the game.
 */
#include "content/IMainAudioSource.h"
#include "core/AppSettingsConfig.h"
#include "core/ServerAddresses.h"
#include "economy/IChapterAds.h"
#include "economy/ICurrencyService.h"
#include "economy/ITimersService.h"
#include "economy/ads/AdShows.h"
#include "economy/ads/AdsCounter.h"
#include "economy/ads/AdvertisementService.h"
#include "economy/ads/PracticeAds.h"
#include "economy/ads/TikTokBusinessService.h"
#include "platform/Mixer.h"
#include "platform/services/IAppMetrica.h"
#include "platform/services/ITikTokBusiness.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "tests/support/GameTest.h"

using namespace testing;

namespace Code {

struct AdsTest : GameTest
{
    int Donuts() { return Get<ICurrencyService>().hardCurrencyProperty(); }
    // Asks the server anew and takes for granted that it answers: the status is dereferenced
    // unchecked.
    int AdsLeft() { return Wait(Get<ITimersService>().GetTimerStatus(TimerType::Adds))->timerData.value(); }
    // Closing after 6 seconds earns the reward, while closing after 2 doesn't. It returns when the
    // ad is gone, which may be before the reward has arrived, so the tests wait for that
    // themselves.
    bool Watch() { return Play("tap rewardedAd\nsee PracticeAd\nwait 6\ntap closeAd\ngone PracticeAd\n"); }
};

// Five ads bring 10 donuts and use up the day's five. A repeated request that was counted twice
// would use them up earlier or pay too much.
TEST_F(AdsTest, EachPaysOnceWhateverBecomesOfTheAnswer)
{
    ASSERT_TRUE(Play(ComeIn));
    int donuts = 100;
    for (const auto* fault : {"faults off", "fault timer/ads hangup", "fault timer/ads half", "fault timer/ads 500",
             "fault timer/ads badjson"})
    {
        SCOPED_TRACE(fault);
        game->Server().Control(fault);
        ASSERT_TRUE(Watch());
        donuts += 2;
        // The 3 seconds after the sum has appeared leave time for a second payment to show itself.
        ASSERT_TRUE(Play(QString("see %1\nwait 3\n").arg(donuts)));
        EXPECT_EQ(Donuts(), donuts);
    }
    EXPECT_EQ(AdsLeft(), 0);
}

TEST_F(AdsTest, ItIsOwedUntilTheServerHasGivenIt)
{
    ASSERT_TRUE(Play(ComeIn));
    int donuts = 100;
    // In both cases something has answered but nothing was credited. The fault hits one request,
    // so a later attempt gets the donuts.
    for (const auto* fault : {"fault timer/ads 404", "fault timer/ads page"}) {
        game->Server().Control(fault);
        ASSERT_TRUE(Watch());
        donuts += 2;
        ASSERT_TRUE(Play(QString("see %1\nwait 3\n").arg(donuts)));
        EXPECT_EQ(Donuts(), donuts);
    }
}

TEST_F(AdsTest, ARewardIsntLostWithTheGame)
{
    ASSERT_TRUE(Play(ComeIn + "server fault timer/ads silence\n"));
    ASSERT_TRUE(Watch());
    // The game is ended while the reward is still unanswered, so the debt has to be on disk by
    // now.
    game->Kill();
    ASSERT_TRUE(Play(InMenu + "wait 5\n"));
    EXPECT_EQ(Donuts(), 102);
    // This time the server has heard of it.
    ASSERT_TRUE(Play("server fault timer/ads late lasts 1000\n"));
    ASSERT_TRUE(Watch());
    game->Kill();
    ASSERT_TRUE(Play(InMenu + "wait 5\n"));
    EXPECT_EQ(Donuts(), 104);
    // Two of five are used: the reward that the server had already heard of before the kill was
    // not counted again.
    EXPECT_EQ(AdsLeft(), 3);
}

TEST_F(AdsTest, WhoHasWatchedTheDaysLastOnAnotherDeviceIsToldSoAndSeesWhatItBrought)
{
    ASSERT_TRUE(Play(ComeIn));
    // The requests go straight to the server, past the game's own counting, as another device's
    // would. Five of them bring 10 donuts, so the game has to fetch the balance to show 110.
    const auto another = RequestData::Get(Get<IAppServerService>().GetBackendURL() + "user/timer/ads");
    while (AdsLeft() > 0)
        ASSERT_TRUE(Wait(Get<IRequestService>().SendWebRequest(another)).IsCompleted());
    EXPECT_TRUE(Play("tap rewardedAd\nsee На сегодня вы посмотрели всё. Завтра будет ещё.\nsee 110\n"));
}

// What changes the count meanwhile says nothing about a reward that the server has refused.
TEST_F(AdsTest, ARefusedOneIsStillOwedAfterAnother)
{
    ASSERT_TRUE(Play(ComeIn + "server fault timer/ads 404\n"));
    ASSERT_TRUE(Watch());
    const auto another = RequestData::Get(Get<IAppServerService>().GetBackendURL() + "user/timer/ads");
    ASSERT_TRUE(Wait(Get<IRequestService>().SendWebRequest(another)).IsCompleted());
    ASSERT_TRUE(Play("wait 10\n"));
    // Both count: 2 donuts for the refused one, which was asked for again, and 2 for the direct
    // request, which leaves 3 of 5.
    EXPECT_EQ(Donuts(), 104);
    EXPECT_EQ(AdsLeft(), 3);
}

// Neither the music nor the next one waits for a reward, and nobody watches more than the day allows.
TEST_F(AdsTest, WhatTheServerRefusesForGoodHoldsUpNothingElse)
{
    // With "times 0" the fault isn't used up and lasts until the faults are turned off.
    ASSERT_TRUE(Play(ComeIn + "server fault add_chapter_bonus 404 times 0\n"));
    const auto& music = Get<IMainAudioSource>().AudioSource();
    const auto chapterAd = Get<IChapterAds>().Watch(1, 1, 1);
    ASSERT_TRUE(Play("see PracticeAd\n"));
    EXPECT_FALSE(music.IsPlaying());
    ASSERT_TRUE(Play("wait 6\ntap closeAd\ngone PracticeAd\n"));
    // The ad counts as rewarded for the player although the server still refuses to pay.
    EXPECT_EQ(Wait(chapterAd), AdOutcome::Rewarded);
    EXPECT_TRUE(music.IsPlaying());
    ASSERT_TRUE(Watch());
    ASSERT_TRUE(Play("see 102\nsee реклама 1 из 5\nserver fault timer/ads 404 times 0\n"));
    // The game counts the ads it has shown even while the server refuses them, so the button
    // closes after the fifth, though the server knows of one.
    for (int seen = 2; seen <= 5; ++seen) {
        ASSERT_TRUE(Watch());
        ASSERT_TRUE(Play(QString("see реклама %1 из 5\n").arg(seen)));
        EXPECT_TRUE(music.IsPlaying());
    }
    EXPECT_FALSE(FindItem(*game->Running().Window().contentItem(), "rewardedAd")->property("interactable").toBool());
    // Turning the faults off clears both, so the chapter's is set again. The daily ads are then
    // paid up, 100 + 5 times 2, while the chapter's is still refused and must not hold them back.
    ASSERT_TRUE(Play("server faults off\nserver fault add_chapter_bonus 404 times 0\nwait 400\nsee 110\n"));
}

TEST_F(AdsTest, ANetworkThatNeverTellsOfTheEndHoldsNothingForGood)
{
    // Claims to have shown the ad but reports no end by itself; the test sends the reports when it
    // wants them.
    struct Network : IAdsProviderService
    {
        const Observable<bool>& IsInitialized() const override { return isThere; }
        bool TryToShowAds(AdType) override { return true; }
        Observable<bool> isThere{true};
    } network;
    ASSERT_TRUE(Play(ComeIn));
    auto& music = Get<IMainAudioSource>();
    AdShows shows;
    shows.Construct(network, music);
    shows.Initialize();
    int paid = 0;
    const auto ad = shows.Show(AdType::Rewarded, [&] { ++paid; });
    EXPECT_FALSE(music.AudioSource().IsPlaying());
    // No report has come, so the show has to end on its own and let the music go on.
    EXPECT_EQ(Wait(ad), AdOutcome::FailedToShow);
    EXPECT_TRUE(music.AudioSource().IsPlaying());
    const auto next = shows.Show(AdType::Interstitial);
    EXPECT_FALSE(next.IsDone()) << "it may come";
    // The reward is still paid after the show was given up and another has begun, but the second
    // report for it pays nothing.
    network.RewardedAdCompleted("late");
    network.RewardedAdCompleted("again");
    EXPECT_EQ(paid, 1);
    network.InterstitialAdClosed("at last");
    Wait(next);
}

// The debt belongs to the account and not to the device. Vera's first ad goes unpaid; another
// player on the same device gets nothing for it, and after her return she has 2 for that one and 2
// for the new one.
TEST_F(AdsTest, ItWaitsForWhoeverWatched)
{
    const QString asVera = "tap vk\nfollow Log in as Vera\n" + InMenu;
    const QString logOut = "tap settings\ntap logOut\nsee guest\n";
    ASSERT_TRUE(Play(asVera + "server fault timer/ads silence\n"));
    ASSERT_TRUE(Watch());
    ASSERT_TRUE(Play(logOut + "tap google\n" + InMenu + "server faults off\nwait 90\n"));
    EXPECT_EQ(Donuts(), 100) << "the next player has watched nothing";
    ASSERT_TRUE(Play(logOut + asVera));
    ASSERT_TRUE(Watch());
    ASSERT_TRUE(Play("wait 10\n"));
    EXPECT_EQ(Donuts(), 104);
}

TEST_F(AdsTest, WhoLeavesEarlyGetsNothingAndMayTryAgain)
{
    // Closed after 2 seconds, so neither a reward nor a use of the day's five.
    ASSERT_TRUE(Play(ComeIn + "tap rewardedAd\nsee PracticeAd\nwait 2\ntap closeAd\ngone PracticeAd\nwait 5\n"));
    EXPECT_EQ(Donuts(), 100);
    EXPECT_EQ(AdsLeft(), 5);
    ASSERT_TRUE(Watch());
}

TEST_F(AdsTest, TheServerSaysWhetherThereIsOneWhateverItCounts)
{
    // timerData is the number left: 3 of 5 is shown as 2 watched. The test changes "now" between
    // the looks to give answers that the counts alone wouldn't explain.
    struct Timers : ITimersService
    {
        Task<std::optional<TimerData>> GetTimerStatus(TimerType) override { return Finished(std::optional(now)); }
        TimerData now{.available = true, .timerData = 3, .maxAds = 5, .amountDonut = 2};
    } timers;
    // The replacement takes effect when the game builds its services, hence the restart in the
    // first script.
    game->Bindings = [&](Container& app) { app.BindInstance<Timers, ITimersService>(timers); };
    const auto isOpen = [this] {
        return FindItem(*game->Running().Window().contentItem(), "rewardedAd")->property("interactable").toBool();
    };
    ASSERT_TRUE(Play(ComeIn + "restart\n" + InMenu + "see реклама 2 из 5\n"));
    EXPECT_TRUE(isOpen());
    // Nothing left and yet available: the button stays open and the label has no count. With
    // available set to false the same 0 reads as 5 of 5.
    timers.now.timerData = 0; // none was watched, or none is left
    ASSERT_TRUE(Play("away 1\nsee реклама\n"));
    EXPECT_TRUE(isOpen());
    timers.now.available = false;
    ASSERT_TRUE(Play("away 1\nsee реклама 5 из 5\n"));
    EXPECT_FALSE(isOpen());
    timers.now = {.available = true}; // it needn't say how many, nor what they bring
    EXPECT_EQ(Wait(Get<IChapterAds>().GetBonus(101)), 0);
    ASSERT_TRUE(Play("away 1\nsee реклама\ntap rewardedAd\nsee PracticeAd\n"));
}

TEST_F(AdsTest, AChapterThatHasPaidForOneOffersNoOther)
{
    ASSERT_TRUE(Play(ComeIn));
    const auto bonus = [this](int chapter) { return Wait(Get<IChapterAds>().GetBonus(chapter)); };
    EXPECT_EQ(bonus(101), 2);
    const auto ad = Get<IChapterAds>().Watch(1, 1, 101);
    ASSERT_TRUE(Play("see PracticeAd\nwait 6\ntap closeAd\ngone PracticeAd\n"));
    EXPECT_FALSE(bonus(101));
    // The restart shows that the used offer isn't just remembered by the running game.
    ASSERT_TRUE(Play("see 102\nrestart\n" + InMenu));
    EXPECT_FALSE(bonus(101)) << "in another run";
    EXPECT_EQ(bonus(102), 2);
}

TEST_F(AdsTest, BetweenChaptersTheyComeAfterTheFirstHourAndNotToSubscribers)
{
    struct Case
    {
        const char* what;
        const char* server;
        int order;
        bool isShown;
    };
    // The clock moves on from row to row: 3000 seconds are within the first hour, and 700 more
    // make 3700, past its 3600. The later rows are past it too, so there it is the order or the
    // subscription that prevents the ad.
    const Case cases[] = {
        {"the first hour", "clock 3000", 2, false},
        {"later", "clock 700", 2, true},
        {"a story's first chapter", "clock 0", 1, false},
        {"a subscriber", "premium 5000", 2, false},
    };
    ASSERT_TRUE(Play(ComeIn));
    for (const auto& [what, server, order, isShown] : cases) {
        SCOPED_TRACE(what);
        ASSERT_TRUE(Play(QString("server %1\naway 1\nwait 5\n").arg(server)));
        const auto ad = Get<IChapterAds>().ShowBeforeChapter(order);
        EXPECT_EQ(!ad.IsDone(), isShown);
        // An ad that was shown has to be closed by the script, since Wait below needs it to end.
        if (isShown)
            ASSERT_TRUE(Play("see PracticeAd\nwait 6\ntap closeAd\n"));
        Wait(ad);
    }
}

// Whether the studio hears of what the network pays.
TEST_F(AdsTest, WhatTheyEarnIsReported)
{
    // Events and revenue go into one list, so that the test also sees their order: the impression
    // and its revenue come before the ad is reported as opened.
    struct Metrica : IAppMetrica
    {
        void Activate(const Config&) override {}
        bool IsActivated() const override { return true; }
        void ReportEvent(const QString& name, const QByteArray&) override { heard << name; }
        void ReportError(const QString&, const QString&) override {}
        void ReportAdRevenue(const AdRevenue& revenue) override { heard << QString::fromUtf8(Json::Write(revenue)); }
        void RequestStartupParams(std::function<void(const StartupParams&)>) override {}
        QStringList heard;
    } metrica;
    game->Bindings = [&](Container& app) { app.BindInstance<Metrica, IAppMetrica>(metrica); };
    ASSERT_TRUE(Play("restart\n" + ComeIn));
    // Drops what starting the game has reported, so that the list holds just the ad's own events.
    metrica.heard.clear();
    ASSERT_TRUE(Watch());
    EXPECT_THAT(
        metrica.heard, ElementsAre("ads_rewarded_impression",
                           R"({"AdRevenueValue":0.002,"Currency":"USD","AdNetwork":"Practice","AdPlacementId":null,)"
                           R"("AdPlacementName":null,"AdType":5,"AdUnitId":"practice","AdUnitName":null,)"
                           R"("Payload":{"Source":"CAS"},"Precision":"Estimated"})",
                           "ads_open", "ads_started", "ads_completed"));
}

TEST(AdsRulesTest, TheTenthAndTheTwentyFifthAreToldWhereTheNetworkServes)
{
    struct Network : ITikTokBusiness
    {
        void InitializeSdk(const Config&, Completion completion) override { completion(true, 0, {}); }
        void TrackContentsEvent(const QString& name, const QString&, const QString&) override { heard << name; }
        QStringList heard;
    };
    FrameLoop loop;
    // The objects are new in each round, so the count begins at 0. 30 ads pass both marks, and
    // neither may be told twice; with RuStore nothing is told, yet the counting goes on.
    for (const auto store : {StoreName::GooglePlay, StoreName::RuStore}) {
        const AppSettingsConfig settings{.ReleaseStoreName = store};
        Network network;
        TikTokBusinessService service;
        service.Construct(network, settings);
        service.Initialize();
        Preferences preferences("");
        AdsCounter counter;
        counter.Construct(preferences, service);
        for (int ad = 1; ad <= 30; ++ad)
            counter.Increment();
        EXPECT_EQ(counter.Count(), 30);
        const QStringList all{"Viewed_10_Ads", "Viewed_25_Ads"};
        EXPECT_EQ(network.heard, store == StoreName::RuStore ? QStringList() : all);
    }
}

// Setting the clock back by 2 hours starts the hour again, so the 50 minutes before it don't help:
// 59 minutes later it is still too early. A second service on the same preferences finds the same
// hour, neither over nor begun anew, and 61 seconds more complete it.
TEST(AdsRulesTest, TheFirstHourIsAWholeOneWhateverTheClockSays)
{
    FrameLoop loop;
    Preferences preferences("");
    AdvertisementService service;
    service.Construct(preferences);
    service.Initialize();
    const auto isAllowedAfter = [&](Seconds time) {
        loop.MoveClock(time);
        loop.Step();
        return service.IsAllowShowAdvertisement();
    };
    EXPECT_FALSE(isAllowedAfter(50min));
    EXPECT_FALSE(isAllowedAfter(-2h)); // the hour begins anew
    EXPECT_FALSE(isAllowedAfter(59min));
    AdvertisementService later;
    later.Construct(preferences);
    later.Initialize();
    EXPECT_FALSE(later.IsAllowShowAdvertisement());
    EXPECT_TRUE(isAllowedAfter(61s));
}

TEST(AdsRulesTest, PracticeDoesntPayOnARealServer)
{
    FrameLoop loop;
    PracticeAdWidget::Factory widgets;
    // The default addresses count as the local server. With another main address the practice ads
    // don't become ready, so they can't earn anything there.
    for (const bool isHere : {true, false}) {
        ServerAddresses addresses;
        if (!isHere)
            addresses.Main = "https://game.example/";
        PracticeAds ads;
        ads.Construct(addresses, widgets);
        ads.Start();
        EXPECT_EQ(ads.Rewarded().IsReady(), isHere);
    }
}

} // namespace Code
