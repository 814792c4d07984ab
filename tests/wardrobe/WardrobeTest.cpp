/*
 * Tests choosing, buying and wearing clothes through the wardrobe controller, without any window,
 * against simulated devices and a local server. A test opens the wardrobe from a slide or freely,
 * moves to a piece, confirms, and then looks at the price, the save slot, the server's copy and
 * the reported decisions. Time moves only as a test waits or passes it, and the server's fate for
 * requests is swapped to lose or delay them. Restarting replaces the game and its scene but keeps
 * the server and the story's models, so what is found afterwards has come through the saves.
 */
#include "tests/wardrobe/WardrobeWorld.h"

using namespace Code;
using namespace testing;

namespace {

using enum WardrobeButtonType;

constexpr int Jacket = 11301, Evening = 11302, Gown = 11305, Braid = 11601, Crown = 11604, Drop = 11701, Mask = 11703,
              WineAndSmoke = 11802, Dawn = 11901, Dusk = 11903, LevsGlasses = 12701, LevsHat = 12703, LevsMask = 12702;

struct WardrobeTest : Test, WardrobeWorld
{
    std::vector<bool> decisions; // whether something new was put on
    // Belongs to the controller of the current scene, so Open subscribes anew each time. The
    // decisions are not cleared by that and add up over restarts.
    Subscription listening;

    WardrobeTest()
    {
        Play(phone);
        Open();
    }
    void Open()
    {
        Wait(Enter(*phone.run));
        listening = Wardrobe().OnSuccessfullySelectedItem.Subscribe([this](bool isNew) { decisions.push_back(isNew); });
    }
    // The scene has to be left before its game is killed, and a new game must run before a scene
    // can be entered in it.
    void Restart()
    {
        Leave();
        Kill(phone);
        Play(phone);
        Open();
    }
    // A character of 0 is the main character, here and in the helpers below.
    void Ask(WardrobeButtonType tab, std::vector<int> ids, int character = 0, bool isWithoutCurrent = false)
    {
        ASSERT_TRUE(Wait(Wardrobe().OpenWardrobeChoice(Asking(tab, ids, character, isWithoutCurrent))));
    }
    // Asks for the current panel each time, because choosing a tab or opening the wardrobe again
    // can change it.
    WardrobePiece Piece() { return Wardrobe().CurrentWardrobePanel()->Piece(); }
    // False when the tab hasn't got it.
    bool TryOn(WardrobeButtonType tab, int id)
    {
        Wardrobe().SelectTab(tab);
        auto& panel = *Wardrobe().CurrentWardrobePanel();
        // Looks before it moves, so a piece that is already selected is found without a step. With
        // a count of 3 it looks at three pieces at most, one full round from wherever the panel
        // stands.
        for (int i = panel.Piece().Count; i > 0; --i) {
            if (panel.Piece().Model->Id == id)
                return true;
            panel.GoToNextItem();
        }
        return false;
    }
    void Confirm() { Wait(Wardrobe().CurrentWardrobePanel()->Confirm()); }
    int Donuts() { return Player().balance.donuts; }
    // Reads the slot's save and not the panel, so a piece that is only tried on doesn't count.
    // Where nothing is stored it gives the id of an empty record.
    int Worn(WardrobeButtonType tab, int character = 0)
    {
        return WardrobeKind::Get(tab, true)
            .Load(scene->Get<ISlotsService>(), story.Slot(), character)
            .value_or(WardrobeItemSaveData())
            .CurrentId;
    }
    // Paths are compared whole, so "user/save" doesn't count "user/save_story".
    auto Calls(const QString& path) { return std::ranges::count(server.calls, path); }

