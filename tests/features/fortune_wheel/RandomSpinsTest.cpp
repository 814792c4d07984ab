/*
 * Plays seeded random sessions in which one player turns the wheel on a phone and a tablet against
 * the same test server. Gamble makes the visits; the server reports a spin to NoteSpin, which
 * compares it with the controls copied at the last tap and writes into the device's diary what is
 * owed. The wheel view and the shop's customer write into the same diary what was shown. At the
 * end both devices start again in peace, and diary, open choices and balance must agree. Begin has
 * to come before Open, which needs a running scene.
 */
#include "content/IAsyncTextureLoaderService.h"
#include "features/fortune_wheel/FortunePersistentDataStorage.h"
#include "features/fortune_wheel/FortuneService.h"
#include "features/fortune_wheel/FortuneWheelCharactersIconStorage.h"
#include "features/fortune_wheel/FortuneWheelController.h"
#include "features/fortune_wheel/FortuneWheelNotices.h"
#include "features/fortune_wheel/FortuneWheelReader.h"
#include "features/fortune_wheel/FortuneWheelServerService.h"
#include "server/INetworkService.h"
#include "server/INetworkWarningManager.h"
#include "tests/features/fortune_wheel/BareWheel.h"
#include "tests/outfits/OutfitWorld.h"
#include "tests/save/RandomPlay.h"
#include "tests/support/BareCovers.h"
#include "tests/support/Setting.h"
#include "tests/support/WithoutMenuScreens.h"

using namespace Code;
using namespace testing;

namespace {

// Online whatever happens, so trouble with a request comes from the server's fate and never from
// an offline mode.
struct Online : INetworkService, INetworkWarningManager
{
    bool IsOnlineMode() const override { return true; }
    void ToggleState(bool) override {}
    bool ShowRequestErrorWidget(const QString&, int, int) override { return false; }
    Task<> CreateErrorPopup() override { return Finished(); }
    Task<> CreateUserBannedPopup() override { return Finished(); }
};
struct WithoutPictures : IAsyncTextureLoaderService
{
    using Picture = Task<QImage>;
    Picture LoadTextureFromUrl(QString, std::stop_token, Progress, bool, bool) override { return Finished(QImage()); }
    Picture LoadTextureFromAdminPanelUrl(QString, std::stop_token, Progress, bool, bool) override
    {
        return Finished(QImage());
    }
};

// A player with two devices who turns the wheel on either, while requests and answers are lost, late or broken, days
// pass and the game is killed at any moment.
class Gambler : RandomPlay, public OutfitWorld
{
public:
    explicit Gambler(unsigned seed) : RandomPlay(seed)
    {
        Player().balance.donuts = 50 * Pick(10);
        Player().wheel.points = std::array{0, 22, 57, 96, 157}[size_t(Pick(5))];
        server.fate = [this](const RequestData&) { return PickFate(); };
        // NoteSpin needs both states: they tell how many choices one spin has added and whether it
        // was the free one.
        server.onChange = [this](const RequestData& call, const auto& before, const auto& after) {
            if (call.Url.endsWith("fortune/spin"))
                NoteSpin((*Json::Read<Json::Value>(call.RawData))["count"].Int(), before, after);
        };
    }
    // Ends the runs while seats and the stubs still exist, as members are destroyed before the
    // base classes that hold the devices.
    ~Gambler()
    {
        for (auto& device : devices)
            End(device);
    }

    static constexpr int Visits = 12;

    void Gamble()
    {
        for (int i = 0; i < Visits && !Test::HasFailure(); ++i) {
            ChangeWorld();
            Visit(devices[size_t(Pick(2))]);
        }
        // From here on Live kills nobody, so a device gets its full three minutes to become
        // usable.
        isPeace = true;
        for (auto& device : devices) {
            End(device);
            Begin(device);
            auto& seat = seats[&device];
            EXPECT_TRUE(Open(device) && Live(device, 3min, [&] { return seat.wheel && seat.wheel->IsReady(); }))
                << "the wheel can't be used";
            // The diary belongs to the seat and outlasts restarts, so this judges all the visits
            // together, with what the last opening had still to tell.
            EXPECT_TRUE(IsAllShownOrTold(seat.seen)) << seat.seen.seen.join(", ").toStdString();
            EXPECT_TRUE(Player().wheel.choices.empty()) << "an outfit was never chosen";
            if (seat.wheel)
                EXPECT_EQ(seat.wheel->donuts, Player().balance.donuts);
        }
    }

private:
    // What happened on a device: "spun 5" at the server, with so many gifts to show, and all that the player saw.
    struct Seat
    {
        WheelDiary seen;
        std::vector<std::shared_ptr<Container>> scenes; // the last is the running one
        Code::Ref<BareWheel> wheel;
        std::optional<FortuneWheelControls> tapped; // what the button said
    };

