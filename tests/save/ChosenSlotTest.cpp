/*
 * Plays one account on a phone and a tablet against a test server, and checks which slot of story
 * 7 each opens and which slots rest once a subscription ends. A choice or a page read counts on
 * its device first and reaches the server later, perhaps after something newer from the other
 * device. The tests bring about such orders with lost requests, late answers, moved clocks and
 * killed runs. Choose and Begin let time pass afterwards, so that what they did can arrive before
 * the next step.
 */
#include "save/IResetProgressService.h"
#include "tests/save/SaveWorld.h"

using namespace Code;
using namespace testing;

namespace {

// Vera reads a story in several slots. What a device knows of them is older than what she has chosen since.
struct ChosenSlotTest : Test, SaveWorld
{
    // Two slots are Vera's own and stay open without a subscription; tests that need another
    // number set it before they play.
    ChosenSlotTest() { Vera().stories[7].ownSlots = 2; }

    static ISlotsService& Slots(GameRun& run) { return run.Get<ISlotsService>(); }
    Devserver::Player& Vera() { return server.PlayerOf("vera"); }
    // This changes the server alone. A running game still believes what it heard last, until
    // OpenPage asks again.
    void Subscribe(bool is) { Vera().subscription.until = is ? std::numeric_limits<Devserver::Moment>::max() : 0; }
    // The subscription is asked for before the slots, and the cache is cleared, so that the page
    // shows what the server knows now.
    void OpenPage(GameRun& run)
    {
        run.subscriptions.LoadDataAndCheckStore(false);
        Wait(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::ClearCache));
    }
    GameRun& PlayOnPage(Device& device)
    {
        auto& run = Play(device);
        OpenPage(run);
        return run;
    }
    void Choose(GameRun& run, int slot)
    {
        Wait(Slots(run).SelectSlotModelView({7, slot}, true));
        Pass(10s);
    }
    // From the second chapter on, the one before it has to be named as finished; the first has
    // none.
    void Begin(GameRun& run, int slot, int order = 1)
    {
        const auto before = order > 1 ? FakeChapters::Make(7, order - 1) : nullptr;
        Wait(Slots(run).SaveNewChapterAsync({7, slot}, FakeChapters::Make(7, order), before, 0));
        Pass(10s);
    }
    // The order matters: the last slot named is the active one afterwards, and the first was read
    // the longest ago and is the first to rest.
    void ReadIn(GameRun& run, std::initializer_list<int> order)
    {
        for (const int slot : order) {
            Choose(run, slot);
            Begin(run, slot);
        }
    }
    UserGameData SavedGlobals() { return *Json::Read<UserGameData>(Vera().gameData); }
    // It writes the stories' records without what it doesn't know.
    void PlayOlderGame(int active)
    {
        auto all = SavedGlobals();
        for (auto flags = all.storyFlags.begin(); flags != all.storyFlags.end(); ++flags)
            flags.value()->PlayedAt.clear();
        Vera().gameData = Json::Write(all);
        Vera().stories[7].activeSlot = active;
    }
    // The second slot's, once the server has it.
    QString SavedName(const QString& player)
    {
        const auto& saved = server.PlayerOf(player).stories[7].saved;
        // An empty name means that the slot hasn't arrived yet; callers wait on that.
        if (!saved.contains(2))
            return {};
        return Json::Read<StoryGameData>(saved.at(2).story["gameData"].Text())->slotMetaData->Name;
    }
    // Goes into a slot and saves there without beginning a chapter, as somebody does who just
    // reads on.
    void Open(GameRun& run, StorySlot slot)
    {
        Wait(Slots(run).PrepareSlot(slot));
        Wait(Slots(run).AddRelationProgressAsync({slot}, {}));
        Wait(Slots(run).SaveStoryAndGameData(slot));
    }
};