    // On another device, where the player wears it from then on.
    void PutOnElsewhere(int hair, int character = 0)
    {
        // The tablet is started on first use and then goes on running, so later calls act on the
        // same device.
        auto& other = tablet.run ? *tablet.run : Play(tablet);
        auto& saves = other.Get<ISlotsService>();
        auto& equipped = other.Get<IChaptersEquippedItemsService>();
        // The tablet loads the server's state before it stores anything, so its change builds on
        // the newest save.
        Wait(saves.LoadSlotsAsync(1, SlotsLoadingMode::Default));
        Wait(saves.LoadUserStoryGameDataAsync({1, 1}));
        // The choice goes into the slot here and into the chapter's equipped items below;
        // ExpectOnServer checks both places.
        WardrobeKind::Get(Hairs, true).Store(saves, {1, 1}, character, {hair, {}});
        const auto& chapter = story.currentChapter;
        const auto type = EquippedItemType::HairStyle;
        Wait(character == 0 ? equipped.OnEquippedItem({1, 1}, chapter, type, hair, true)
                            : equipped.OnEquippedItemForCharacter({1, 1}, chapter, character, type, hair, true));
    }
    // Soon, in the slot and in its chapter.
    void ExpectOnServer(int hair, int character = 0)
    {
        // Leaves time for delayed saves to arrive, then reads the server's own copy instead of
        // asking a device.
        Pass(10s);
        const auto save = *Json::Read<StoryGameData>(Player().stories.at(1).saved.at(1).story["gameData"].Text());
        const auto& chapter = save.chaptersEquippedItems->Data.at(1).at(1);
        const auto& others = save.wardrobeCharactersData->wardrobeCharactersData;
        EXPECT_EQ(character == 0 ? save.currentHairStylesId : others.at(character).currentHairStylesId, hair);
        EXPECT_EQ(character == 0 ? chapter.HairStyleId : chapter.CharactersHairStyles.at(character), hair);
    }
};

TEST_F(WardrobeTest, WhatASlideOffersIsPaidOnceAndWornFromThenOn)
{
    const int before = Donuts();
    Ask(Costumes, {Gown, Evening});
    EXPECT_EQ(Piece().Model->Id, Gown);
    EXPECT_EQ(Piece().Price, 25);
    // Two are offered and the third is what they have on, as the slide doesn't exclude it.
    EXPECT_EQ(Piece().Count, 3);
    Confirm();
    EXPECT_THAT(decisions, ElementsAre(true));
    EXPECT_EQ(Donuts(), before - 25);

    Ask(Accessories, {Drop, Mask});
    // The panel opens on Mask although Drop is named first, so the order of the ids alone doesn't
    // decide where it starts.
    EXPECT_EQ(Piece().Model->Id, Mask);
    Confirm();
    Ask(Accessories, {LevsMask}, Lev);
    Confirm();
    // The three purchases cost 25, 8 and 6, so 39 donuts are gone by now.
    EXPECT_EQ(Donuts(), before - 25 - 8 - 6);

    Restart();
    EXPECT_EQ(Worn(Costumes), Gown);
    EXPECT_EQ(Worn(Accessories), Mask);
    EXPECT_EQ(Worn(Accessories, Lev), LevsMask);
    // The same offer again: the gown is owned now, so it costs 0, the decision is false because
    // nothing new is put on, and the balance stays.
    Ask(Costumes, {Gown, Evening});
    EXPECT_EQ(Piece().Price, 0);
    Confirm();
    EXPECT_THAT(decisions.back(), false);
    EXPECT_EQ(Donuts(), before - 25 - 8 - 6);
}

TEST_F(WardrobeTest, WhatASlideOfferedWaitsInTheFreeWardrobeOfEverySlotAtItsPrice)
{
    // The second slot has to exist on the server before the restart, for the new game to load it.
    server.PlayerOf("vera").stories[1].ownSlots = 2;
    Restart();
    Ask(Costumes, {Gown, Evening});
    ASSERT_TRUE(TryOn(Costumes, Evening));
    Confirm();

    auto& saves = scene->Get<ISlotsService>();
    // Changing slots takes three steps in this order: the saves select it, the story points to it,
    // and Load reads that slot through story.Slot().
    Wait(saves.SelectSlotModelView({1, 2}, true));
    story.SlotIndex = 2;
    Wait(Load(*scene, story.Slot(), story.currentChapter));
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    // The second slot has its own clothes: Evening was put on in the first one only.
    EXPECT_EQ(Worn(Costumes), Jacket);
    // Gown was offered in the first slot but not bought, so here it can be tried on and still
    // costs 25.
    ASSERT_TRUE(TryOn(Costumes, Gown));
    EXPECT_EQ(Piece().Price, 25);
    ASSERT_TRUE(TryOn(Costumes, Evening));
    ASSERT_TRUE(TryOn(Costumes, Jacket));

    Wait(saves.SelectSlotModelView({1, 1}, true));
    story.SlotIndex = 1;
    Wait(Load(*scene, story.Slot(), story.currentChapter));
    // Back in the first slot, its own choice is still there.
    EXPECT_EQ(Worn(Costumes), Evening);
}

// Both are dressed in the menu's room, one after the other.
TEST_F(WardrobeTest, WhatWasBoughtInOneStoryIsForSaleInAnother)
{
    Ask(Costumes, {Gown});
    Confirm();
    EXPECT_EQ(Piece().Price, 0);
    Wardrobe().CloseWardrobe();
    auto other = *story.currentStoryModel;
    // Only the story's id differs. The pieces and their ids stay the same, so a price that comes
    // back can only be due to the story.
    other.id = 2;
    story.currentStoryModel = std::make_shared<StoryModel>(other);
    phone.run->stories.SetStoriesModels({story.currentStoryModel});
    Wait(Load(*scene, {2, 1}, FakeChapters::Make(2, 1)));
    Ask(Costumes, {Gown});
    // The same gown cost 0 a moment ago in story 1.
    EXPECT_EQ(Piece().Price, 25);
}

// Whoever reads "free with a subscription" subscribes for it.
TEST_F(WardrobeTest, ASlideAsksForDonutsOnlyWhereSomethingThatIsntTheirsCostsThem)
{
    // Asks about a slide without opening it, so no panel and no selection is involved.
    const auto asks = [this](WardrobeButtonType tab, std::vector<int> ids, int character = 0) {
        return Wardrobe().AsksForDonuts(*Asking(tab, std::move(ids), character));
    };
    EXPECT_TRUE(asks(Costumes, {Evening, Gown}));
    EXPECT_TRUE(asks(Accessories, {LevsMask}, Lev));
    EXPECT_FALSE(asks(Hairs, {Braid, Crown}));
    EXPECT_FALSE(asks(Makeup, {WineAndSmoke})) << "it costs stars";
    EXPECT_FALSE(Wardrobe().AsksForDonuts(SlideModel()));
    // A reference into the story's own list, so assigning to it changes what the next scene finds
    // there. The shared model is replaced by a changed copy and kept in "usual" to be put back.
    auto& gown = *std::ranges::find(*story.AllCompositeCostumesModels, Gown, [](const auto& one) { return one->Id; });
    auto ofOutfit = *gown;
    ofOutfit.Outfit.IsOutfit = true;
    const auto usual = std::exchange(gown, std::make_shared<CompositeCostumeModel>(ofOutfit));
    // The scene is built anew so that it reads the changed list; the same is needed after the old
    // model is put back.
    Restart();
    EXPECT_FALSE(asks(Costumes, {Evening, Gown})) << "it is had with its outfit, for stars";
    gown = usual;
    Restart();

    Ask(Costumes, {Gown});
    Confirm();
    // With the gown owned, only Evening is left, and that costs no donuts.
    EXPECT_FALSE(asks(Costumes, {Evening, Gown}));
}

TEST_F(WardrobeTest, ADearerPieceIsOnlyPaidWhenTheNewPriceWasSeen)
{
    const int before = Donuts();
    // The server now wants 30 while the game still knows the gown at 25.
    server.backend.prices[{int(PurchaseObjectType::CompositeCostume), Gown}] = 30;
    Ask(Costumes, {Gown});
    // The first confirmation takes nothing and puts nothing on, but it brings the new price. Only
    // the second one, with 30 on show, pays.
    Confirm();
    EXPECT_EQ(Donuts(), before);
    EXPECT_EQ(Worn(Costumes), Jacket);
    EXPECT_EQ(Piece().Price, 30);
    EXPECT_THAT(decisions, IsEmpty());
    Confirm();
    EXPECT_EQ(Donuts(), before - 30);
    EXPECT_EQ(Worn(Costumes), Gown);
}

TEST_F(WardrobeTest, ASlideThatOnlySellsLetsThePlayerGo)
{
    // Seven donuts are too few for the gown, which costs 25.
    Player().balance.donuts = 7;
    Ask(Costumes, {Gown}, 0, true);
    EXPECT_TRUE(Wardrobe().IsPaidOnly());
    Confirm();
    EXPECT_THAT(decisions, IsEmpty());
    // The button still works after a purchase that came to nothing, so the player isn't held on
    // the slide.
    EXPECT_TRUE(Wardrobe().CurrentWardrobePanel()->CanConfirm());
    // The same offer without the exclusion: they can keep what they wear, so it isn't a slide that
    // only sells.
    Ask(Costumes, {Gown});
    EXPECT_FALSE(Wardrobe().IsPaidOnly());
}

TEST_F(WardrobeTest, WhoBuysInTheFreeWardrobeStaysThere)
{
    // The offer alone makes the piece known to the free wardrobe; it is closed without a
    // confirmation.
    Ask(Makeup, {WineAndSmoke});
    Wardrobe().CloseWardrobe();
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    const int stars = Player().balance.stars;
    ASSERT_TRUE(TryOn(Makeup, WineAndSmoke));
    Confirm();
    EXPECT_EQ(Player().balance.stars, stars - 5);
    // Buying here puts the piece on but reports no decision, so the wardrobe stays open. The
    // second confirmation finds it worn already and reports false.
    EXPECT_THAT(decisions, IsEmpty());
    EXPECT_TRUE(Piece().IsOwned);
    EXPECT_EQ(Worn(Makeup), WineAndSmoke);
    Confirm();
    EXPECT_THAT(decisions, ElementsAre(false));
}

// Also pieces of other tabs, if they are owned and the player has looked at them.
TEST_F(WardrobeTest, OneConfirmationSavesWhatIsTriedOnOnAllTabs)
{
    // Both slides are only there to bring Crown and Mask into the free wardrobe.
    Ask(Hairs, {Crown});
    Ask(Accessories, {Drop, Mask});
    // Saves that are still on their way have to be sent before the calls are cleared, or they
    // would be counted below.
    Pass(10s);
    server.calls.clear();
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobeForCharacter(Person(Mira))));
    Pass(10s);
    EXPECT_EQ(Calls("user/save_story"), 1) << "they begin in their usual clothes, of all kinds";
    EXPECT_EQ(Calls("user/save"), 1);

    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    EXPECT_THAT(Wardrobe().Tabs(), ElementsAre(Appearances, Costumes, Hairs, Accessories, Makeup));
    // Nothing is selected on a tab that hasn't been opened since the wardrobe was, and a
    // confirmation leaves such a tab alone.
    EXPECT_EQ(Wardrobe().SelectedModel(Hairs), nullptr);
    ASSERT_TRUE(TryOn(Hairs, Crown));
    ASSERT_TRUE(TryOn(Accessories, Mask)); // too dear to go along
    // The confirmation is made on a third tab, so Crown can only be put on by going along with it.
    Wardrobe().SelectTab(Appearances);
    EXPECT_EQ(Wardrobe().SelectedModel(Hairs)->Id, Crown);
    Pass(10s);
    server.calls.clear();
    Confirm();
    Pass(10s);
    EXPECT_EQ(Calls("user/save_story"), 1);
    EXPECT_LE(Calls("user/save"), 1);
    // Crown was owned and looked at, so it went along. Mask was looked at too but has to be
    // bought, and that takes a confirmation on its own tab.
    EXPECT_EQ(Worn(Hairs), Crown);
    EXPECT_NE(Worn(Accessories), Mask);
    EXPECT_THAT(decisions, ElementsAre(true));
}

