/*
 * Plays random evenings on a phone and a tablet that share one player, and compares what both show
 * with what the test expects. One generator, fed by the seed, draws the actions as well as the
 * fates of requests. The actions keep up expectations about the slot read last, the slot chosen
 * last and the chapters reached, and drop those that an outcome leaves uncertain. An evening ends
 * in a calm in which unsent changes can arrive, and only then are the devices checked against each
 * other and the server.
 */
#include "save/SaveLanes.h"
#include "save/SaveLoad.h"
#include "tests/save/RandomPlay.h"
#include "tests/support/Setting.h"

#include <ranges>

using namespace Code;

namespace {

constexpr int Story = 7;

// A player with two devices reads several lives of one story, buys save slots, subscribes and stops doing so, while
// requests get lost and games are killed. Whatever they read last stays open, the one that they chose last is active,
// the devices agree on what rests, and no slot is paid twice.
class SlotsPlay : RandomPlay, public SaveWorld
{
public:
    explicit SlotsPlay(unsigned seed) : RandomPlay(seed)
    {
        // Draws a number only in a storm, since PickFate stops at !isStormy before it reaches
        // Happens. One more request in a storm therefore changes the rest of the play for the same
        // seed.
        server.fate = [this](const RequestData&) { return PickFate(); };
        // Pick(3) gives 0, 1 or 2, so the tablet is -2, 0 or 2 hours ahead.
        tablet.ahead = Seconds((Pick(3) - 1) * 2h);
        Player().balance.donuts = 1000;
        for (auto& device : devices)
            Play(device);
    }

    void Play(int evenings)
    {
        for (; evenings > 0 && !testing::Test::HasFailure(); --evenings) {
            isStormy = Happens(0.5);
            // Pick(6) is 0 to 5 and the loop includes 0, so an evening has one to six actions.
            for (int i = Pick(6); i >= 0; --i)
                DoSomething(devices[Pick(2)]);
            // PickFate reads the flag at each request, so from here on they are answered. A check
            // in a storm would report differences that are merely not sent yet.
            isStormy = false;
            Pass(1min, 250ms); // until all is sent
            Check();
        }
    }

private:
    Devserver::Player& Player() { return server.PlayerOf("vera"); }
    // The bool counts as 1: two own slots and a subscription make 3.
    int Count() { return Player().stories[Story].ownSlots + server.backend.HasPremium(Player()); }
    static ISlotsService& Slots(Device& device) { return device.run->Get<ISlotsService>(); }
    std::ostream& Note(const Device& device)
    {
        return diary << '\n' << loop.RealTime().count() << (&device == &phone ? " phone: " : " tablet: ");
    }

    void Play(Device& device)
    {
        UseClockOf(device);
        Note(device) << "starts";
        // The open story is gone with the old run, so TurnPage does nothing on this device until
        // Read has begun a chapter again.
        open.erase(&device);
        Start(device);
        LogIn(device, "vera");
        Wait(OrLogged(OpenMenu(*device.run, stories)));
        OpenPage(device);
    }
    void OpenPage(Device& device)
    {
        UseClockOf(device);
        device.run->subscriptions.LoadDataAndCheckStore(false);
        Wait(OrLogged(Slots(device).LoadSlotsAsync(Story, SlotsLoadingMode::ClearCache)));
    }