TEST_F(ChosenSlotTest, AStoryGoesOnInAnOpenSlotWheneverTheMenuIsThere)
{
    // With one slot of her own, the second is open only as long as the subscription lasts. Its
    // choice is the newest, yet it can't be followed once it is closed.
    Vera().stories[7].ownSlots = 1;
    Subscribe(true);
    auto& run = PlayOnPage(phone);
    Begin(run, 1);
    Choose(run, 2); // and reads nothing there
    Subscribe(false);
    Kill(phone);

    auto& next = Play(phone);
    Pass(10s);
    ASSERT_EQ(Slots(next).GetOpenSlotsCount(7), 1);
    EXPECT_EQ(Slots(next).GetActiveSlot(7).Index, 1) << "when it opens";
    Wait(next.Get<ISlotsCache>().RenewCache({}));
    EXPECT_EQ(Slots(next).GetActiveSlot(7).Index, 1) << "back from another story";
}

TEST_F(ChosenSlotTest, TheSlotThatWasChosenElsewhereIsReadOnAlsoWhenAnotherOneRestsSince)
{
    Subscribe(true);
    auto& run = PlayOnPage(phone);
    // By what the phone knows, slot 1 was read the longest ago and would be the one to rest. The
    // tablet's choice makes it the newest, so one of the others has to rest.
    ReadIn(run, {1, 2, 3});
    Kill(phone);
    Choose(PlayOnPage(tablet), 1);
    Subscribe(false);

    auto& next = Play(phone);
    const auto slot = Slots(next).GetActiveSlot(7);
    EXPECT_EQ(slot.Index, 1);
    Open(next, slot);
    Pass(10s);
    EXPECT_EQ(Vera().stories[7].activeSlot, 1);
}

TEST_F(ChosenSlotTest, WhoReadsWhileThePageLoadsStaysInThatSlot)
{
    auto& run = PlayOnPage(phone);
    ReadIn(run, {2, 1});
    Choose(PlayOnPage(tablet), 2);

    // Answers take a second, so the slot is taken and opened before the page brings the tablet's
    // choice of 2. Beginning chapter 2 there must then outweigh that choice, on the phone and on
    // the server.
    server.wayBack = 1s;
    const auto page = Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::Default);
    const auto slot = Slots(run).GetActiveSlot(7);
    Open(run, slot);
    Wait(page);
    Begin(run, slot.Index, 2);
    Wait(run.Get<ISlotsCache>().RenewCache({}));
    Pass(10s);
    EXPECT_EQ(Slots(run).GetActiveSlot(7), slot);
    EXPECT_EQ(Vera().stories[7].activeSlot, slot.Index);
}

TEST_F(ChosenSlotTest, WhoChoosesASlotWhileThePageLoadsKeepsItWhateverTheOtherDevicesClockSays)
{
    auto& run = PlayOnPage(phone);
    ReadIn(run, {2, 1});
    Kill(phone);
    // The tablet's choice is made an hour ahead of the phone's clock. Compared by time alone, it
    // would beat the choice that the phone makes later.
    loop.MoveClock(1h);
    Choose(PlayOnPage(tablet), 2);
    Kill(tablet);
    loop.MoveClock(-1h);

    auto& next = Play(phone);
    // The page takes 6 s and the choice comes after one, so the page's answer arrives when it is
    // already out of date.
    server.wayBack = 6s;
    const auto page = Slots(next).LoadSlotsAsync(7, SlotsLoadingMode::Default);
    Pass(1s);
    const auto choice = Slots(next).SelectSlotModelView({7, 1}, true);
    Wait(page), Wait(choice);
    server.wayBack = 0s;
    Pass(1min);
    EXPECT_EQ(Slots(next).GetActiveSlot(7).Index, 1);
    EXPECT_EQ(Vera().stories[7].activeSlot, 1);
}