TEST_F(WardrobeTest, OnlyWhatTheyHaveOnIsMarkedAsWorn)
{
    Ask(Hairs, {Crown});
    EXPECT_FALSE(Piece().IsWorn) << "it is only offered";
    ASSERT_TRUE(TryOn(Hairs, Braid));
    EXPECT_TRUE(Piece().IsWorn);

    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    ASSERT_TRUE(TryOn(Hairs, Crown));
    EXPECT_FALSE(Piece().IsWorn);
    // What they begin with counts as worn on the costumes tab, while Crown stays tried on under
    // hairs.
    Wardrobe().SelectTab(Costumes);
    EXPECT_TRUE(Piece().IsWorn);
    Confirm();
    Wardrobe().SelectTab(Hairs);
    EXPECT_TRUE(Piece().IsWorn) << "it was put on with the rest";

    // Braid is tried on but not confirmed. Opening the wardrobe for somebody else and coming back
    // drops it, so Crown is selected and marked again.
    ASSERT_TRUE(TryOn(Hairs, Braid));
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobeForCharacter(Person(Lev))));
    ASSERT_TRUE(TryOn(Accessories, LevsGlasses));
    EXPECT_TRUE(Piece().IsWorn);
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    Wardrobe().SelectTab(Hairs);
    EXPECT_EQ(Piece().Model->Id, Crown);
    EXPECT_TRUE(Piece().IsWorn);
}

