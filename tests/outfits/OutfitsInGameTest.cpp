/*
 * Plays the whole game by script, from the start to the menu, stories, store and wardrobe, and
 * checks how bought outfits get there. Play runs lines that tap, look for things on screen or
 * change the server behind the game's back, and fails when a step does. Between the scripts the
 * tests ask the game's own services what is loaded, who stands in the wardrobe and which costume
 * was saved. Much of it is about timing: lists that come late or not at all, and purchases made
 * elsewhere while a page is open.
 */
#include "characters/CharacterModel.h"
#include "characters/IOutfitContainerService.h"
#include "economy/store/IStoreService.h"
#include "platform/Scenes.h"
#include "save/ISlotsService.h"
#include "story/StoryLoadService.h"
#include "story/WardrobeStoryScreenFactory.h"
#include "story/gameplay/OpenStory.h"
#include "tests/support/GameTest.h"
#include "wardrobe/panels/WardrobeController.h"

using namespace Code;
using namespace testing;

namespace {

// The first two are the ids that "server outfit" takes; Lev is the character who wears the second.
constexpr int ScarletCape = 1, ArchivistsOutfit = 2, Lev = 12;

struct OutfitsInGameTest : GameTest
{
    // Looked up at each call and not kept, because scripts restart the game in between.
    IOutfitContainerService& Outfits() { return Get<IOutfitContainerService>(); }
    Container& Scene() { return *Get<Scenes>().Current(); }
    void Pass(Seconds time) { Wait(DelayRealtime(time)); }
};

// From the game's start to the menu.
TEST_F(OutfitsInGameTest, TheMenuOpensWithoutThemAndTheyComeWhenTheServerDoes)
{
    // The clock starts once the restart has been played, so only the way to the menu is measured.
    const auto open = [this](const QString& weather) {
        EXPECT_TRUE(Play(weather + "\nrestart"));
        const auto from = loop.RealTime();
        EXPECT_TRUE(Play(InMenu));
        return loop.RealTime() - from;
    };
    ASSERT_TRUE(Play(ComeIn));
    const auto usual = open("server outfit 1");
    EXPECT_TRUE(Outfits().IsPurchased(ScarletCape));
    // A silent server may cost three seconds at most: if the menu usually takes 4 s, it has to be
    // there within 7.
    EXPECT_LE(open("server fault Wardrobe silence times 0\nserver fault get_images silence times 0"), usual + 3s);
    EXPECT_FALSE(Outfits().IsLoaded());
    EXPECT_TRUE(Play("server faults off"));
    // Neither a restart nor a tap helps here; the game has to ask again by itself within this
    // time.
    Pass(30s);
    EXPECT_TRUE(Outfits().IsPurchased(ScarletCape));
}

TEST_F(OutfitsInGameTest, AnOutfitThatBecomesKnownOpensTheWardrobeOnAStorysPage)
{
    // The story's page is opened while the lists are still unknown, so its wardrobe button has to
    // notice the outfit when it arrives later.
    ASSERT_TRUE(Play(ComeIn + "server outfit 1\nserver fault Wardrobe silence times 0\nrestart\n" + InMenu +
                     "tap Все истории\ntap Фонарщица\nsee wardrobe\nserver faults off\n"));
    Pass(30s);
    EXPECT_TRUE(Play("tap wardrobe\nsee wear"));
}

TEST_F(OutfitsInGameTest, AnOutfitIsWornInAStoryThatWasNeverBegun)
{
    ASSERT_TRUE(Play(ComeIn + "server outfit 2"));
    // The server gave the outfit without the game's doing, so the lists are fetched anew before
    // the model is taken from them.
    ASSERT_TRUE(Wait(Outfits().RefreshData()));
    const auto outfit = Outfits().GetOutfitModelById(ArchivistsOutfit);
    ASSERT_TRUE(Wait(Scene().Get<StoryLoadService>().LoadAndOpenWardrobeStoryScreen(outfit)));
    // Nothing taps wear: opening the wardrobe for an outfit is enough to have it put on and saved,
    // though the story has no progress yet.
    ASSERT_TRUE(Play("see wear\nwait 2\npicture outfit_worn"));
    auto& wardrobe = Scene().Get<WardrobeController>();
    EXPECT_EQ(wardrobe.Character()->Id, Lev);
    const auto worn = Get<ISlotsService>().GetCharacterSaveCostumes({outfit->StoryId, 1}, Lev, false);
    ASSERT_TRUE(worn);
    EXPECT_EQ(worn->CurrentCostumeId, outfit->OutfitId);
}

// Their pieces aren't free, and who owns one can dress whom they haven't met.
TEST_F(OutfitsInGameTest, AStoryOpensWithoutThemAndItsWardrobeWaitsForThem)
{
    // The delay is long enough for the chapter to begin without the lists. The wardrobe then shows
    // its wear button only after they have come, which the two IsLoaded checks pin down.
    ASSERT_TRUE(Play(ComeIn + "server outfit 2\nserver fault Wardrobe late lasts 8 times 0\nrestart\n" + InMenu +
                     "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"));
    EXPECT_FALSE(Outfits().IsLoaded());
    ASSERT_TRUE(Play("tap topPanel\ntap menu\ntap Гардероб\nsee wear\n"));
    EXPECT_TRUE(Outfits().IsLoaded());
    // Lev is offered because outfit 2 is his, not because the story has introduced him.
    ASSERT_TRUE(Play("tap head1\nwait 3"));
    EXPECT_EQ(Scene().Get<WardrobeController>().Character()->Id, Lev);
}

// From the store over the story, whether it was opened from the wardrobe or from a slide.
TEST_F(OutfitsInGameTest, WhoBuysAnOutfitInAStoryPutsItOnThere)
{
    // Character 0 is the hero, whose costumes are saved apart from the others'. Call it only when
    // that character's costume has been saved, as the result is used without a check.
    const auto wornBy = [this](int character) {
        const auto slot = Get<OpenStory>().Slot();
        auto& saves = Get<ISlotsService>();
        return (character == 0 ? saves.GetSaveCostumes(slot, false)
                               : saves.GetCharacterSaveCostumes(slot, character, false))
            ->CurrentCostumeId;
    };
    // The first take asks for the purchase and Купить confirms it; the same button then reads В
    // гардероб, so the second take leads to the wardrobe and the store must be gone.
    const QString buy = "tap take\ntap Купить\nsee В гардероб\ntap take\ngone StoreScreen\nsee wear\nwait 3\n";
    ASSERT_TRUE(Play(ComeIn + "server balance stars 100\naway 1\ntap Все истории\ntap Фонарщица\ntap play\n"
                              "tap beginChapter\nsee phrase\nwait 3"));
    Get<IStoreService>().TryGetStoreScreen(true)->SelectTab(StoreButtonType::Outfits);
    ASSERT_TRUE(Play("tap outfit0_0\n" + buy));
    EXPECT_EQ(wornBy(0), 11303);
    // The wardrobe is still open from the first purchase, so this is the way from the wardrobe,
    // while the first one came from a slide. The 100 stars have to pay for both.
    Get<IStoreService>().TryGetStoreScreen(true)->SelectTab(StoreButtonType::Outfits);
    ASSERT_TRUE(Play("tap outfit1_0\n" + buy));
    EXPECT_EQ(Scene().Get<WardrobeController>().Character()->Id, Lev);
    EXPECT_EQ(wornBy(Lev), Outfits().GetOutfitModelById(ArchivistsOutfit)->OutfitId);
    EXPECT_TRUE(Play("tap leaveWardrobe\ngone WardrobeWidget\nsee phrase"));
}

TEST_F(OutfitsInGameTest, WhoDoesntWaitForTheWardrobeIsBackAtTheOutfit)
{
    // Expects an open preview of an owned outfit. Taking it must show a loading screen that can be
    // left, and going back must bring the preview again, all within ten seconds. A failed ASSERT
    // ends only this lambda, not the test.
    const auto waitInVain = [this](const QString& weather) {
        SCOPED_TRACE(weather.toStdString());
        ASSERT_TRUE(Play(weather + "\ntap take\n"));
        const auto tapped = loop.RealTime();
        EXPECT_TRUE(
            Play("see leaveLoading\ngone PreviewScreen\nback LoadingScreen\nsee PreviewScreen\nsee В гардероб\n"));
        EXPECT_LT(loop.RealTime() - tapped, 10s);
    };
    ASSERT_TRUE(Play(ComeIn + "server balance stars 100\naway 1\ntap tileOutfits\ntap outfit0_0\ntap take\ntap Купить\n"
                              "see В гардероб"));
    waitInVain("server stop");
    // The outfit cost 40 of the 100 stars, hence 60. The second round starts from the gallery in
    // the profile, to show that the way back is the same from there.
    ASSERT_TRUE(Play("server return\ntap close\ngone PreviewScreen\nsee 60\ntap Профиль\ntap gallery\ntap outfit0_0"));
    waitInVain("server fault / silence times 0");
    // Nor is the room waited for when all else has come at last.
    ASSERT_TRUE(Play("server faults off\nserver fault Data/Slides late lasts 9 times 0\n"
                     "server fault /img/ silence times 0\ntap take\nsee leaveLoading"));
    auto& window = game->Running().Window();
    // Going back any earlier would only repeat the rounds above. Here the wardrobe's screen
    // already exists, but its pictures never answer, so the loading screen is still in front.
    Wait(WaitUntil([&] { return FindItem(*window.contentItem(), "WardrobeStoryScreen") != nullptr; }, {}));
    EXPECT_TRUE(Play("back LoadingScreen\nsee PreviewScreen"));
    // When the wardrobe was really reached, leaving it leads to the gallery, and the preview is
    // not shown again.
    EXPECT_TRUE(Play("server faults off\ntap take\nsee wear\ntap leaveWardrobe\ngone WardrobeStoryScreen\n"
                     "see GalleryScreen\ngone PreviewScreen"));
}

// It says itself what can be worn.
TEST_F(OutfitsInGameTest, WhoBuysAnOutfitWhereASlideAsksIsToldWhereItWaits)
{
    // The slide has opened a wardrobe of its own, so unlike after a purchase at a phrase there is
    // no button to go and wear the cape, only the text saying where it waits.
    ASSERT_TRUE(Play(ComeIn + "server balance stars 100\naway 1\ntap Все истории\ntap Фонарщица\ntap play\n"
                              "tap beginChapter\nsee phrase\nslide 101059\nsee wear"));
    Get<IStoreService>().TryGetStoreScreen(true)->SelectTab(StoreButtonType::Outfits);
    EXPECT_TRUE(Play("tap outfit0_0\ntap take\ntap Купить\nsee Уже ваше. Ждёт в гардеробе своей истории.\n"
                     "gone В гардероб"));
}

// Here the game shows it for sale, and too few stars for it.
TEST_F(OutfitsInGameTest, NobodyIsLedToStarsForAnOutfitThatTheyHaveBoughtElsewhere)
{
    // What a purchase on another device leaves behind: 45 stars less the cape's 40 are 5, too few
    // to buy it again.
    const QString buyElsewhere = "server outfit 1\nserver balance stars 5\n";
    const QString shop = "tap tileOutfits\nsee Алый обход\nwait 3\n";
    // Every case begins with a new game, so none inherits the outfit or the balance of the one
    // before.
    const auto begin = [&](const QString& steps) {
        BeginAnew();
        return Play(ComeIn + "server balance stars 45\naway 1\n" + steps);
    };
    // The shop is open when the player comes back, and the tile has to turn from a price into Ваш.
    EXPECT_TRUE(begin(shop + buyElsewhere + "away 3\nsee 5\nsee Ваш\ntap outfit0_0\nsee В гардероб"));
    EXPECT_TRUE(begin(buyElsewhere + "tap tileOutfits\nsee Новолуние\ngone Алый обход")) << "it opens later";
    // The same with the preview open: its button must change too.
    EXPECT_TRUE(begin(shop + "tap outfit0_0\nsee PreviewScreen\nwait 2\n" + buyElsewhere + "away 3\nsee В гардероб"));
    // The game learns of the 5 stars first and of the outfit not at all, since nobody goes away
    // after it was given. The tap on the price must therefore find out that it is owned, and not
    // open a popup about missing stars.
    EXPECT_TRUE(begin(shop + "server balance stars 5\naway 1\nwait 3\nserver outfit 1\ntap outfit0_0buy\nwait 3\n"
                             "gone popup\nsee Ваш"))
        << "the page was open all the time";
}

TEST_F(OutfitsInGameTest, TheOwnOutfitsThatStandOpenLearnOfOneThatCameFromElsewhere)
{
    // The gallery isn't opened again: coming back after being away must be enough for the new
    // outfit to appear in it.
    EXPECT_TRUE(
        Play(ComeIn + "tap Профиль\ntap gallery\nsee GalleryScreen\nwait 2\nserver outfit 1\naway 3\nsee outfit0_0"));
}

// The hero's coat belongs to it.
TEST_F(OutfitsInGameTest, TheWardrobeLeadsNobodyToAnOutfitThatTheyHaveBoughtElsewhere)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n"
                              "tap topPanel\ntap menu\ntap Гардероб\nsee wear\nwait 2\n"));
    auto& wardrobe = Scene().Get<WardrobeController>();
    wardrobe.SelectTab(WardrobeButtonType::Costumes);
    auto& panel = *wardrobe.CurrentWardrobePanel();
    // Walks to the first costume that is had only through the store. The limit makes a missing one
    // fail the check below instead of looping for ever.
    for (int i = 0; i < 50 && panel.Piece().Offer != WardrobeOffer::Store; ++i)
        panel.GoToNextItem();
    ASSERT_EQ(panel.Piece().Offer, WardrobeOffer::Store);
    // The panel still believes that the piece is for the store. Tapping wear has to discover the
    // purchase and put the costume on, without a popup.
    ASSERT_TRUE(Play("server outfit 1\ntap wear\nwait 3\ngone popup\n"));
    EXPECT_EQ(Get<ISlotsService>().GetSaveCostumes(Get<OpenStory>().Slot(), false)->CurrentCostumeId, 11303);
}

TEST_F(OutfitsInGameTest, TheWardrobeOfAStoryWithoutChaptersIsToCome)
{
    ASSERT_TRUE(Play(ComeIn));
    // A bare model has no chapters, so there is no wardrobe to load: the call gives false and the
    // player is told so.
    const auto announced = std::make_shared<StoryModel>();
    EXPECT_FALSE(Wait(Scene().Get<StoryLoadService>().LoadAndOpenWardrobeStoryScreen({.StoryModel = announced}, {})));
    EXPECT_TRUE(Play("see Здесь пока темно. Фонарщик уже в пути."));
}

} // namespace