// The phone hasn't heard that the subscription is over.
TEST_F(ChosenSlotTest, NoChoicePutsToRestWhatIsReadElsewhere)
{
    Vera().stories[7].ownSlots = 1;
    // Each way is a stale attempt to go on in slot 2 after the tablet has chosen 1 and the
    // subscription has ended. All four must end alike: 1 is open, and 2 rests until it is paid
    // for.
    for (const QString way : {"reads", "taps", "taps on a train", "taps on a train and starts anew"}) {
        SCOPED_TRACE(way.toStdString());
        Subscribe(true);
        auto& run = PlayOnPage(phone);
        ReadIn(run, {1, 2});
        Choose(PlayOnPage(tablet), 1);
        Subscribe(false);
        if (way == "reads") {
            // PrepareSlot answers with the slot that may really be read, which needn't be the one
            // asked for.
            EXPECT_EQ(Wait(Slots(run).PrepareSlot({7, 2})), (StorySlot{7, 1}));
        } else if (way == "taps") {
            Choose(run, 2);
        } else {
            server.fate = [](const auto&) { return Fate::Lost; };
            // Nobody waits for this, as it can't be answered while every request is lost. The
            // choice holds on the phone for now and is judged when the network is back.
            Forget(OrLogged(Slots(run).SelectSlotModelView({7, 2}, true)));
            Pass(5s);
            EXPECT_EQ(Slots(run).GetActiveSlot(7).Index, 2) << "on this device";
            // The game ends before the network returns and starts after it, so the choice has to
            // come from what the phone has stored.
            if (way.contains("anew"))
                Kill(phone);
            server.fate = [](const auto&) { return Fate::Answered; };
            if (way.contains("anew"))
                Play(phone);
            Pass(10s);
        }
        EXPECT_EQ(Slots(*phone.run).GetSlotPrice(7), 30) << "to wake the second one";
        for (auto* device : {&phone, &tablet}) {
            EXPECT_EQ(Slots(*device->run).GetActiveSlot(7).Index, 1);
            // A fresh start on the page shows what was stored and not just what the running game
            // remembered.
            Kill(*device);
            EXPECT_TRUE(Slots(PlayOnPage(*device)).GetSlotViewModels(7).at(2)->IsResting);
            Kill(*device);
        }
    }
}

// The story was left open on the phone while the tablet went on in another save. Leaving it is no choice.
TEST_F(ChosenSlotTest, TheSaveInWhichTheLastPageWasTurnedStaysOpen)
{
    Vera().stories[7].ownSlots = 1;
    // It keeps rising through both rounds, so that every turned page is a new one.
    int slide = 0;
    for (const bool isPhoneLast : {true, false}) {
        SCOPED_TRACE(isPhoneLast);
        Subscribe(true);
        auto& run = PlayOnPage(phone);
        ReadIn(run, {2, 1});
        // The phone reads in slot 1. Turned once more after the tablet's choice, a page makes 1
        // the newest; otherwise 2 stays the newest.
        const auto turnPage = [&] { Slots(run).SaveSlide({7, 1}, 701, ++slide, {}); };
        turnPage();
        Pass(5s);
        Choose(PlayOnPage(tablet), 2);
        if (isPhoneLast)
            turnPage();
        Pass(5s);
        // This is the phone leaving the story. In the second round it must not bring slot 1 back.
        Wait(run.Get<ISlotsCache>().RenewCache({}));
        Pass(10s);
        // With one slot left open, the newer save stays and the other rests, so the active slot
        // shows which was taken for the newer.
        Subscribe(false);
        for (auto* device : {&phone, &tablet}) {
            Kill(*device);
            EXPECT_EQ(Slots(PlayOnPage(*device)).GetActiveSlot(7).Index, isPhoneLast ? 1 : 2);
        }
        for (auto* device : {&phone, &tablet})
            Kill(*device);
    }
}

