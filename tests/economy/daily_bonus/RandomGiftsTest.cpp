/*
 * Plays seeded random evenings of two players on one phone against a test server, then checks that
 * the currency counters shown agree with the server's balances. Household drives it: Begin builds
 * a container for each run of the game, LogIn and EnterMenu bring a player to the menu,
 * DoSomething acts, and End tears the run down. The factories keep a reference to the popup they
 * made last, and the player's acts and the final checks go through it. Household's own Pass may
 * end the run, so whoever calls it must look at scene again before using it.
 */
#include "economy/EconomyBindings.h"
#include "economy/ICurrencyDisplayService.h"
#include "economy/daily_bonus/DailyBonusSaver.h"
#include "economy/daily_bonus/DailyBonusService.h"
#include "economy/promotions/gold_rush/GoldRushService.h"
#include "economy/subscriptions/SubscriptionsService.h"
#include "economy/subscriptions/SubscriptionsSettings.h"
#include "tests/outfits/OutfitWorld.h"
#include "tests/support/WithoutMenuScreens.h"
#include "ui/parts/Rotator.h"
#include "ui/screens/WidgetQueueService.h"

#include <random>

using namespace Code;
using namespace testing;

namespace {

// Builds a child and hangs it on the whole as a dynamic property, under the name by which the part
// is looked up. The child becomes a QObject child and so is deleted together with the whole. The
// variant holds a T*, so T should be the type that the reader of the property expects.
template <class T>
T* Part(QObject& whole, const char* name)
{
    auto* part = new T;
    part->QObject::setParent(&whole);
    whole.setProperty(name, QVariant::fromValue(part));
    return part;
}
template <class TPopup>
TPopup& MakePopup()
{
    // Nothing here takes ownership of the popup: it has no parent, and End destroys whichever are
    // still open.
    auto& popup = *new TPopup;
    Part<CanvasGroup>(popup, "_bodyCanvasGroup");
    Part<CanvasGroup>(popup, "_blackoutCanvasGroup");
    Part<QQuickItem>(popup, "_bodyRectTransform");
    return popup;
}

// What stands on the screen, without its looks.
struct Calendars : DailyBonusWidget::Factory
{
    // Begin points this at the new container each time, since every run of the game has its own.
    Container* scene = nullptr;
    // Has to turn empty once the widget is gone: Live repeats until no calendar is open, and End
    // destroys whatever is still referred to.
    Code::Ref<DailyBonusWidget> open;

