/*
 * Makes random changes on two devices and keeps its own record of what must have won. A turn
 * visits the menu, starts up to three changes, leaves or kills the game and then looks at the
 * server: what arrived goes into last, the rest into unsent until that device's next visit. After
 * the turns both devices are visited twice and compared with last. The play is drawn from a seed,
 * which a failure names.
 */
#include "tests/save/RandomPlay.h"
#include "tests/support/Setting.h"

using namespace Code;
using namespace testing;

namespace {

constexpr int Story = 7, Friend = 5;
constexpr StorySlot Life{Story, 1};

// A player with two devices changes names, clothes and slots on one after the other, while answers get lost and games
// are killed at any moment. So it is known exactly what they did last, and that must hold on both.
class Turns : RandomPlay, public SaveWorld
{
public:
    explicit Turns(unsigned seed) : RandomPlay(seed)
    {
        server.backend.lag = Seconds(Pick(3));
        server.fate = [this](const RequestData& call) {
            // A post may take effect and lose only its answer, or be refused; other calls may come
            // back null or garbled instead.
            const auto fate = call.RequestType == RequestType::Post
                                  ? PickFate({Fate::AnswerLost, Fate::Late, Fate::Lost, Fate::Silent, Fate::Refused})
                                  : PickFate({Fate::Answered, Fate::Late, Fate::Lost, Fate::Null, Fate::Garbled});
            Note(phone.run && server.sender == &phone.run->queue ? phone : tablet)
                << "  " << int(fate) << ' ' << call.Url.section('/', 4).toStdString();
            return fate;
        };
        // Pick(3) gives 0, 1 or 2, so the tablet's clock is off by -2, 0 or 2 hours.
        tablet.ahead = Seconds((Pick(3) - 1) * 2h);
        // With three slots a change of slot can find one that is neither the last nor the
        // server's: if those are 1 and 2, it becomes 3.
        Vera().stories[Story].ownSlots = 3;
        OpenMenu(phone);
        Wait(Slots(phone).LoadSlotsAsync(Story, SlotsLoadingMode::Default));
        Wait(Slots(phone).SaveNewChapterAsync(Life, FakeChapters::Make(Story, 1), nullptr, 1));
        Pass(10s);
        for (const auto& [name, _] : Things)
            last[name] = OnServer(name);
    }
    // Has to run while the members here still exist, since the server's fate calls back into this
    // object.
    ~Turns() { Close(); }

    void TakeTurns()
    {
        for (int i = 0; i < 5 && !Test::HasFailure(); ++i)
            ChangeOn(devices[size_t(Pick(2))]);
        for (auto* device : {&phone, &tablet, &phone, &tablet}) // the first two send what they still have
            Visit(*device);
        // The later two visits came after the earlier two had sent, so each device has had the
        // chance to fetch the other's changes.
        for (auto& device : devices)
            for (const auto& [name, value] : last) {
                const auto save = Slots(device).GetSlotViewModels(Story).at(Life.Index)->StoryModel;
                const int shown = name == "slot" ? Slots(device).GetActiveSlot(Story).Index : Of(*save->GameData, name);
                EXPECT_EQ(shown, value) << name << " on the " << (&device == &phone ? "phone" : "tablet");
            }
    }

private:
    Devserver::Player& Vera() { return server.PlayerOf("vera"); }
    static ISlotsService& Slots(Device& device) { return device.run->Get<ISlotsService>(); }
    std::ostream& Note(const Device& device)
    {
        return diary << '\n' << loop.RealTime().count() << (&device == &phone ? " phone: " : " tablet: ");
    }