// The page has stood open since before the subscription ended.
TEST_F(ChosenSlotTest, ASaveThatRestsIsntBegunAnew)
{
    Vera().stories[7].ownSlots = 1;
    Subscribe(true);
    auto& run = PlayOnPage(phone);
    ReadIn(run, {1, 2});
    Choose(PlayOnPage(tablet), 1);
    Subscribe(false);
    auto& resets = run.Get<IResetProgressService>();
    // The phone still takes slot 2 for open, so the refusal has to come before anything is erased:
    // chapter 701 must be there afterwards.
    EXPECT_THROW(Wait(resets.ResetStoryProgress({7, 2})), SaveRests);
    EXPECT_THROW(Wait(resets.ResetProgressToChapter({7, 2}, FakeChapters::Make(7, 1))), SaveRests);
    OpenPage(run);
    EXPECT_EQ(Slots(run).GetLastChapter({7, 2}), 701);
}

// The subscription's place was chosen last, and nothing was read there before it closed.
TEST_F(ChosenSlotTest, TheNextPlaceOpensAsItWasNamedAndTheStoryGoesOnWhereItIs)
{
    Vera().stories[7].ownSlots = 1;
    Vera().balance.donuts = 100;
    Subscribe(true);
    auto& run = PlayOnPage(phone);
    Begin(run, 1);
    // The purchase comes in the second round, since a bought place no longer closes with the
    // subscription.
    for (const bool isPaid : {false, true}) {
        SCOPED_TRACE(isPaid);
        Subscribe(true);
        OpenPage(run);
        // Chosen but not read in: when the place closes and opens again, it is there to be used,
        // but the story stays in slot 1, where its chapter is.
        Choose(run, 2);
        Subscribe(false);
        OpenPage(run);
        EXPECT_EQ(Slots(run).GetNextSlot(7), 2);
        if (isPaid)
            EXPECT_EQ(Wait(Slots(run).BuySlotAsync(7, 30)), SlotPurchaseResult::HardCurrencyPurchase);
        else
            Subscribe(true); // on another device
        OpenPage(run);
        for (auto* const now : {&run, &PlayOnPage(tablet)}) {
            EXPECT_FALSE(Slots(*now).GetSlotViewModels(7).at(2)->IsResting);
            EXPECT_EQ(Slots(*now).GetActiveSlot(7).Index, 1);
        }
        Kill(tablet);
    }
}

// Whether the page is still loading or has been open for a while.
TEST_F(ChosenSlotTest, NorDoesAChoiceCountThatTheOtherDeviceMadeBeforeByAClockThatIsAhead)
{
    for (const bool isLoading : {true, false}) {
        SCOPED_TRACE(isLoading);
        auto& run = PlayOnPage(phone);
        ReadIn(run, {2, 1});
        loop.MoveClock(1h);
        Choose(PlayOnPage(tablet), 2);
        loop.MoveClock(-1h);

        // While loading, the page's answer is still a second away when slot 1 is chosen; otherwise
        // the page has long been there and Finished takes its place. The choice made last must win
        // both times, though its clock shows an hour less than the tablet's.
        server.wayBack = 2s;
        const auto page = isLoading ? Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::Default) : Finished();
        Pass(1s);
        const auto choice = Slots(run).SelectSlotModelView({7, 1}, true);
        Wait(page), Wait(choice);
        server.wayBack = 0s;
        Pass(10s);
        for (auto* device : {&phone, &tablet}) {
            Kill(*device);
            EXPECT_EQ(Slots(Play(*device)).GetActiveSlot(7).Index, 1);
        }
    }
}