TEST_F(WardrobeTest, NothingIsPutOnSomebodyWhoseTabWasNeverOpened)
{
    // The hat is offered and the slide closed without a confirmation, so it can be had later but
    // isn't worn.
    Ask(Accessories, {LevsHat}, Lev);
    Wardrobe().CloseWardrobe();
    EXPECT_EQ(Worn(Accessories, Lev), LevsGlasses);
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobeForCharacter(Person(Lev))));
    EXPECT_EQ(Wardrobe().SelectedModel(Accessories), nullptr);
    // The accessories tab hasn't been opened, so this confirmation may not touch what Lev wears
    // there.
    Confirm();
    EXPECT_EQ(Worn(Accessories, Lev), LevsGlasses);
    ASSERT_TRUE(TryOn(Accessories, LevsHat));
    Confirm();
    EXPECT_EQ(Worn(Accessories, Lev), LevsHat);
}

// The limits on waiting are part of the test: opening and confirming have to end by themselves
// although no request is answered.
TEST_F(WardrobeTest, OpensWithoutAServerAndWearsWhatIsFree)
{
    Ask(Costumes, {Gown, Evening});
    Pass(10s);
    server.fate = [](const RequestData&) { return Fate::Lost; };
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe(), 5s));
    // The gown has to be paid for and payment needs the server, so this confirmation ends without
    // a decision.
    ASSERT_TRUE(TryOn(Costumes, Gown));
    Wait(Wardrobe().CurrentWardrobePanel()->Confirm(), 30s);
    EXPECT_THAT(decisions, IsEmpty());
    // Evening costs nothing and goes into the phone's own save, without any answer from the
    // server.
    ASSERT_TRUE(TryOn(Costumes, Evening));
    Wait(Wardrobe().CurrentWardrobePanel()->Confirm(), 15s);
    EXPECT_THAT(decisions, ElementsAre(true));
    EXPECT_EQ(Worn(Costumes), Evening);
}