    std::ostream& Note(Device& device)
    {
        return diary << '\n' << loop.RealTime().count() << (&device == &phone ? " phone " : " tablet ");
    }

    void ChangeWorld()
    {
        // Jumps by 0 to 29 hours, so the day can change even while a wheel has been left open
        // since an earlier visit.
        if (Happens(0.2))
            loop.MoveClock(Seconds(3600 * Pick(30)));
        if (Happens(0.2))
            Player().balance.donuts += Pick(100);
        for (int i = Happens(0.5) ? Pick(4) : 0; i > 0; --i)
            server.backend.nextPrizes.push_back(std::array<Devserver::WheelPrize, 6>{
                {{"choice"}, {"choice"}, {"outfit"}, {"donuts", {0, 7, 0}}, {"unknown"}, {"empty"}}}[size_t(Pick(6))]);
    }

    // One tap turns the wheel once, for no more than the button has said.
    void NoteSpin(int count, const Devserver::Player& before, const Devserver::Player& after)
    {
        for (auto& device : devices) {
            // The sender's queue tells which device has spun. A spin that fits no running device
            // enters no diary.
            if (!device.run || &device.run->queue != server.sender)
                continue;
            auto& seat = seats[&device];
            Note(device) << "has spun " << count;
            const auto choices = after.wheel.choices.size() - before.wheel.choices.size();
            // Spins that ended in a choice aren't owed here: five spins with two new choices are
            // written as "spun 3".
            seat.seen.seen << QString("spun %1").arg(count - int(choices));
            // Taken out as it is read, so one tap answers for one spin at most; a second one finds
            // nothing and fails below.
            const auto tapped = std::exchange(seat.tapped, std::nullopt);
            ASSERT_TRUE(tapped) << "nobody has asked for it";
            // Judged by the state before the spin, which may itself change both values. Five spins
            // cost their full price even when a single one would be free.
            const bool isFree = before.wheel.day != server.backend.Today() || before.wheel.spins == 0;
            const int price = count == 1 && isFree ? 0 : server.backend.spinPrices.at(count);
            // Cheaper than promised passes, dearer doesn't: with 10 on the button, 8 is accepted
            // and 15 fails.
            EXPECT_LE(price, count == 5 ? tapped->PriceFive : tapped->IsFree ? 0 : tapped->PriceOne);
        }
    }
    // Except what is to be chosen: that is offered on the other device, too.
    static bool IsAllShownOrTold(const WheelDiary& diary)
    {
        // Prizes of the latest spin not yet seen. After "spun 3" three entries such as "donut 7"
        // must come before the next "spun", unless SpinCounted settles the rest at once.
        int owed = 0;
        for (const auto& one : diary.seen) {
            if (one.startsWith("spun")) {
                if (owed > 0)
                    return false;
                owed = one.section(' ', 1).toInt();
            } else if (one == "SpinCounted") {
                owed = 0;
            } else if (QStringList{"donut", "coffee", "star", "outfit"}.contains(one.section(' ', 0, 0))) {
                owed = std::max(0, owed - 1); // what a mark gives comes after all else
            }
        }
        return owed == 0;
    }

    // Starts the device anew and lays a scene with the wheel's services over the shop's. What the
    // wheel needs from elsewhere is bound to stubs before the scene starts.
    void Begin(Device& device)
    {
        End(device);
        isStormy = false; // the lists' own troubles are tried elsewhere
        auto& shop = Enter(device);
        auto& seat = seats[&device];
        // Keeps what follows the first dot, so "FortuneWheel.SpinCounted" becomes the
        // "SpinCounted" that IsAllShownOrTold looks for. The captured seat stays valid, since a
        // std::map doesn't move its elements.
        shop.customer.agrees = [&seat](const QString& words) {
            seat.seen.seen << words.section('.', 1);
            return true;
        };
        auto& scene = *seat.scenes.emplace_back(Container::Create(shop.scene));
        scene.BindInstance<Online, INetworkService, INetworkWarningManager>(online);
        scene.BindInstance<WithoutMenuScreens, IMainMenuScreensManager>(screens);
        scene.BindInstance<WithoutPictures, IAsyncTextureLoaderService>(pictures);
        scene.BindInstance<FakeConnect, IConnect>(connect);
        scene.BindInstance<BareCovers, SimpleLoadingScreenContainer::Factory>(covers);
        scene.BindValue(FortuneWheelViewFactory{[&seat]() -> IFortuneWheelView& {
            seat.wheel = new BareWheel(seat.seen);
            return *seat.wheel;
        }});
        scene.Bind<FortuneWheelServerService>();
        scene.Bind<FortuneWheelReader>();
        scene.Bind<FortuneWheelNotices>();
        scene.Bind<FortunePersistentDataStorage>();
        scene.Bind<FortuneWheelCharactersIconStorage>();
        scene.Bind<FortuneRewardQueue>();
        scene.Bind<FortuneWheelController>();
        scene.Bind<FortuneService>();
        scene.Start();
    }
    // Takes the view down first, then the scene, and the shop beneath it last. Without a shop it
    // stops early, so Gamble and Begin can call it one after the other.
    void End(Device& device)
    {
        auto& seat = seats[&device];
        if (seat.wheel) // it may have come when the game had ended
            seat.wheel->DestroyNow();
        if (!shops[&device])
            return;
        // What is asked while the scene is taken down no longer enters the diary as seen.
        shops[&device]->customer.agrees = [](const QString&) { return true; };
        // A tap ends with its run: a spin from the next run needs a tap of its own.
        seat.tapped.reset();
        seat.scenes.back()->Dispose();
        Leave(device);
    }

