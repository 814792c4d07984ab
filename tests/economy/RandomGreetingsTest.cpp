/*
 * Plays random evenings of two players who share a device, and checks that the menu's greetings
 * survive whatever happens to them. Each run of the game gets a scene with the real services for
 * gifts, offers, subscriptions and the gold rush, while bare factories stand in for the screens
 * and remember what is open. While time passes, the server's state changes and the game may be
 * killed, which leaves no scene, so each step that follows a wait has to look for one. At the end
 * the troubles stop, all that still opens is closed, and the counters must agree with the server.
 */
#include "devserver/Offers.h"
#include "economy/EconomyBindings.h"
#include "economy/ICurrencyDisplayService.h"
#include "economy/daily_bonus/DailyBonusSaver.h"
#include "economy/daily_bonus/DailyBonusService.h"
#include "economy/promotions/PromotionDisplayService.h"
#include "economy/promotions/PromotionFactory.h"
#include "economy/promotions/PromotionService.h"
#include "economy/promotions/PromotionTriggerService.h"
#include "economy/promotions/gold_rush/GoldRushService.h"
#include "economy/promotions/newbie/NewbiePackageService.h"
#include "economy/subscriptions/SubscriptionsService.h"
#include "economy/subscriptions/SubscriptionsSettings.h"
#include "platform/MachineSleep.h"
#include "platform/Scenes.h"
#include "server/ServerClock.h"
#include "tests/outfits/OutfitWorld.h"
#include "tests/save/RandomPlay.h"
#include "tests/support/BareCovers.h"
#include "tests/support/Setting.h"
#include "tests/support/WithoutMenuScreens.h"
#include "ui/screens/PlayerReturns.h"
#include "ui/screens/WidgetQueueService.h"

using namespace Code;
using namespace testing;

namespace {

// Gives a popup the parts it looks up by these names. It is made with new and handed out by
// reference; the factories keep only a Code::Ref to it.
template <class TPopup>
TPopup& MakePopup()
{
    auto& popup = *new TPopup;
    Part<CanvasGroup>(popup, "_bodyCanvasGroup");
    Part<CanvasGroup>(popup, "_blackoutCanvasGroup");
    Part<QQuickItem>(popup, "_bodyRectTransform");
    return popup;
}

// What stands on the screen, without its looks.
struct Calendars : DailyBonusWidget::Factory
{
    Container* scene = nullptr;
    Code::Ref<DailyBonusWidget> open;
    std::vector<Code::Ref<DailyBonusWidget>> fading; // earlier ones, behind it

    DailyBonusWidget& Create() override
    {
        // A new calendar may come while the last is still fading out, so two at once are no
        // failure here. The first call puts in an empty reference, which Open() skips.
        fading.push_back(open);
        open = &MakePopup<DailyBonusWidget>();
        Part<DailyRewardScrollController>(*open, "_scroll");
        scene->Inject(*open);
        return *open;
    }
};
struct Offers : PromotionWidget::Factory
{
    Container* scene = nullptr;
    Code::Ref<PromotionWidget> open;
    Subscription closing;
    int shown = 0;

    PromotionWidget& Create(QString promotionId) override
    {
        EXPECT_FALSE(open) << "two at once";
        // Counts every offer of the household, never reset. LackDonuts compares it before and
        // after.
        ++shown;
        open = new PromotionWidget;
        // The place is free as soon as the offer announces its closing, so the next one may be
        // created from then on.
        closing = open->OnCloseEvent.Subscribe([this] { open = nullptr; });
        open->Construct(
            promotionId, scene->Get<IMainMenuScreensManager>(), scene->Get<SignalBus>(), scene->Get<Scenes>());
        return *open;
    }
};
struct Packs : NewbieWidget::Factory
{
    Container* scene = nullptr;
    Code::Ref<NewbieWidget> open;
    Subscription closing;

    NewbieWidget& Create() override
    {
        EXPECT_FALSE(open) << "two at once";
        open = new NewbieWidget;
        closing = open->OnCloseEvent.Subscribe([this] { open = nullptr; });
        scene->Inject(*open);
        return *open;
    }
};
struct Explanations : GoldRushStoryWidget::Factory
{
    Code::Ref<GoldRushStoryWidget> open;