// Four slides that ask for nothing: one without ids, one without a tab, one for somebody who
// doesn't exist, and one with no offer at all. Each has to return false and leave the wardrobe
// closed, so that the slide is shown as usual.
TEST_F(WardrobeTest, ASlideThatAsksForNothingIsAnOrdinaryOne)
{
    EXPECT_FALSE(Wait(Wardrobe().OpenWardrobeChoice(Asking(Costumes, {}))));
    auto noTab = *Asking(Costumes, {Gown});
    noTab.showInWardrobe = ShowInWardrobeEnum::None;
    EXPECT_FALSE(Wait(Wardrobe().OpenWardrobeChoice(std::make_shared<SlideModel>(noTab))));
    EXPECT_FALSE(Wait(Wardrobe().OpenWardrobeChoice(Asking(Costumes, {Gown}, 99))));
    EXPECT_FALSE(Wait(Wardrobe().OpenWardrobeChoice(std::make_shared<SlideModel>())));
    EXPECT_FALSE(Wardrobe().IsOpen());
}

TEST_F(WardrobeTest, TheNewestOpeningWins)
{
    // All three are started before any is waited for. The overtaken ones still have to finish, or
    // whoever waits for them would hang.
    const auto first = Wardrobe().OpenWardrobe();
    const auto second = Wardrobe().OpenWardrobeForCharacter(Person(Lev));
    const auto third = Wardrobe().OpenWardrobeForCharacter(Person(Mira));
    Pass(5s);
    EXPECT_TRUE(first.IsDone() && second.IsDone() && third.Result());
    EXPECT_EQ(Wardrobe().Character()->Id, Mira);
    EXPECT_TRUE(Wardrobe().IsOpen());
}