    void DoSomething(Device& device)
    {
        OpenPage(device);
        // Runs at each return below, after the action, so that IsTold counts from the action's
        // end.
        const auto end = qScopeGuard([&] { playedAt[&device] = loop.RealTime(); });
        // Both 5 and 6 lead to Read, which makes it twice as likely as any other action.
        switch (Pick(7)) {
        case 0: return ChangeSubscription();
        case 1: return Buy(device);
        case 2: return Select(device);
        case 3: Kill(device); return Play(device);
        case 4: return TurnPage(device);
        default: return Read(device);
        }
    }
    void ChangeSubscription()
    {
        auto& until = Player().subscription.until;
        until = until ? 0 : std::numeric_limits<Devserver::Moment>::max();
        chosen.reset(); // it may rest
        diary << '\n' << (until ? "a subscription begins" : "the subscription ends");
    }
    void Select(Device& device)
    {
        std::vector<int> open;
        for (const auto& [index, view] : Slots(device).GetSlotViewModels(Story))
            if (!view->IsResting && view->StoryModel)
                open.push_back(index);
        if (open.empty())
            return;
        const StorySlot slot{Story, open[size_t(Pick(int(open.size())))]};
        Note(device) << "chooses " << slot.Index;
        // Choosing the slot that is active already is no news, unless the test expected this very
        // slot; then the expectation is kept.
        const bool isNews = slot != Slots(device).GetActiveSlot(Story) || chosen == slot.Index;
        const bool isLast = IsTold(&device == &phone ? tablet : phone); // else the clocks decide
        const auto selecting = Slots(device).SelectSlotModelView(slot, true);
        Wait(Settled(selecting));
        const bool isEntered = !selecting.IsFailed() && Slots(device).GetActiveSlot(Story) == slot;
        // If one of the three fails, the expectation is emptied and Check only wants both devices
        // to agree on the active slot.
        chosen = isNews && isLast && isEntered ? std::optional(slot.Index) : std::nullopt;
        if (isEntered && Slots(device).GetLastChapter(slot) != 0) // an empty one rests first
            lastRead = slot.Index;
        else if (!isEntered && lastRead != slot.Index)
            lastRead = 0; // the choice may still come
    }
    // Whether the server tells of all that was chosen on the device.
    bool IsTold(const Device& device)
    {
        // Played too recently counts as untold, whatever the server has. Real time is compared
        // here, as the devices' own clocks may be two hours apart.
        if (playedAt[&device] + SaveLanes::TimeUntilTold > loop.RealTime())
            return false;
        const auto untold = device.run->Get<ILocalSaveLoad>().LoadData({"chosen_slots"}); // for want of a list
        if (!untold.isEmpty() && untold != "{}")
            return false;
        const auto timesIn = [](const UserGameData& data) {
            const auto flags = data.storyFlags.find(Story);
            return flags == data.storyFlags.end() ? std::map<int, qint64>() : flags->second->PlayedAt;
        };
        // A copy, because told[] below adds a zero for a slot that the server doesn't know, which
        // then counts as older than a time played here. Unreadable data gives an empty map and so
        // the same answer.
        auto told = timesIn(Json::Read<UserGameData>(Player().gameData).value_or(UserGameData()));
        return std::ranges::all_of(timesIn(device.run->Get<ISaverService>().GetGameData()),
            [&](const auto& own) { return told[own.first] >= own.second; });
    }
    // The next chapter is begun.
    void Read(Device& device)
    {
        const auto slot = Slots(device).GetActiveSlot(Story);
        Note(device) << "reads in " << slot.Index;
        if (chosen != slot.Index) // it hasn't heard of the choice
            chosen.reset();
        const auto reading = ReadOn(Slots(device), slot);
        Wait(Settled(reading));
        // Empty when the task failed and also when ReadOn gave up. The slot is taken from the
        // result, since PrepareSlot may have led to another one than was asked for.
        if (const auto begun = reading.IsFailed() ? std::nullopt : reading.Result())
            read[lastRead = begun->Index] = Slots(device).GetLastChapter(*(open[&device] = begun));
        else if (lastRead != slot.Index)
            lastRead = 0; // what is unsent may still come
    }
    // In the story that was left open there, whatever was chosen since.
    void TurnPage(Device& device)
    {
        if (!open[&device])
            return;
        const auto slot = *open[&device];
        Note(device) << "turns a page in " << slot.Index;
        // Stricter than in Select: with clocks two hours apart the test doesn't predict whose
        // place counts as the later one.
        const bool isLast = tablet.ahead == 0s && IsTold(&device == &phone ? tablet : phone);
        Slots(device).SaveSlide(slot, Slots(device).GetLastChapter(slot), ++slide, {});
        const auto leaving = OpenMenu(*device.run, stories);
        Wait(Settled(leaving));
        const bool isEntered = !leaving.IsFailed() && Slots(device).IsOpen(slot);
        lastRead = isLast && isEntered ? slot.Index : 0;
        chosen = isLast && isEntered ? std::optional(slot.Index) : std::nullopt;
    }
    // Where another one is open by now, that one is read.
    static Task<std::optional<StorySlot>> ReadOn(ISlotsService& saves, StorySlot shown)
    {
        const auto slot = co_await saves.PrepareSlot(shown);
        co_await saves.AddRelationProgressAsync({slot}, {});
        co_await saves.SaveStoryAndGameData(slot);
        // The last two digits of the id give the order. 0, for no chapter, leads to chapter 1, an
        // id ending in 02 to chapter 3 with chapter 2 as the previous one, and one ending in 03 to
        // 4, where reading stops.
        const int last = saves.GetLastChapter(slot), order = last % 100 + 1;
        if (order > 3)
            co_return std::nullopt;
        const auto result = co_await saves.SaveNewChapterAsync(
            slot, FakeChapters::Make(Story, order), last ? FakeChapters::Make(Story, order - 1) : nullptr, 0);
        co_return result == ChapterSaveResult::Taken ? std::optional(slot) : std::nullopt;
    }
    // Whoever isn't told that it was bought tries again, until they see it.
    void Buy(Device& device)
    {
        const int own = Player().stories[Story].ownSlots, donuts = Player().balance.donuts;
        if (own > 5)
            return;
        const auto price = Slots(device).GetSlotPrice(Story);
        const int shown = CountOpen(device);
        const auto next = Slots(device).GetNextSlot(Story);
        // Another tap follows only while the reloaded list shows no more open slots than before. A
        // purchase whose answer was lost may show up there and end the loop; if it doesn't, it is
        // sent again, and the checks below test that it is paid once.
        for (int taps = 3; taps > 0 && price && CountOpen(device) <= shown; --taps) {
            const auto buying = Slots(device).BuySlotAsync(Story, *price);
            const auto result = Wait(buying);
            Note(device) << "buys a slot for " << *price << ": " << int(result);
            OpenPage(device);
        }
        const int bought = Player().stories[Story].ownSlots - own;
        EXPECT_LE(bought, 1);
        if (bought && !isStormy && next)
            EXPECT_FALSE(Slots(device).GetSlotViewModels(Story).at(*next)->IsResting) << *next << " was named";
        // Fails for a payment without a slot as well as for a slot without its payment.
        EXPECT_EQ(donuts - Player().balance.donuts, bought ? price.value_or(0) : 0);
    }
    static int CountOpen(Device& device)
    {
        return int(std::ranges::count_if(
            Slots(device).GetSlotViewModels(Story), [](const auto& view) { return !view.second->IsResting; }));
    }

