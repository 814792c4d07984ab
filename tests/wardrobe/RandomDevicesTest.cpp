/*
 * Plays seeded random visits on two devices of one player and checks that both end up with the
 * piece that was confirmed last. Each day some visits confirm pieces, whose ids go into `worn` if
 * the save shows them, and then both devices are opened and compared with that map. Each device
 * keeps its own scene between visits, so TakeTo must make one current before the wardrobe or the
 * saves are used.
 */
#include "tests/save/RandomPlay.h"
#include "tests/support/Setting.h"
#include "tests/wardrobe/WardrobeWorld.h"

using namespace Code;
using namespace testing;

namespace {

using enum WardrobeButtonType;

// A story is open on two devices. Its people are dressed now here, now there, while the server fails or tells late of
// what it has, and the games end.
class Household : RandomPlay, public WardrobeWorld
{
public:
    explicit Household(unsigned seed) : RandomPlay(seed)
    {
        Player().balance.donuts = 3000;
        Player().balance.stars = 400;
        server.backend.lag = Seconds(Pick(3));
        server.fate = [this](const RequestData& request) {
            // The save may be nested as text, with its quotes escaped. Without the backslashes
            // both `Id":-1` and `Id\":-1` match. The copy keeps the request itself unchanged.
            if (request.Url.contains("user/save"))
                EXPECT_FALSE(QByteArray(request.RawData).replace("\\", "").contains("Id\":-1")) << "nobody wears that";
            return PickFate({Fate::Lost, Fate::AnswerLost, Fate::Late, Fate::Silent});
        };
    }
    ~Household()
    {
        for (const int device : {0, 1})
            if (scenes[device])
                End(device);
    }
    static bool HasFailure() { return testing::Test::HasFailure(); }

    // Every person is first offered whole stocks on device 0 only, so device 1 has to learn of
    // them through the server.
    void Live(int days)
    {
        TakeTo(0);
        for (const int person : People)
            for (const auto tab : Tabs)
                Offer(tab, person);
        Wardrobe().CloseWardrobe();
        for (int day = 0; day < days && !HasFailure(); ++day) {
            SCOPED_TRACE("day " + std::to_string(day));
            Pass(1min);
            for (int visits = 1 + Pick(4); visits > 0 && !HasFailure(); --visits)
                Visit(Pick(2));
            Pass(1min);
            for (const int device : {0, 1})
                Look(device);
        }
    }

private:
    static constexpr int People[] = {Vera, Lev, Mira};
    static constexpr WardrobeButtonType Tabs[] = {Costumes, Hairs, Accessories};
    // Of two devices that save within the same few seconds the second one counts.
    static constexpr Seconds WayToOtherDevice = 6s;

    std::ostream& Note(int device) { return diary << '\n' << loop.RealTime().count() << ": device " << device << ' '; }
    static int Key(int person) { return person == Vera ? 0 : person; }
    // Reads the current scene, and gives 0 when nothing is saved.
    int Worn(WardrobeButtonType tab, int person)
    {
        const auto saved = WardrobeKind::Get(tab, true).Load(scene->Get<ISlotsService>(), {1, 1}, Key(person));
        return saved ? saved->CurrentId : 0;
    }

    // The first call for a device starts its game; later ones only switch the pointer, and the
    // other game stays open.
    void TakeTo(int device)
    {
        if (!scenes[device]) {
            Play(devices[device]);
            Wait(Enter(*devices[device].run));
            scenes[device] = scene;
        }
        scene = scenes[device];
    }
    void End(int device)
    {
        Note(device) << "ends";
        // Leave takes no device, so the scene to be left is made current. The emptied slot makes
        // the next TakeTo start anew.
        scene = std::exchange(scenes[device], nullptr);
        Leave();
        Kill(devices[device]);
    }

    void Offer(WardrobeButtonType tab, int person)
    {
        std::vector<int> ids;
        const auto stock = WardrobeKind::Get(tab, true).FindStock(
            scene->Get<StoryPeople>().Find(person), scene->Get<MainCharacterModelsService>());
        for (const auto& item : stock.Items)
            ids.push_back(item->Id);
        ASSERT_TRUE(Wait(Wardrobe().OpenWardrobeChoice(Asking(tab, ids, Key(person)))));
    }
    void Visit(int device)
    {
        TakeTo(device);
        // A wardrobe left open by an earlier visit is taken up as it was, though the other device
        // may have chosen since.
        if (!Wardrobe().IsOpen())
            ASSERT_TRUE(Wait(Wardrobe().OpenWardrobeForCharacter(Person(People[Pick(3)]))));
        if (Happens(0.3))
            return; // they go to the other device and come back
        isStormy = Happens(0.3);
        Choose(device, Tabs[Pick(3)]);
        // The storm covers the choice alone. Its old value lengthens the wait below from 6 seconds
        // to 2 minutes, so that what was held up can still arrive.
        const bool isSendingLate = std::exchange(isStormy, false);
        if (Happens(0.2)) {
            End(device);
            TakeTo(device);
        }
        Pass(isSendingLate ? 2min : WayToOtherDevice);
    }
    void Choose(int device, WardrobeButtonType tab)
    {
        const int person = Wardrobe().Character()->Id;
        Wardrobe().SelectTab(tab);
        auto& panel = *Wardrobe().CurrentWardrobePanel();
        for (int steps = Pick(3); steps > 0; --steps)
            panel.GoToNextItem();
        const int id = panel.Piece().Model->Id;
        // Failing to confirm is no error here: `worn` then keeps the earlier id, which must still
        // hold.
        Wait(panel.Confirm());
        const bool isWorn = Worn(tab, person) == id; // else it couldn't be paid
        Note(device) << (isWorn ? "puts " : "can't put ") << id << " on " << person << (isStormy ? " in a storm" : "");
        if (isWorn)
            worn[{tab, person}] = id;
        Wardrobe().CloseWardrobe();
    }
    void Look(int device)
    {
        // Compares sometimes a game that went on running, sometimes one freshly loaded.
        if (scenes[device] && Happens(0.5))
            End(device);
        TakeTo(device);
        for (const int person : People)
            ASSERT_TRUE(Wait(Wardrobe().OpenWardrobeForCharacter(Person(person))));
        Wardrobe().CloseWardrobe();
        for (const auto& [where, id] : worn)
            EXPECT_EQ(Worn(where.first, where.second), id) << "worn by " << where.second << " on device " << device;
    }

    std::array<std::shared_ptr<Container>, 2> scenes;
    std::map<std::pair<WardrobeButtonType, int>, int> worn; // by tab and person
};

// HOUSEHOLDS=1000 for many more, HOUSEHOLDS_SEED=17 HOUSEHOLDS=1 for one again.
TEST(RandomDevicesTest, WhatIsChosenLastHolds)
{
    // The end is exclusive: 1 and 10 give seeds 1 to 10, 17 and 1 give 17 alone.
    const int first = Setting("HOUSEHOLDS_SEED", 1), households = Setting("HOUSEHOLDS", 10);
    for (int seed = first; seed < first + households && !Household::HasFailure(); ++seed) {
        SCOPED_TRACE("HOUSEHOLDS_SEED=" + std::to_string(seed));
        Household(unsigned(seed)).Live(10);
    }
}

} // namespace