    GoldRushStoryWidget& Create() override
    {
        open = &MakePopup<GoldRushStoryWidget>();
        return *open;
    }
};

// Always says that the main menu is the current scene, and loading another one changes nothing.
struct InMenu : IScenes
{
    const QString path = "Scenes/MainMenuScene";
    Task<> Load(const QString&) override { return Finished(); }
    const QString& CurrentPath() const override { return path; }
};

// Two players take turns on a device. Days pass, offers, the gold rush and a subscription come and go, the server fails
// at anything, and the game is killed at any moment.
class Household : RandomPlay, public SaveWorld
{
public:
    // From now on the server asks the random play what to do with each request.
    explicit Household(unsigned seed) : RandomPlay(seed)
    {
        server.fate = [this](const RequestData&) { return PickFate(); };
    }
    ~Household()
    {
        // Does nothing if the game was killed last and no scene is left.
        End();
        Close();
    }

    static constexpr int Evenings = 12;

    void Live()
    {
        for (int i = 0; i < Evenings && !Test::HasFailure(); ++i)
            SpendEvening();
        // No more changes or kills from here on, so the checks below always have a scene.
        isPeace = true;
        for (const char* player : {"vera", "lev"}) {
            LogIn(player);
            EnterMenu();
            // Closes what comes up, one after another, until nothing has opened for 20 seconds.
            // Only then must the queue be free and the cover gone.
            while (Pass(20s, [&] { return !Open().empty(); })) {
                Leave();
                Pass(1s);
            }
            Wait(phone.run->account.UpdateAccount());
            EXPECT_FALSE(covers.open) << "a cover is left";
            EXPECT_TRUE(scene->Get<WidgetQueueService>().IsFree());
            ExpectTrueCounters(player);
        }
    }

private:
    std::ostream& Note() { return diary << '\n' << loop.RealTime().count() << ' '; }

    void Begin()
    {
        auto& run = Start(phone);
        // A child of the run's container, so the menu's services find the account and the server
        // there. The factories, screens and signals bound below belong to the household and serve
        // every run.
        scene = scenes.emplace_back(Container::Create(run.app));
        BindEconomy(*scene);
        scene->BindInstance(signals_);
        scene->BindInstance<Customer, IPopupBuilderService>(customer);
        scene->BindInstance<WithoutMenuScreens, IMainMenuScreensManager>(screens);
        scene->BindInstance<Calendars, DailyBonusWidget::Factory>(calendars);
        scene->BindInstance<Offers, PromotionWidget::Factory>(offers);
        scene->BindInstance<Packs, NewbieWidget::Factory>(packs);
        scene->BindInstance<Explanations, GoldRushStoryWidget::Factory>(explanations);
        scene->BindInstance<BareCovers, SimpleLoadingScreenContainer::Factory>(covers);
        scene->BindValue(SubscriptionsSettings::Read());
        scene->Bind<SubscriptionsService>().As<ISubscriptionsService>();
        scene->Bind<WidgetQueueService>();
        scene->Bind<PlayerReturns>();
        scene->Bind<ServerClock>();
        scene->Bind<DailyBonusSaver>();
        scene->Bind<DailyBonusCurrencyAnimator>();
        scene->Bind<DailyBonusService>();
        scene->Bind<GoldRushService>();
        scene->BindInstance<InMenu, IScenes>(menu);
        scene->Bind<Scenes>();
        scene->Bind<PromotionFactory>();
        scene->Bind<PromotionService>();
        scene->Bind<PromotionDisplayService>();
        scene->Bind<PromotionTriggerService>();
        scene->Bind<NewbiePackageService>();
        // The factories outlive the scene, so they have to be pointed at the new one before it
        // starts.
        calendars.scene = offers.scene = packs.scene = scene.get();
        // The lambda keeps plain references, which stay valid after a kill because the scenes list
        // holds on to the old containers.
        run.account.OnUpdate = [&run, &scene = *scene] { return OutfitWorld::ReadAccount(run, scene); };
        scene->Start();
    }
    void End()
    {
        if (!scene)
            return;
        // The widgets go first, as they were filled from the scene that is disposed of next. The
        // null scene then tells everybody that the game is dead.
        for (auto* widget : Open())
            widget->DestroyNow();
        scene->Dispose();
        scene = nullptr;
        Kill(phone);
    }
    std::vector<UIWidget*> Open() const
    {
        std::vector<UIWidget*> all;
        for (UIWidget* widget : std::initializer_list<UIWidget*>{
                 calendars.open.Get(), offers.open.Get(), packs.open.Get(), explanations.open.Get(), covers.open.Get()})
            if (widget)
                all.push_back(widget);
        for (const auto& calendar : calendars.fading)
            if (calendar)
                all.push_back(calendar.Get());
        return all;
    }
    void LogIn(const QString& player)
    {
        // Restored at the end, so the login itself meets calm weather whatever the evening is
        // like.
        const bool wasStormy = std::exchange(isStormy, false); // the saves' own troubles are tried elsewhere
        if (!scene)
            Begin();
        Note() << player.toStdString() << " logs in";
        scene->Get<WidgetQueueService>().Leave();
        // The base's Pass, because this class's own could kill the game in the middle of the
        // login.
        SaveWorld::Pass(1s);
        for (auto* widget : Open()) // what isn't in the queue goes with the screens
            widget->DestroyNow();
        SaveWorld::LogIn(phone, player);
        // These services start over for the new player only after the saves have changed hands.
        // The newbie package follows once the stories and the account have been read.
        scene->Get<SubscriptionsService>().BeginPlayer();
        scene->Get<DailyBonusService>().BeginPlayer();
        scene->Get<PromotionService>().BeginPlayer();
        scene->Get<PromotionTriggerService>().BeginPlayer();
        Wait(OpenMenu(*phone.run, stories));
        Wait(phone.run->account.UpdateAccount());
        scene->Get<NewbiePackageService>().BeginPlayer();
        isStormy = wasStormy;
    }
    void EnterMenu()
    {
        scene->Get<SubscriptionsService>().LoadDataAndCheckStore(false);
        // Nobody waits for these greetings; they load side by side and may still be under way when
        // the menu opens.
        Forget(scene->Get<DailyBonusService>().Greet());
        Forget(scene->Get<GoldRushService>().CheckGoldenRushStatus({}));
        Forget(scene->Get<PromotionTriggerService>().LoadForMenu());
        Pass(Seconds(Pick(5)));
        // The wait above may have ended in a kill.
        if (scene)
            signals_.Fire(OpenMainMenuSignal());
    }