    void Check()
    {
        // A loop of its own, because in a single one the first device would be judged before the
        // second had told its choices.
        for (auto& device : devices) { // with the next list counts what was chosen without one
            UseClockOf(device);
            Wait(OpenMenu(*device.run, stories));
            Pass(10s, 250ms);
        }
        std::vector<std::set<int>> resting;
        std::vector<int> active;
        for (auto& device : devices) {
            Wait(OpenMenu(*device.run, stories));
            OpenPage(device);
            const auto views = Slots(device).GetSlotViewModels(Story);
            auto& rest = resting.emplace_back();
            for (const auto& [index, view] : views)
                if (view->IsResting)
                    rest.insert(index);
            active.push_back(Slots(device).GetActiveSlot(Story).Index);
            EXPECT_EQ(CountOpen(device), Count());
            EXPECT_FALSE(rest.contains(active.back()));
            EXPECT_FALSE(lastRead && rest.contains(lastRead)) << lastRead;
            for (const auto& [index, slot] : Player().stories[Story].saved)
                EXPECT_TRUE(views.contains(index)) << index;
            for (const auto& [index, chapter] : read) // also where it rests
                EXPECT_GE(Slots(device).GetLastChapter({Story, index}), chapter) << index;
        }
        EXPECT_EQ(resting[0], resting[1]);
        EXPECT_EQ(active[0], active[1]);
        if (chosen && *chosen != lastRead && resting[0].contains(*chosen)) // its device didn't know how many are open
            chosen.reset();
        // Without an expectation the slot is compared with itself, and the equality of both
        // devices above is the real check.
        EXPECT_EQ(active[0], chosen.value_or(active[0]));
        diary << "\nresting: " << testing::PrintToString(resting[0]) << ", active " << active[0];
    }

    std::map<const Device*, std::optional<StorySlot>> open; // where each reads
    std::map<const Device*, Seconds> playedAt;
    int slide = 0;
    // 0 stands for no expectation; Check then doesn't ask whether the slot rests.
    int lastRead = 0;
    std::optional<int> chosen;
    std::map<int, int> read; // the last chapter, by slot
};

// SLOTS_RUNS=2000 for many more, SLOTS_SEED=17 SLOTS_RUNS=1 for one again.
TEST(RandomSlotsTest, WhatIsReadStaysOpenAndNoSlotIsPaidTwice)
{
    const int first = Setting("SLOTS_SEED", 1), runs = Setting("SLOTS_RUNS", 10);
    for (int seed = first; seed < first + runs && !HasFailure(); ++seed) {
        SCOPED_TRACE("SLOTS_SEED=" + std::to_string(seed));
        // A fresh world for each seed, destroyed at the end of this statement, where the diary is
        // printed if the test has failed. As the loop stops there too, the diary is that of the
        // failing seed.
        SlotsPlay(seed).Play(6);
    }
}

} // namespace