// The phone has had Braid on until now, so it can only know of Crown by asking the server when it
// opens.
TEST_F(WardrobeTest, OpensInWhatAnotherDeviceHasPutOn)
{
    PutOnElsewhere(Crown);
    ExpectOnServer(Crown);

    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    Wardrobe().SelectTab(Hairs);
    EXPECT_EQ(Piece().Model->Id, Crown);
    EXPECT_EQ(Worn(Hairs), Crown);
    ExpectOnServer(Crown);
    ASSERT_TRUE(TryOn(Hairs, Braid));
    Confirm();
    ExpectOnServer(Braid);
}

TEST_F(WardrobeTest, WhatIsChosenAgainHoldsOverWhatAnotherDeviceHasPutOnSince)
{
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    Wardrobe().SelectTab(Hairs);
    EXPECT_EQ(Worn(Hairs), Braid);
    PutOnElsewhere(Crown);
    ExpectOnServer(Crown);
    // Braid is confirmed again. The phone had it on already, so the decision is false, but it
    // still has to be sent, because the server holds Crown by now.
    Confirm();
    EXPECT_THAT(decisions, ElementsAre(false));
    ExpectOnServer(Braid);

    // The game may end before the server has heard of it.
    PutOnElsewhere(Crown);
    ExpectOnServer(Crown);
    // This time the confirmation is lost on its way. It must be kept on the phone and sent after
    // the restart.
    server.fate = [](const RequestData&) { return Fate::Lost; };
    Confirm();
    server.fate = [](const RequestData&) { return Fate::Answered; };
    Restart();
    ExpectOnServer(Braid);

    // Otherwise there is nothing to save.
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    // Lets the saves from opening go out first, so that the calls counted below can only come from
    // the confirmation.
    Pass(10s);
    server.calls.clear();
    Confirm();
    Pass(10s);
    EXPECT_EQ(Calls("user/save_story") + Calls("user/save"), 0);
}

TEST_F(WardrobeTest, AnOldChoiceNeverComesBackOverANewerOneOfAnotherDevice)
{
    // The game ended before the choice was sent; the server has had the same all along.
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    Wardrobe().SelectTab(Hairs);
    // Makes sure the server has Braid already, so the lost confirmation below would have changed
    // nothing there.
    ExpectOnServer(Braid);
    server.fate = [](const RequestData&) { return Fate::Lost; };
    Confirm();
    server.fate = [](const RequestData&) { return Fate::Answered; };
    // The first restart settles the unsent choice. Once the tablet has put on Crown, the second
    // one must not send Braid again.
    Restart();
    PutOnElsewhere(Crown);
    Restart();
    ExpectOnServer(Crown);

    // The other device goes back to what this one had sent.
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    ASSERT_TRUE(TryOn(Hairs, Braid));
    Confirm();
    ExpectOnServer(Braid);
    // Braid is what this phone sent last, so the second round shows that an equal id from the
    // tablet is still taken as news and not as the phone's own old choice.
    for (const int hair : {Crown, Braid}) {
        PutOnElsewhere(hair);
        ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
        EXPECT_EQ(Worn(Hairs), hair);
        ExpectOnServer(hair);
    }
}