    // False when the game was killed meanwhile, or it didn't come to that.
    bool Pass(Seconds time, const std::function<bool()>& isSo = {})
    {
        // The condition is tested before each step of 100 ms, so one that already holds costs no
        // time. Running out of time gives false, just as a kill does.
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end; Step(100ms)) {
            if (isSo && isSo())
                return true;
            // One chance in a hundred at each step, so a change about every ten seconds.
            if (!isPeace && Happens(0.01))
                ChangeSomething();
            // A kill comes about once in 200 seconds: 2000 steps at 0.0005 each.
            if (isPeace || !scene || !Happens(0.0005))
                continue;
            Note() << "is killed";
            End();
            return false;
        }
        return false;
    }

    void Leave()
    {
        // Only the front calendar is left this way; anything else that is open waits for the next
        // call.
        if (calendars.open)
            return calendars.open->leave();
        for (auto* widget : Open())
            widget->Close();
    }

    void SpendEvening()
    {
        // The time between evenings passes either as sleep of the device or as a plain jump of the
        // clock.
        if (const Seconds time(3600 * Pick(50)); Happens(0.6))
            Happens(0.5) ? PretendSleep(time) : loop.MoveClock(time);
        isStormy = false;
        // After a kill there is no scene, so somebody must log in. Otherwise the same player may
        // simply go on.
        if (!scene || Happens(0.5))
            LogIn(Happens(0.5) ? "vera" : "lev");
        isStormy = Happens(0.6);
        for (int i = Pick(8); i > 0; --i)
            ChangeSomething();
        EnterMenu();
        // Does at least one thing, and stops as soon as the game is killed.
        for (int i = Pick(5); i >= 0 && scene; --i)
            DoSomething();
    }
    // Tells whether the rush will still be on that much later. With 10'000 left, HasRush() is true
    // and HasRush(15'000) is false.
    bool HasRush(int later = 0) const { return server.backend.rushUntil > server.backend.Now() + later; }
    // Also between a tap and its answer.
    void ChangeSomething()
    {
        // Either player may be hit, also the one who isn't logged in.
        auto& player = server.PlayerOf(Happens(0.5) ? "vera" : "lev");
        const auto end = server.backend.Now() + 1000 * Pick(3600);
        switch (Pick(4)) {
        case 0:
            server.backend.rushUntil = HasRush() ? 0 : end;
            // Noted for TakeWhatIsStruckThrough, whose question may be on its way at this moment.
            rushWas.insert(HasRush());
            break;
        case 1:
            if (Happens(0.5))
                Devserver::Subscribe(server.backend, player, "premium_30", 24h * Pick(5));
            else
                player.subscription.until = 0;
            break;
        case 2: player.offers.clear(); break;
        default: Devserver::MakeOffer(player, {1 + Pick(5), end, 0});
        }
    }
    void DoSomething()
    {
        switch (Pick(7)) {
        case 0:
            Note() << "takes the gift";
            Pass(Seconds(Pick(30)), [&] { return bool(calendars.open); });
            if (calendars.open)
                Happens(0.5) ? calendars.open->claim() : calendars.open->leave();
            break;
        case 1:
            Note() << "opens the calendar";
            Forget(scene->Get<DailyBonusService>().CreateModelAndShowDailyBonusWidgetFromProfile());
            break;
        case 2:
            Note() << "leaves the menu";
            scene->Get<WidgetQueueService>().Leave();
            break;
        case 3:
            Note() << "closes what there is";
            Leave();
            break;
        // These last two do their own waiting, so they skip the common pause below.
        case 4: return LackDonuts();
        default: return TakeWhatIsStruckThrough();
        }
        Pass(Seconds(Pick(20)));
    }
    // An offer comes up, or the way to the store is taken.
    void LackDonuts()
    {
        const auto ways = std::make_shared<int>(0); // the game may end before they are known
        const auto asking = scene->Get<PromotionTriggerService>().OnInsufficientCurrencyAsync([ways] { ++*ways; });
        // An offer already on the screen counts as the one seen: with 3 shown and one of them
        // open, this is 2, and no further offer is needed.
        const int shownBefore = offers.shown - bool(offers.open);
        Pass(3.2s);
        if (!scene)
            return;
        Note() << "lacks donuts, " << (*ways ? "goes to the store" : "sees an offer");
        // Within the 3.2 seconds the question must be settled, by an offer or by a single call to
        // the way to the store.
        EXPECT_TRUE(asking.IsDone() && (*ways == 1 || offers.shown > shownBefore)); // it may be over by now
        EXPECT_LE(*ways, 1);
    }
    // Only what the server has clearly said counts.
    void TakeWhatIsStruckThrough()
    {
        // Starts afresh at the tap. From here the set gathers each state the rush goes through
        // until the answer.
        rushWas = {HasRush(), HasRush(15'000)}; // nobody is charged after its end
        const auto check = scene->Get<GoldRushService>().CheckGoldenRushStatusFromStory({});
        const auto start = loop.RealTime();
        // Given up both when the game is killed and when no answer comes within 10 seconds.
        if (!Pass(10s, [&] { return check.IsDone(); }))
            return;
        EXPECT_LE(loop.RealTime() - start, 5.2s);
        Note() << "hears " << int(check.Result()) << " of the rush";
        rushWas.insert({HasRush(), HasRush(15'000)}); // its last moments may begin while the server answers
        // On is right if the rush was on at any moment between the tap and the answer. Off needs a
        // moment without it, unless the server was failing.
        if (check.Result() == GoldRush::On)
            EXPECT_TRUE(rushWas.contains(true));
        if (check.Result() == GoldRush::Off) // also by its clock, when nobody can say that there is another
            EXPECT_TRUE(rushWas.contains(false) || isStormy);
    }

    // Call it only after an account update, since the game learns of changes to the balance from
    // there.
    void ExpectTrueCounters(const QString& player)
    {
        const auto& shown = scene->Get<ICurrencyDisplayService>();
        const auto& balance = server.PlayerOf(player).balance;
        EXPECT_EQ(shown.softCurrencyProperty(), balance.coffee) << player.toStdString();
        EXPECT_EQ(shown.hardCurrencyProperty(), balance.donuts) << player.toStdString();
        EXPECT_EQ(shown.trophyCurrencyProperty(), balance.stars) << player.toStdString();
    }

    std::set<bool> rushWas; // on or off, since the tap
    SignalBus signals_;
    Customer customer;
    WithoutMenuScreens screens;
    InMenu menu;
    Calendars calendars;
    Offers offers;
    Packs packs;
    Explanations explanations;
    BareCovers covers;
    // Null before the first login, and from a kill until the next one.
    std::shared_ptr<Container> scene;
    std::vector<std::shared_ptr<Container>> scenes; // also those that were killed
};

// HOUSEHOLD_EVENINGS=2000 for many more, HOUSEHOLD_SEED=17 HOUSEHOLD_EVENINGS=1 for one household again.
TEST(RandomGreetingsTest, CountersStayTrueAndNothingIsTakenWithoutAnAnswer)
{
    const int wanted = Setting("HOUSEHOLD_EVENINGS", 60);
    // Counts evenings, not households: 60 make five households of 12, with seeds 1 to 5. Any
    // number from 1 to 12 plays one whole household. A failure ends the loop, with its seed in the
    // trace.
    for (int seed = Setting("HOUSEHOLD_SEED", 1), evenings = 0; evenings < wanted && !Test::HasFailure(); ++seed) {
        SCOPED_TRACE("HOUSEHOLD_SEED=" + std::to_string(seed));
        evenings += Household::Evenings;
        Household(unsigned(seed)).Live();
    }
}

} // namespace