    void OpenMenu(Device& device)
    {
        UseClockOf(device);
        Note(device) << (device.run ? "comes back to the menu" : "starts");
        // A killed device has no run and is started anew, while one left open only renews its
        // cache. The cast gives both branches the type void.
        device.run ? Wait(device.run->Get<ISlotsCache>().RenewCache({})) : (void)Play(device);
        Pass(Seconds(Pick(2) * Pick(60)));
    }
    // The game stays open, or is killed soon. Then all that is on its way arrives.
    void Leave(Device& device)
    {
        const bool isKilled = Happens(0.6);
        // Half of the kills come within 0.3 s and the others within 20 s, so they hit the sending
        // at different moments.
        Pass(isKilled ? Seconds(0.001 * Pick(Happens(0.5) ? 300 : 20'000)) : 2min, 10ms);
        if (isKilled) {
            Note(device) << "is killed";
            Kill(device);
        }
        // The storm ends first, so that the 40 s can deliver what is still being sent. ChangeOn()
        // compares with the server right after.
        isStormy = false;
        Pass(40s);
    }

    using Name = std::string_view;
    using Change = Task<> (*)(ISlotsService&, int value);
    static const std::map<Name, Change> Things;

    // Names are told as numbers too, so one comparison serves for all kinds of change. A name that
    // is no number counts as 0.
    static int Of(const StoryGameData& data, Name name)
    {
        if (name == "hero")
            return data.heroName.toInt();
        if (name == "title")
            return data.slotMetaData->Name.toInt();
        if (name == "dress")
            return data.currentCostumeId;
        const auto& others = data.wardrobeCharactersData->wardrobeCharactersData;
        return others.contains(Friend) ? others.at(Friend).currentHairStylesId : 0;
    }
    int OnServer(Name name)
    {
        if (name != "slot")
            return Of(
                *Json::Read<StoryGameData>(Vera().stories[Story].saved[Life.Index].story["gameData"].Text()), name);
        const auto all = *Json::Read<UserGameData>(Vera().gameData);
        // The slot in use is taken to be the one with the latest time in PlayedAt.
        const auto& times = all.storyFlags.at(Story)->PlayedAt;
        return std::ranges::max_element(times, {}, [](const auto& slot) { return slot.second; })->first;
    }

    void Visit(Device& device)
    {
        OpenMenu(device);
        Wait(Slots(device).LoadSlotsAsync(Story, SlotsLoadingMode::Default));
        const auto slot = Slots(device).GetActiveSlot(Story);
        Wait(Slots(device).PrepareSlot(slot));
        Wait(Slots(device).AddRelationProgressAsync({slot}, {}));
        Wait(Slots(device).SaveStoryAndGameData(slot));
        Pass(40s);
        // The visit has saved what this device still owed, so the server now decides what was
        // last.
        for (const auto name : std::exchange(unsent[&device], {})) // which may have come over the other device's
            last[name] = OnServer(name);
    }
    void ChangeOn(Device& device)
    {
        Visit(device);
        isStormy = Happens(0.5);
        std::map<Name, int> made;
        for (int i = 1 + Pick(3); i > 0; --i) {
            const auto& [name, change] = *std::next(Things.begin(), Pick(int(Things.size())));
            // Counting up from 101 gives each name and clothing id a value not used before, while
            // a slot starts from 1.
            int value = name == "slot" ? 1 : ++count;
            while (value == last[name] || value == OnServer(name)) // a lost answer may have brought that
                ++value;
            // A name is changed once a turn at most, since only one value for it can be judged
            // afterwards.
            if (!made.emplace(name, value).second)
                continue;
            Note(device) << "changes " << name << " to " << value;
            // Not awaited, so changes may overlap and be cut off by the kill in Leave().
            Forget(OrLogged(change(Slots(device), value)));
            Pass(Seconds(0.001 * Pick(3000)), 10ms);
        }
        Leave(device);
        for (const auto& [name, value] : made)
            if (OnServer(name) == value)
                last[name] = value;
            else
                unsent[&device].insert(name);
    }

    std::map<Name, int> last;
    std::map<const Device*, std::set<Name>> unsent;
    int count = 100;
};

const std::map<Turns::Name, Turns::Change> Turns::Things = {
    {"hero", [](auto& slots_, int value) { return slots_.SaveHeroNameAsync(Life, QString::number(value)); }},
    {"title",
        [](auto& slots_, int value) {
            const auto view = slots_.GetSlotViewModels(Story).at(Life.Index);
            view->SlotName = QString::number(value);
            return slots_.SaveStoryData(view);
        }},
    {"dress",
        [](auto& slots_, int value) {
            slots_.Choose(Life, value, [&](int id) {
                CostumesSaveData dress;
                dress.CurrentCostumeId = id;
                slots_.SetCostumesData(Life, dress);
            });
            return slots_.SaveStoryAndGameData(Life);
        }},
    {"hair",
        [](auto& slots_, int value) {
            slots_.Choose(Life, value, [&](int id) {
                HairStylesSaveData hair;
                // This field carries the hair style here, which Of() reads back as
                // currentHairStylesId.
                hair.CurrentCostumeId = id;
                slots_.SetCharacterHairStylesData(Life, Friend, hair);
            });
            return slots_.SaveStoryAndGameData(Life);
        }},
    {"slot", [](auto& slots_, int value) { return slots_.SelectSlotModelView({Story, value}, true); }},
};

} // namespace

// TURNS_RUNS=1000 for many more, TURNS_SEED=17 TURNS_RUNS=1 for one again.
TEST(TurnsTest, WhatWasChangedLastStays)
{
    const int first = Setting("TURNS_SEED", 42), runs = Setting("TURNS_RUNS", 5);
    // By default these are the seeds 42 to 46, and the first that fails ends the loop.
    for (int seed = first; seed < first + runs && !HasFailure(); ++seed) {
        SCOPED_TRACE("TURNS_SEED=" + std::to_string(seed));
        Turns(unsigned(seed)).TakeTurns();
    }
}