TEST_F(WardrobeTest, WhileTheServerIsSilentNobodyIsDressedOverAnotherDevicesChoice)
{
    constexpr int ponytail = 13602, curls = 13601, levsHair = 12601;
    PutOnElsewhere(ponytail, Mira);
    ExpectOnServer(ponytail, Mira);
    // Only loading the story is late. Other requests are answered, so the phone could save over
    // the tablet's choice if it didn't hold back.
    server.fate = [](const RequestData& request) {
        return request.Url.contains("load_story") ? Fate::Late : Fate::Answered;
    };
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobeForCharacter(Person(Mira)), 5s));
    Wardrobe().SelectTab(Hairs);
    EXPECT_EQ(Piece().Model->Id, curls) << "nothing else is known yet";
    EXPECT_FALSE(Piece().IsWorn);
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobeForCharacter(Person(Lev)), 5s));
    // Nothing is stored for Lev while it isn't known whether another device has dressed him.
    EXPECT_EQ(Worn(Hairs, Lev), 0);
    Wardrobe().SelectTab(Hairs);
    bool isMarked = false;
    // Keeps the state at the last change, so the mark has to appear by itself, without the
    // wardrobe being opened again.
    const auto watching = Wardrobe().OnChanged.Subscribe([&] { isMarked = Piece().IsWorn; });
    Pass(1min);
    server.fate = [](const RequestData&) { return Fate::Answered; };
    Pass(1min);
    // The tablet's ponytail for Mira has held, although the phone had shown her with curls
    // meanwhile.
    ExpectOnServer(ponytail, Mira);
    EXPECT_EQ(Worn(Hairs, Mira), ponytail);
    ExpectOnServer(levsHair, Lev); // whom nobody has dressed before
    EXPECT_TRUE(isMarked);
}

// Its writer has hidden it since.
TEST_F(WardrobeTest, WhoWearsAHiddenLookKeepsItUntilTheyChooseAnother)
{
    // Brings Crown into the free wardrobe, so that there is something to change later besides the
    // look.
    Ask(Hairs, {Crown});
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    ASSERT_TRUE(TryOn(Appearances, Dusk));
    Confirm();
    for (auto& look : *story.AllAppearancesModels)
        if (look->Id == Dusk) {
            // The models are shared, so a changed copy takes the old one's place in the list; the
            // restart then reads it.
            auto hidden = *look;
            hidden.IsHidden = true;
            look = std::make_shared<AppearanceModel>(hidden);
        }
    Restart();

    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    // The hidden look is worn but can't be selected, so the tab has none. Confirming the hair
    // below must not take that for a choice of nothing.
    EXPECT_EQ(Wardrobe().SelectedModel(Appearances), nullptr);
    ASSERT_TRUE(TryOn(Hairs, Crown));
    Confirm();
    EXPECT_EQ(Worn(Hairs), Crown);
    EXPECT_EQ(Worn(Appearances), Dusk);

    Wardrobe().SelectTab(Appearances);
    // From no selection the arrow leads to Dawn. Once they have moved on, the hidden look can't be
    // reached again.
    Wardrobe().CurrentWardrobePanel()->GoToNextItem();
    EXPECT_EQ(Wardrobe().SelectedModel(Appearances)->Id, Dawn);
    EXPECT_FALSE(TryOn(Appearances, Dusk));
}

TEST_F(WardrobeTest, BetweenTwoChaptersALookCountsInTheNextOneAndTheLastOneStaysDone)
{
    auto& saves = scene->Get<ISlotsService>();
    const auto points = [&](int chapter) {
        return scene->Get<IRelationController>().GetRelationsWithCharacter(chapter, 121);
    };
    // The chapter is marked as done before the menu opens, which puts the player between two
    // chapters.
    Wait(saves.SaveLastChapterAsync({1, 1}, story.currentChapter, 9));
    Wait(OpenMenu(*phone.run, stories));
    const int before = points(101);
    ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
    ASSERT_TRUE(TryOn(Appearances, Dusk));
    Confirm();
    Pass(10s);
    // The look changes the points of chapter 101 although it is done, and that chapter must not
    // become unfinished by it.
    EXPECT_NE(points(101), before);
    EXPECT_TRUE(saves.IsChapterDone({1, 1}, 101));
    Restart();
    auto& later = scene->Get<ISlotsService>();
    EXPECT_TRUE(later.IsChapterDone({1, 1}, 101));
    // The next chapter starts with the points of the last one, so 102 has to equal 101 and to
    // differ from the value before the look.
    Wait(later.SaveNewChapterAsync({1, 1}, FakeChapters::Make(1, 2), story.currentChapter, 0));
    EXPECT_EQ(points(102), points(101));
    EXPECT_NE(points(102), before);
}