    // False when the game was killed meanwhile, or it didn't come to that.
    bool Live(Device& device, Seconds longest, const std::function<bool()>& isSo)
    {
        for (const auto end = loop.RealTime() + longest; !isSo(); Step(100ms)) {
            if (loop.RealTime() > end)
                return false;
            // Tried after each step of 100 ms, so a kill comes about once in 100 seconds of the
            // loop's time.
            if (isPeace || !Happens(0.001))
                continue;
            Note(device) << "is killed";
            End(device);
            return false;
        }
        return true;
    }
    bool Open(Device& device)
    {
        const auto opening = seats[&device].scenes.back()->Get<FortuneService>().ShowFortuneWidgetAsync(false);
        return Live(device, 15s, [&] { return opening.IsDone(); });
    }
    void Visit(Device& device)
    {
        if (!shops[&device])
            Begin(device);
        isStormy = Happens(0.6);
        // A reference to the seat's own Ref, because a kill or an exit can empty it during a wait;
        // hence the null checks after each one.
        auto& wheel = seats[&device].wheel;
        Note(device) << "opens";
        if (!Open(device) || !wheel)
            return;
        // One to four rounds. A wheel that isn't ready within the picked 0 to 39 seconds gets no
        // tap in that round.
        for (int i = Pick(4); i >= 0 && wheel; --i) {
            if (!Live(device, Seconds(Pick(40)), [&] { return !wheel || wheel->IsReady(); }) || !wheel)
                continue;
            Tap(device, *wheel);
            const auto until = loop.RealTime() + Seconds(1 + Pick(20)); // nobody taps on both at the same moment
            Live(device, 1min, [&] { return loop.RealTime() >= until; });
        }
        if (!wheel || Happens(0.4))
            return;
        // A kill has already taken the wheel away and passes the check below. A minute without
        // Exit leaves it open, and that fails.
        if (Live(device, 1min, [&] { return !wheel || wheel->controls.Exit; }) && wheel)
            wheel->ExitClicked();
        Step(100ms);
        EXPECT_FALSE(wheel) << "the player is locked in: " << seats[&device].seen.seen.join(", ").toStdString();
    }
    void Tap(Device& device, BareWheel& wheel)
    {
        auto& seat = seats[&device];
        const bool isFive = wheel.controls.Spin5Times && Happens(0.5);
        Note(device) << "taps " << (isFive ? 5 : 1);
        // Copied before the prices may change, so the server is held to what the player saw.
        seat.tapped = wheel.controls;
        if (Happens(0.2)) // between the look and the tap
            server.backend.spinPrices = {{1, 5 + Pick(15)}, {5, 30 + Pick(40)}};
        // The second click of a quick pair must not bring another spin.
        for (int taps = 1 + Pick(2); taps > 0; --taps)
            wheel.SpinClicked(isFive ? FortuneWheelSpinType::Five : FortuneWheelSpinType::One);
    }

    // These stand before seats and are therefore destroyed after the scenes they are bound into.
    Online online;
    WithoutMenuScreens screens;
    WithoutPictures pictures;
    FakeConnect connect;
    BareCovers covers;
    std::map<Device*, Seat> seats;
};

// WHEEL_VISITS=2000 for many more, GAMBLER_SEED=17 WHEEL_VISITS=1 for one player again.
TEST(RandomSpinsTest, NoSpinIsPaidTwiceAndEveryPrizeIsShownOrTold)
{
    const int wanted = Setting("WHEEL_VISITS", 60);
    // Counts in whole players of twelve visits: the default 60 plays seeds 1 to 5, and
    // WHEEL_VISITS=1 still plays all twelve of one.
    for (int seed = Setting("GAMBLER_SEED", 1), visits = 0; visits < wanted && !Test::HasFailure(); ++seed) {
        visits += Gambler::Visits;
        SCOPED_TRACE("GAMBLER_SEED=" + std::to_string(seed));
        Gambler(unsigned(seed)).Gamble();
    }
}

} // namespace