    DailyBonusWidget& Create() override
    {
        open = &MakePopup<DailyBonusWidget>();
        // The parts are hung on before the injection, so the widget is complete when its
        // dependencies arrive.
        Part<DailyRewardScrollController>(*open, "_scroll");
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
struct Covers : SimpleLoadingScreenContainer::Factory
{
    Code::Ref<SimpleLoadingScreenContainer> open;

    SimpleLoadingScreenContainer& Create() override
    {
        open = new SimpleLoadingScreenContainer;
        // Two levels deep: the container holds the sign, and the sign holds its own canvas group
        // and rotator.
        auto* sign = Part<SimpleLoadingScreen>(*open, "_loadingScreen");
        Part<CanvasGroup>(*sign, "_canvasGroup");
        Part<Rotator>(*sign, "_iconRotator");
        return *open;
    }
};

// Two players take turns on a device. Days pass, the gold rush begins and ends, a subscription comes and goes, the
// server fails at anything, and the game is killed at any moment.
class Household : public SaveWorld
{
public:
    explicit Household(unsigned seed) : chance(seed)
    {
        // Asked about requests while the game runs. Fates draws from the same generator as the
        // players' choices, so the order of requests is part of what a seed repeats.
        server.fate = [this](const RequestData&) { return Fates(); };
    }
    ~Household()
    {
        // The scene is taken down here, while the members bound into it still exist. After a kill
        // there is no scene and End does nothing.
        End();
        Close();
        if (Test::HasFailure())
            std::cerr << diary.str();
    }

    static constexpr int Evenings = 12;

    void Live()
    {
        for (int i = 0; i < Evenings && !Test::HasFailure(); ++i)
            SpendEvening();
        // From here on no request fails and Pass can't kill the game, so scene stays set and a
        // false from Pass means that the time ran out.
        isPeace = true;
        for (const char* player : {"vera", "lev"}) {
            LogIn(player);
            EnterMenu();
            // Ends after 20 seconds in a row without a calendar. One that opens is left without
            // claiming, and the count starts anew.
            while (Pass(20s, [&] { return bool(calendars.open); })) { // the subscriber's may come by itself
                calendars.open->leave();
                Pass(1s);
            }
            Wait(phone.run->account.UpdateAccount());
            EXPECT_FALSE(covers.open) << "a cover is left";
            EXPECT_TRUE(scene->Get<WidgetQueueService>().IsFree());
            ExpectTrueCounters(player);
        }
    }

private:
    // Gives 0 to count - 1, so Pick(5) is 0 to 4. The count must be above zero, as it is the
    // divisor.
    int Pick(int count) { return int(chance() % unsigned(count)); }
    bool Happens(double probability) { return std::uniform_real_distribution(0., 1.)(chance) < probability; }
    std::ostream& Note() { return diary << '\n' << loop.RealTime().count() << ' '; }

    Fate Fates()
    {
        // In a storm 60% of requests are answered and the other 40% are shared evenly by five
        // troubles, 8% each. In peace or calm weather no number is drawn.
        if (isPeace || !isStormy || Happens(0.6))
            return Fate::Answered;
        return std::array{Fate::Lost, Fate::AnswerLost, Fate::Late, Fate::Refused, Fate::Garbled}[size_t(Pick(5))];
    }

    void Begin()
    {
        auto& run = Start(phone);
        // The list keeps a second owner, so a container outlives the reset of scene in End and
        // late callbacks still find an object.
        scene = scenes.emplace_back(Container::Create(run.app));
        BindEconomy(*scene);
        scene->BindInstance(signals_);
        scene->BindInstance<Customer, IPopupBuilderService>(customer);
        scene->BindInstance<WithoutMenuScreens, IMainMenuScreensManager>(screens);
        scene->BindInstance<Calendars, DailyBonusWidget::Factory>(calendars);
        scene->BindInstance<Explanations, GoldRushStoryWidget::Factory>(explanations);
        scene->BindInstance<Covers, SimpleLoadingScreenContainer::Factory>(covers);
        scene->BindValue(SubscriptionsSettings::Read());
        scene->Bind<SubscriptionsService>().As<ISubscriptionsService>();
        scene->Bind<WidgetQueueService>();
        scene->Bind<DailyBonusSaver>();
        scene->Bind<DailyBonusService>();
        scene->Bind<GoldRushService>();
        calendars.scene = scene.get();
        // The inner scene is a reference to the container itself, not to the member of that name,
        // which End sets to null and the next Begin replaces.
        run.account.OnUpdate = [&run, &scene = *scene] { return OutfitWorld::ReadAccount(run, scene); };
        scene->Start();
    }
    void End()
    {
        if (!scene)
            return;
        // Popups go first, while the container that serves them is still working; then the
        // container is disposed of, and the phone is killed last.
        for (UIWidget* widget : {static_cast<UIWidget*>(calendars.open.Get()),
                 static_cast<UIWidget*>(explanations.open.Get()), static_cast<UIWidget*>(covers.open.Get())})
            if (widget)
                widget->DestroyNow();
        scene->Dispose();
        scene = nullptr;
        Kill(phone);
    }
    void LogIn(const QString& player)
    {
        // Calm holds for the whole login and the old weather is restored at the end, so the waits
        // below get their answers.
        const bool wasStormy = std::exchange(isStormy, false); // the saves' own troubles are tried elsewhere
        if (!scene)
            Begin();
        Note() << player.toStdString() << " logs in";
        scene->Get<WidgetQueueService>().Leave();
        // The base's Pass, not the one below: that one could kill the game here, and the next
        // lines use scene unchecked.
        SaveWorld::Pass(1s);
        if (calendars.open) // in the profile, which goes with its player
            calendars.open->DestroyNow();
        SaveWorld::LogIn(phone, player);
        // The services begin with the new player after the save world has logged that player in,
        // and before the menu is opened.
        scene->Get<SubscriptionsService>().BeginPlayer();
        scene->Get<DailyBonusService>().BeginPlayer();
        Wait(OpenMenu(*phone.run, stories));
        Wait(phone.run->account.UpdateAccount());
        isStormy = wasStormy;
    }
    void EnterMenu()
    {
        scene->Get<SubscriptionsService>().LoadDataAndCheckStore(false);
        // Neither the greeting nor the rush check is awaited. They overlap, and the menu opens 0
        // to 4 seconds later, before or after their answers.
        Forget(scene->Get<DailyBonusService>().Greet(), "RandomGiftsTest");
        Forget(scene->Get<GoldRushService>().CheckGoldenRushStatus({}), "RandomGiftsTest");
        Pass(Seconds(Pick(5)));
        if (scene)
            signals_.Fire(OpenMainMenuSignal());
    }

    // False when the game was killed meanwhile, or it didn't come to that.
    bool Pass(
        Seconds time, const std::function<bool()>& isSo = [] { return false; })
    {
        // Goes in steps of 100 ms and looks at the condition before it risks a kill. At 0.0005 a
        // step, 10 seconds are 100 steps and end the game in about 5% of cases. With a time of
        // zero the loop isn't entered and the condition isn't looked at. Without a scene time
        // still passes.
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end; Step(100ms)) {
            if (isSo())
                return true;
            if (isPeace || !scene || !Happens(0.0005))
                continue;
            Note() << "is killed";
            End();
            return false;
        }
        return false;
    }

    void SpendEvening()
    {
        // Jumps 0 to 49 hours ahead, so the next login may fall on the same day or after a whole
        // day was missed.
        if (Happens(0.6))
            loop.MoveClock(Seconds(3600 * Pick(50)));
        isStormy = false;
        // A killed game has to be started again, which LogIn does; a living one changes or repeats
        // its player half of the time.
        if (!scene || Happens(0.5))
            LogIn(Happens(0.5) ? "vera" : "lev");
        isStormy = Happens(0.6);
        if (Happens(0.2))
            Devserver::Subscribe(server.backend, server.PlayerOf("vera"), "premium_30", 24h * Pick(5));
        // Zero means no rush, because a rush is on while rushUntil lies after the server's Now.
        server.backend.rushUntil = Happens(0.5) ? server.backend.Now() + 3'600'000 : 0;
        EnterMenu();
        // Pick(5) counts down to 0 inclusive, which makes one to five acts, fewer if the game is
        // killed on the way.
        for (int i = Pick(5); i >= 0 && scene; --i)
            DoSomething();
    }
    void DoSomething()
    {
        // Three acts have one chance in five each, and the default takes the remaining two.
        switch (Pick(5)) {
        case 0:
            Note() << "takes the gift";
            Pass(Seconds(Pick(30)), [&] { return bool(calendars.open); });
            // Asked again instead of trusting Pass: after a wait of zero seconds it returns false
            // even with a calendar open, and after a kill End has destroyed the calendar.
            if (calendars.open)
                Happens(0.5) ? calendars.open->claim() : calendars.open->leave();
            break;
        case 1:
            Note() << "opens the calendar";
            Forget(scene->Get<DailyBonusService>().CreateModelAndShowDailyBonusWidgetFromProfile(), "RandomGiftsTest");
            break;
        case 2:
            Note() << "leaves the menu";
            scene->Get<WidgetQueueService>().Leave();
            break;
        default:
            return TakeWhatIsStruckThrough();
        }
        Pass(Seconds(Pick(20)));
    }
    // Only what the server has clearly said counts.
    void TakeWhatIsStruckThrough()
    {
        // Taken before asking, so that the answer is compared with the server's state at the
        // moment of the question.
        const bool isOn = server.backend.rushUntil > server.backend.Now();
        const auto check = scene->Get<GoldRushService>().CheckGoldenRushStatusFromStory({});
        const auto start = loop.RealTime();
        if (!Pass(10s, [&] { return check.IsDone(); }))
            return;
        EXPECT_LE(loop.RealTime() - start, 5.2s);
        Note() << "hears " << int(check.Result()) << " of the rush";
        // Unknown is a fair answer when the server failed. On and Off are both claims, and must
        // match.
        if (check.Result() != GoldRush::Unknown)
            EXPECT_EQ(check.Result() == GoldRush::On, isOn);
    }

    void ExpectTrueCounters(const QString& player)
    {
        // Compares with the server's own record and not with the game's copy of it, so the account
        // has to be updated first, as Live does.
        const auto& shown = scene->Get<ICurrencyDisplayService>();
        const auto& balance = server.PlayerOf(player).balance;
        EXPECT_EQ(shown.softCurrencyProperty(), balance.coffee) << player.toStdString();
        EXPECT_EQ(shown.hardCurrencyProperty(), balance.donuts) << player.toStdString();
        EXPECT_EQ(shown.trophyCurrencyProperty(), balance.stars) << player.toStdString();
    }

    std::mt19937 chance;
    // isStormy governs the server's troubles alone; the game can be killed in calm weather too.
    // isPeace overrules both and is not reset.
    bool isStormy = false, isPeace = false;
    // The objects from here to covers serve every run of the game. They are declared before the
    // containers and are therefore destroyed after them.
    SignalBus signals_;
    Customer customer;
    WithoutMenuScreens screens;
    Calendars calendars;
    Explanations explanations;
    Covers covers;
    std::shared_ptr<Container> scene;
    std::vector<std::shared_ptr<Container>> scenes; // also those that were killed
    std::ostringstream diary;
};

int Setting(const char* name, int usual)
{
    // A variable that is set but isn't a number reads as 0, not as the usual value.
    return qEnvironmentVariableIsSet(name) ? qEnvironmentVariableIntValue(name) : usual;
}

// HOUSEHOLD_EVENINGS=2000 for many more, HOUSEHOLD_SEED=17 HOUSEHOLD_EVENINGS=1 for one household again.
TEST(RandomGiftsTest, CountersStayTrueAndNothingIsTakenWithoutAnAnswer)
{
    const int wanted = Setting("HOUSEHOLD_EVENINGS", 60);
    // Counts whole households: 60 evenings are five of 12, with seeds 1 to 5, and a wish for 1
    // still plays all 12 evenings of one seed. The Household is a temporary, so its diary is
    // printed before the trace goes out of scope.
    for (int seed = Setting("HOUSEHOLD_SEED", 1), evenings = 0; evenings < wanted && !Test::HasFailure(); ++seed) {
        SCOPED_TRACE("HOUSEHOLD_SEED=" + std::to_string(seed));
        evenings += Household::Evenings;
        Household(unsigned(seed)).Live();
    }
}

} // namespace