TEST_F(ChosenSlotTest, WhoChoseWithoutANetworkAndWentOnElsewhereStaysThere)
{
    Vera().stories[7].ownSlots = 3;
    for (const bool isLoading : {true, false}) {
        SCOPED_TRACE(isLoading);
        auto& run = PlayOnPage(phone);
        ReadIn(run, {2, 3, 1});
        // Just the phone is cut off, known by its queue. The function holds a reference to this
        // round's run, so it has to be replaced before the next round makes another.
        server.fate = [&](const auto&) { return server.sender == &run.queue ? Fate::Lost : Fate::Answered; };
        const auto page = isLoading ? Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::Default) : Finished();
        Pass(1s);
        const auto choice = Slots(run).SelectSlotModelView({7, 2}, true);
        // The phone's choice of 2 is ten minutes older than the tablet's 3 but reaches the server
        // after it. The time of choosing has to decide, not that of arrival.
        Pass(10min);
        Choose(PlayOnPage(tablet), 3);
        server.fate = [](const auto&) { return Fate::Answered; };
        Wait(page), Wait(choice);
        Pass(1min);
        EXPECT_EQ(Slots(run).GetActiveSlot(7).Index, 3);
        EXPECT_EQ(Slots(PlayOnPage(tablet)).GetActiveSlot(7).Index, 3);
    }
}

TEST_F(ChosenSlotTest, AnOlderGameTakesNoChoiceBackAndWhatItHasChosenCounts)
{
    Vera().stories[7].ownSlots = 3;
    auto& run = PlayOnPage(phone);
    ReadIn(run, {1, 2});
    // The older game names slot 1 without a time. The phone knows a time for its choice of 2, so
    // it keeps that and writes it again.
    PlayOlderGame(1);
    Wait(OpenMenu(run, stories));
    EXPECT_EQ(Slots(run).GetActiveSlot(7).Index, 2);
    Pass(10s);
    EXPECT_EQ(Slots(Play(tablet)).GetActiveSlot(7).Index, 2) << "the phone has written it anew";

    // Here the times remain and only the active slot changes: one that doesn't fit them was chosen
    // by an older game and counts.
    Vera().stories[7].activeSlot = 3;
    Wait(OpenMenu(run, stories));
    EXPECT_EQ(Slots(run).GetActiveSlot(7).Index, 3);
    server.fate = [](const auto&) { return Fate::Lost; };
    Forget(Slots(run).SelectSlotModelView({7, 1}, true));
    Pass(1s);
    Kill(phone);
    // Saving fails while loading works, so the server goes on naming 3. The choice of 1 was stored
    // on the phone in the second before the game ended, and that must be enough.
    server.fate = [](const RequestData& call) { return call.Url.contains("save") ? Fate::Lost : Fate::Answered; };
    EXPECT_EQ(Slots(Play(phone)).GetActiveSlot(7).Index, 1) << "though the server still names the third one";
}

TEST_F(ChosenSlotTest, SavesOfAnOlderGameAreReadOnWhereTheServerSaysAndRestInTheirOrder)
{
    Subscribe(true);
    auto& run = PlayOnPage(phone);
    // Two of the three may stay open. 3 is kept because the server names it, though it was read
    // first; of the others, 1 is older than 2 and rests.
    ReadIn(run, {3, 1, 2});
    Kill(phone);
    PlayOlderGame(3);
    Subscribe(false);
    auto& next = Play(tablet);
    EXPECT_EQ(Slots(next).GetActiveSlot(7).Index, 3) << "before any save was loaded";
    OpenPage(next);
    EXPECT_EQ(Slots(next).GetActiveSlot(7).Index, 3);
    EXPECT_TRUE(Slots(next).GetSlotViewModels(7).at(1)->IsResting);
    Choose(next, 2);
    for (auto* device : {&phone, &tablet}) {
        Kill(*device);
        EXPECT_EQ(Slots(PlayOnPage(*device)).GetActiveSlot(7).Index, 2);
        EXPECT_TRUE(Slots(*device->run).GetSlotViewModels(7).at(1)->IsResting);
    }
}