// A costume of a story whose people are whole pictures brings its points once in each save slot, an appearance sets
// them.
TEST_F(WardrobeTest, ClothesChangeThePointsWithOthers)
{
    // The suit brings 2 points with character 23. The uniform is the main costume and is given no
    // points.
    CostumesModel suit;
    suit.Id = 5;
    suit.CharacterId = 23;
    suit.CharacterPoints = 2;
    CostumesModel uniform;
    uniform.Id = 4;
    uniform.Main = true;
    story.AllCostumesModels =
        std::vector{std::make_shared<const CostumesModel>(uniform), std::make_shared<const CostumesModel>(suit)};
    auto pictures = *story.currentStoryModel;
    // Without the composite wardrobe the story uses the plain costumes set above.
    pictures.isCompositeWardrobe = false;
    story.currentStoryModel = std::make_shared<StoryModel>(pictures);
    const auto points = [&] { return scene->Get<IRelationController>().GetRelationsWithCharacter(101, 23); };
    EXPECT_FALSE(Wait(Wardrobe().OpenWardrobeForCharacter(Person(Lev)))) << "these are the hero's clothes";

    // The game ends in the moment of the choice, and the server hears nothing of it before the next start.
    Ask(Costumes, {5, 4});
    ASSERT_TRUE(TryOn(Costumes, 5));
    Pass(1s);
    server.fate = [](const RequestData&) { return Fate::Lost; };
    // The confirmation is started but not waited for, and the scene and the game end at once. What
    // is found after the restart was therefore stored before the first wait for the server.
    Forget(Wardrobe().CurrentWardrobePanel()->Confirm());
    Leave();
    Kill(phone);
    server.fate = [](const RequestData&) { return Fate::Answered; };
    Play(phone);
    Open();
    EXPECT_EQ(Worn(Costumes), 5);
    EXPECT_EQ(points(), 2);

    // Taking the suit off and putting it on again must not count twice: the points stay at 2 and
    // don't become 4.
    for (const int costume : {4, 5}) {
        Ask(Costumes, {5, 4});
        EXPECT_EQ(Wardrobe().Tabs().size(), 1u);
        ASSERT_TRUE(TryOn(Costumes, costume));
        Confirm();
        EXPECT_EQ(points(), 2);
    }
    Restart();
    EXPECT_EQ(points(), 2);
    // The same change after a restart, so the record that the points were given has to be in the
    // save and not only in memory.
    for (const int costume : {4, 5}) {
        Ask(Costumes, {5, 4});
        ASSERT_TRUE(TryOn(Costumes, costume));
        Confirm();
    }
    EXPECT_EQ(points(), 2);
    // Once more from the menu, after the end of the chapter, where clothes count by another way
    // than on a slide.
    Wait(scene->Get<ISlotsService>().SaveLastChapterAsync({1, 1}, story.currentChapter, 9));
    Wait(OpenMenu(*phone.run, stories));
    for (const int costume : {4, 5}) {
        ASSERT_TRUE(Wait(Wardrobe().OpenWardrobe()));
        ASSERT_TRUE(TryOn(Costumes, costume));
        Confirm();
    }
    EXPECT_EQ(points(), 2);
}

TEST_F(WardrobeTest, WhoWasMetCanBeDressedInThatOrder)
{
    auto& order = scene->Get<IWardrobeCharactersOrderService>();
    EXPECT_THAT(order.CharactersOrderList(), IsEmpty());
    // Six are seen and two remain: the main character, 14, 99 and the second Mira add nothing. The
    // order is that of the first meeting, not of the ids.
    for (const auto& [id, isMain] :
        {std::pair{Mira, false}, {Vera, true}, {14, false}, {99, false}, {Lev, false}, {Mira, false}})
    {
        SlideCharacterModel seen;
        seen.id = id;
        seen.main = isMain;
        order.AddCharacterToOrderIfNeeded(seen);
    }
    EXPECT_THAT(order.CharactersOrderList(), ElementsAre(Mira, Lev));
    // Gives the order time to be saved before the game ends.
    Pass(5s);
    Restart();
    EXPECT_THAT(scene->Get<IWardrobeCharactersOrderService>().CharactersOrderList(), ElementsAre(Mira, Lev));
}

} // namespace