TEST_F(ChosenSlotTest, WhoBeginsAnewGoesOnThereThoughAnotherSaveRests)
{
    Vera().stories[7].ownSlots = 1;
    Subscribe(true);
    auto& run = PlayOnPage(phone);
    // Slot 2 was read last, so 1 rests when the subscription ends. Starting 2 anew erases what was
    // read there, and that must not make 1 seem the newer one.
    ReadIn(run, {1, 2});
    Subscribe(false);
    OpenPage(run);
    Wait(run.Get<IResetProgressService>().ResetStoryProgress({7, 2}));
    for (auto* const now : {&run, &PlayOnPage(tablet)}) {
        EXPECT_EQ(Slots(*now).GetActiveSlot(7).Index, 2);
        EXPECT_TRUE(Slots(*now).GetSlotViewModels(7).at(1)->IsResting);
    }
}

TEST_F(ChosenSlotTest, AChoiceThatComesLateTakesNobodyOutOfTheChapterThatTheyHaveBegunSince)
{
    auto& run = PlayOnPage(phone);
    ReadIn(run, {1, 2});
    auto& other = PlayOnPage(tablet);
    // The tablet's choice of slot 1 is held back for a minute, in which the phone begins chapter 2
    // in slot 2. When the choice arrives at last, it is older than that chapter and mustn't count.
    server.fate = [&](const auto&) { return server.sender == &other.queue ? Fate::Lost : Fate::Answered; };
    Forget(Slots(other).SelectSlotModelView({7, 1}, true));
    Pass(1min);
    Begin(run, 2, 2);
    server.fate = [](const auto&) { return Fate::Answered; };
    Pass(1min);
    for (auto* device : {&phone, &tablet}) {
        Kill(*device);
        EXPECT_EQ(Slots(PlayOnPage(*device)).GetActiveSlot(7).Index, 2);
    }
}

TEST_F(ChosenSlotTest, WhatWasChosenOrOpenedWithoutANetworkIsntNewerThanWhatWasReadElsewhereSince)
{
    auto& run = PlayOnPage(phone);
    ReadIn(run, {2, 1});
    auto& other = PlayOnPage(tablet);
    for (const bool isOpened : {true, false}) {
        SCOPED_TRACE(isOpened);
        // Puts both devices back to slot 1, so that each round begins alike.
        Choose(run, 1);
        OpenPage(other);
        server.fate = [&](const auto&) { return server.sender == &run.queue ? Fate::Lost : Fate::Answered; };
        Forget(OrLogged(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::Default)));
        // Opening a slot and choosing it are both tried, since either could be stamped with the
        // time of its late arrival. The tablet's 2 comes five minutes after them and must stay.
        if (isOpened)
            Forget(Settled(Slots(run).PrepareSlot({7, 1})));
        else
            Forget(OrLogged(Slots(run).SelectSlotModelView({7, 1}, true)));
        Pass(5min, 1s);
        Choose(other, 2);
        server.fate = [](const auto&) { return Fate::Answered; };
        Pass(1min);
        for (auto* const device : {&run, &other}) {
            Wait(OpenMenu(*device, stories));
            EXPECT_EQ(Slots(*device).GetActiveSlot(7).Index, 2);
        }
    }
}

// The server takes a new slot late, and tells of it later still.
TEST_F(ChosenSlotTest, ANewSlotKeepsItsNameWhoeverOpensItAtOnce)
{
    server.backend.lag = 2s;
    auto& run = PlayOnPage(phone);
    Begin(run, 1);
    // Saves of the slot are refused at first, so the name is kept on the phone and sent again
    // later.
    server.fate = [](const RequestData& call) {
        return call.Url.contains("save_story") ? Fate::Refused : Fate::Answered;
    };
    Wait(OrLogged(Slots(run).SelectSlotModelView({7, 2}, true)));
    const auto edited = Slots(run).GetSlotViewModels(7).at(2);
    edited->SlotName = "Second life";
    Wait(OrLogged(Slots(run).SaveStoryData(edited)));
    server.fate = [](const auto&) { return Fate::Answered; };
    // Waits up to a minute, 600 times 100 ms, for the name to reach the server. 200 ms later its
    // lag of 2 s still hides the slot from lists, and just then the page is loaded.
    for (int i = 0; i < 600 && SavedName("vera").isEmpty(); ++i)
        Pass(100ms);
    ASSERT_EQ(SavedName("vera"), "Second life");
    Pass(200ms);

    const auto page = Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::Default);
    EXPECT_EQ(Slots(run).GetSlotViewModels(7).at(2)->SlotName, "Second life") << "while the page loads";
    // Opening saves the slot too; a slot made afresh because the list lacks it would overwrite the
    // name.
    Open(run, {7, 2});
    Wait(page);
    Pass(1min);
    EXPECT_EQ(SavedName("vera"), "Second life");
}

// It starts again before the server tells of the slot, and perhaps without having heard that it was saved.
TEST_F(ChosenSlotTest, NorDoesItLoseThatWhenTheGameEndsAtOnce)
{
    server.backend.lag = 2s;
    for (const auto fate : {Fate::Answered, Fate::AnswerLost})
        for (const bool isPageOpen : {true, false}) {
            // Each combination gets a player of its own, so nothing is left over from the round
            // before.
            const auto player = QString("%1 %2").arg(int(fate)).arg(isPageOpen);
            SCOPED_TRACE(player.toStdString());
            server.PlayerOf(player).stories[7].ownSlots = 2;
            auto& run = Play(phone, player);
            OpenPage(run);
            Begin(run, 1);
            server.fate = [=](const RequestData& call) {
                return call.Url.contains("save_story") ? fate : Fate::Answered;
            };
            const auto edited = Slots(run).GetSlotViewModels(7).at(2);
            edited->SlotName = "Second life";
            // Not waited for, as the game has to end at the very moment when the server has the
            // name.
            Forget(Slots(run).SaveStoryData(edited));
            while (SavedName(player).isEmpty())
                Pass(10ms, 10ms);
            // 50 ms let the answer reach the phone but stay far below the lag of 2 s. Where the
            // answer is lost, the phone ends without knowing that its save arrived.
            if (fate == Fate::Answered)
                Pass(50ms, 10ms);
            Kill(phone);
            server.fate = [](const auto&) { return Fate::Answered; };
            auto& next = Play(phone, player);
            const auto page = isPageOpen ? Slots(next).LoadSlotsAsync(7, SlotsLoadingMode::Default) : Finished();
            Open(next, {7, 2});
            Wait(page);
            Pass(1min);
            EXPECT_EQ(SavedName(player), "Second life");
            Kill(phone);
        }
}

TEST_F(ChosenSlotTest, AListThatWasAskedForWhileAChapterWasSavedDoesntTakeItBack)
{
    auto& run = PlayOnPage(phone);
    // The lag hides the new chapter from a list asked for right after the save, and the slow way
    // back keeps both answers under way together.
    server.backend.lag = 2s;
    server.wayBack = 4s;
    const auto beginning = Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0);
    // Stops as soon as the server has been called for the chapter, or after a minute. The list
    // asked for now is still without it, and mustn't erase 701 from the phone.
    for (int i = 0; i < 6000 && server.calls.back() != "user/save_chapter/"; ++i)
        Pass(10ms, 10ms);
    const auto list = run.Get<ISaverService>().UpdateSaveData();
    Wait(beginning), Wait(list);
    EXPECT_EQ(Slots(run).GetLastChapter({7, 1}), 701);
}

TEST_F(ChosenSlotTest, WhoNamesASlotDoesntTakeBackWhatWasChosenElsewhere)
{
    auto& run = PlayOnPage(phone);
    ReadIn(run, {2, 1});
    Choose(PlayOnPage(tablet), 2);

    // The phone still takes slot 1 for the active one. Saving its name must send the name without
    // that outdated choice, or the tablet's 2 would be lost.
    const auto edited = Slots(run).GetSlotViewModels(7).at(1);
    edited->SlotName = "First life";
    Wait(Slots(run).SaveStoryData(edited));
    Pass(10s);
    EXPECT_EQ(Vera().stories[7].activeSlot, 2);
}

} // namespace
