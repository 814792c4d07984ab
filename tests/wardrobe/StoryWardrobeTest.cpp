/*
 * Plays the whole game by scripts of taps, waits and server commands and checks the wardrobe
 * inside a story, whether the menu opens it or a slide that asks for clothes. A test first comes
 * into the chapter with ComeIn and BeginStory, because Ask rewrites a slide of the chapter that is
 * open; only then does it jump there with "slide 101059". What can't be seen on the screen is read
 * from the services of the current scene or from the window's items.
 */
#include "characters/CharacterModel.h"
#include "characters/LookLists.h"
#include "economy/ICurrencyService.h"
#include "platform/Button.h"
#include "platform/Scenes.h"
#include "save/ISlotsService.h"
#include "story/menu_bar/IStoryWardrobe.h"
#include "story/screen/IStoryScreen.h"
#include "story/stage/vignette/EffectManager.h"
#include "tests/builder/BuilderFixture.h"
#include "tests/story/RewriteSlide.h"
#include "tests/support/FakeOutfits.h"
#include "tests/support/GameTest.h"
#include "ui/loading/ScreenBlackout.h"
#include "ui/popups/PopupWindowSystem.h"
#include "wardrobe/items/WardrobeKinds.h"
#include "wardrobe/panels/WardrobeController.h"

#include <QTest>

using namespace Code;

namespace {

const QString BeginStory = "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n";
const QString OpenWardrobe = "tap topPanel\ntap menu\ntap Гардероб\nsee wear\nwait 2\n";
constexpr int Lamplighter = 1, Lev = 12, Mira = 13, Gown = 11305, Plait = 11601, Crown = 11604, Question = 101059;

struct StoryWardrobeTest : GameTest
{
    // A slide of the open chapter that asks for clothes.
    void Ask(const std::function<void(SlideModel&)>& rewrite = [](SlideModel&) {})
    {
        // The hairstyles go first, so without a rewrite the slide has none to offer. The rewrite
        // runs last and can change what is set here too.
        RewriteSlide(Get<OpenStory>(), Question, [&](SlideModel& slide) {
            slide.hairstyles.clear();
            slide.exclude_current_wardrobe_item = true;
            rewrite(slide);
        });
    }
    static void ForGown(SlideModel& slide)
    {
        slide.showInWardrobe = ShowInWardrobeEnum::Costumes;
        slide.costumes = {Gown};
    }
    WardrobeController& Wardrobe() { return Get<Scenes>().Current()->Get<WardrobeController>(); }
    bool CanBeOpenedFromMenu()
    {
        // The menu bar has to be on the screen already: the item is used without a check for null.
        const auto* bar = FindItem(*game->Running().Window().contentItem(), "StoryMenuBar");
        return bar->property("_buttons").toMap()["Wardrobe"].value<Button*>()->IsInteractable();
    }
};

} // namespace

TEST_F(StoryWardrobeTest, ASlideThatOffersNothingIsAnOrdinaryOne)
{
    ASSERT_TRUE(Play(ComeIn + BeginStory));
    Ask();
    EXPECT_TRUE(CanBeOpenedFromMenu());
    // The jump comes after Ask, so the slide is shown as rewritten. A second later the menu's
    // wardrobe is still locked, and by ten more seconds it has to be free again.
    ASSERT_TRUE(Play("slide 101059\nsee Заколоть или пусть как есть?\nwait 1"));
    EXPECT_FALSE(CanBeOpenedFromMenu()) << "it may still open by itself";
    ASSERT_TRUE(Play("wait 10"));
    EXPECT_TRUE(CanBeOpenedFromMenu());
    EXPECT_TRUE(Play("tap story\ngone Заколоть или пусть как есть?\nsee phrase"));
}

TEST_F(StoryWardrobeTest, WhoIsDressedComesBackToTheSlidesAnswers)
{
    ASSERT_TRUE(Play(ComeIn + BeginStory));
    Ask([](SlideModel& slide) {
        slide.hairstyles = {Plait, Crown};
        // Without children the answer is the only way on, to slide 101060.
        slide.childs.clear();
        slide.choices.emplace_back(ChoiceDto{.id = 1, .slide = 101060}, 0).text = "В Архив";
    });
    // The wardrobe closes first and the question stays; only the tap on the answer may take it
    // away.
    EXPECT_TRUE(Play("slide 101059\nsee В Архив\ntap wear\ngone WardrobeWidget\nwait 5\n"
                     "tap В Архив\ngone Заколоть или пусть как есть?\nsee phrase"));
}

TEST_F(StoryWardrobeTest, OneWardrobeOpensWhereASlideAsksForClothesJustThen)
{
    // A tenth of a second is too short for the slide's own wardrobe to have come, so both requests
    // meet.
    ASSERT_TRUE(Play(ComeIn + BeginStory + "slide 101059\nwait 0.1"));
    const auto opened = Get<Scenes>().Current()->Get<IStoryWardrobe>().Open(); // from the menu of the slide before
    ASSERT_TRUE(Play("see wear"));
    // The menu's request has to be finished too and not wait for a wardrobe that never comes.
    EXPECT_TRUE(opened.IsDone());
    // The second look for a closed wardrobe, three seconds later, would catch another one opening
    // after the first.
    EXPECT_TRUE(Play("wait 1\ntap wear\ngone WardrobeWidget\nsee phrase\nwait 3\ngone WardrobeWidget"));
    EXPECT_NE(Get<OpenStory>().CurrentSlideId, Question);
}

TEST_F(StoryWardrobeTest, TheSlidesVignetteDoesntPaleTheClothesAndComesBack)
{
    ASSERT_TRUE(Play(ComeIn + BeginStory));
    // Found before the wardrobe opens and read again after it has closed, so both checks are about
    // the same item.
    const auto* vignette = FindItem<EffectManager>(*game->Running().Window().contentItem());
    ASSERT_TRUE(Play(OpenWardrobe));
    EXPECT_TRUE(vignette->property("isHidden").toBool());
    ASSERT_TRUE(Play("tap leaveWardrobe\ngone WardrobeWidget"));
    EXPECT_FALSE(vignette->property("isHidden").toBool());
}

TEST_F(StoryWardrobeTest, WhoCantPayForAnythingThatIsOfferedCanLeave)
{
    ASSERT_TRUE(Play(ComeIn + BeginStory));
    Ask(ForGown);
    // The gown's 25 is more than the player has, and leaving a wardrobe that a slide has opened
    // leads to the main menu, not back to the phrase.
    EXPECT_TRUE(Play("slide 101059\nsee 25\ntap leaveWardrobe\nsee MainMenuScreen"));
}

// One is the shop's, one the wheel's; both were written as gifts.
TEST_F(StoryWardrobeTest, WhereGiftsBelongToOutfitsByNowOneGoesOnInWhatOneWears)
{
    ASSERT_TRUE(Play(ComeIn + BeginStory));
    Ask([](SlideModel& slide) { slide.hairstyles = {11602, 11603}; });
    // The first piece shown leads to the shop. One step back is the plait that is worn, and
    // putting that on is enough for the story to go on.
    EXPECT_TRUE(Play("slide 101059\nsee В магазин\ntap previousItem\nsee Коса\n"
                     "tap wear\ngone WardrobeWidget\nsee phrase"));
    EXPECT_NE(Get<OpenStory>().CurrentSlideId, Question);
}

TEST_F(StoryWardrobeTest, WhoCantPayAnyMoreWhenAGoldRushEndsCanLeaveToo)
{
    // Three donuts are less than the 25 of the gown, so it can be had only while the rush lasts.
    ASSERT_TRUE(Play(ComeIn + BeginStory + "server balance donuts 3\nserver rush 3600\naway 1\n"));
    Ask(ForGown);
    // The rush ends while the wardrobe is open. The tap on wear then brings a notice instead of
    // the gown, and after it the way out still has to work.
    EXPECT_TRUE(Play("slide 101059\nsee wear\nwait 1\nserver rush 0\ntap wear\ntap Понятно\nwait 1\n"
                     "tap leaveWardrobe\nsee MainMenuScreen"));
}

// A thumb may slip from the arrow to the button.
TEST_F(StoryWardrobeTest, WhatCostsTheSameAsItsNeighbourHasToBeReadBeforeItIsPaid)
{
    const OwnContent content;
    // One price for the costumes makes the gown and its neighbour 11307 cost the same, 15.
    content.Change("outfits/1", [](auto& costume) { costume.Set("price", 15); });
    // The variable is set only around the new start, so that games begun later don't take this
    // content.
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    ASSERT_TRUE(Play(ComeIn + BeginStory));
    Ask([](SlideModel& slide) {
        slide.showInWardrobe = ShowInWardrobeEnum::Costumes;
        slide.costumes = {Gown, 11307};
    });
    // The same trap for things that are picked up in the story: each of them costs 12 donuts here.
    RewriteSlide(Get<OpenStory>(), 101047, [](SlideModel& slide) {
        for (auto& thing : slide.items_choices) {
            thing.Price = 12;
            thing.CurrencyType = StoryCurrencyPanel::CurrencyType::Donut;
        }
    });
    for (const auto& [slide, name] : {std::pair("101059", "wear"), std::pair("101047", "takeItem")}) {
        // Four seconds are enough for the button to be lit at first.
        ASSERT_TRUE(Play(QString("slide %1\nsee %2\nwait 4").arg(slide, name)));
        const auto* button = FindItem<Button>(*game->Running().Window().contentItem(), name);
        EXPECT_TRUE(button->IsLit()) << name;
        // The step to the neighbour has to put the button out at once, though the price stays the
        // same, and a second later it is lit again.
        ASSERT_TRUE(Play("tap nextItem"));
        EXPECT_FALSE(button->IsLit()) << name;
        ASSERT_TRUE(Play("wait 1"));
        EXPECT_TRUE(button->IsLit()) << name;
    }
}

TEST_F(StoryWardrobeTest, AChapterWithoutTheTablesOfClothesUndressesNobody)
{
    // Five kinds for three persons give 15 entries in a fixed order, so two readings can be
    // compared place by place. An empty entry is compared as well.
    const auto readSaves = [this] {
        std::vector<std::optional<WardrobeItemSaveData>> saves;
        for (const auto kind : {WardrobeButtonType::Costumes, WardrobeButtonType::Hairs,
                 WardrobeButtonType::Accessories, WardrobeButtonType::Appearances, WardrobeButtonType::Makeup})
            for (const int person : {0, Lev, Mira})
                saves.push_back(WardrobeKind::Get(kind, true).Load(Get<ISlotsService>(), {Lamplighter, 1}, person));
        return saves;
    };
    // Ends the chapter, takes the reward and begins the next one, which is when the tables of
    // clothes are asked for again.
    const QString goOn =
        "wait 6\ntap story\nsee LastSlideScreen\ntap Забрать\nsee +3\nwait 2\ntap continue\nsee PreviousInfoWidget\n"
        "gone LoadingScreen\ntap beginChapter\nsee phrase\nwait 3\n";
    ASSERT_TRUE(Play(ComeIn + "server balance donuts 500\n" + BeginStory));
    Ask(ForGown);
    // Two slides are dressed with what costs donuts, then the script jumps to 101087, from where
    // goOn reaches the chapter's end.
    ASSERT_TRUE(Play("slide 101031\nsee wear\nwait 1\ntap nextItem\ntap wear\ngone WardrobeWidget\nsee phrase\n"
                     "slide 101059\nsee wear\nwait 1\ntap wear\ngone WardrobeWidget\nsee phrase\nslide 101087\n"));
    EXPECT_LT(Get<ICurrencyService>().hardCurrencyProperty(), 500) << "else nothing was bought";
    const auto before = readSaves();
    // The faults have to be there before goOn, as the next chapter loads its tables on the way.
    for (const char* table : {"outfits", "Hairstyles", "Accessories", "Appearance", "Makeups"})
        game->Server().Control(QString("fault Data/%1/1 404 times 0").arg(table));
    ASSERT_TRUE(Play(goOn));
    EXPECT_TRUE(ListOf(Get<OpenStory>().AllHairStylesModels).empty()) << "else nothing was lost";
    EXPECT_EQ(readSaves(), before);

    game->Server().EndFaults();
    // With the tables back, a new start has to read the same saves, which shows that nothing was
    // lost on the disk either.
    ASSERT_TRUE(Play("restart\n" + InMenu + BeginStory));
    EXPECT_EQ(readSaves(), before);
}

TEST_F(StoryWardrobeTest, NoNoticeLiesOverTheHeadOfWhoeverIsDressed)
{
    ASSERT_TRUE(Play(ComeIn + BeginStory));
    auto& story = Get<Scenes>().Current()->Get<IStoryScreen>();
    // A notice that hasn't been created counts as one that isn't shown.
    const auto isToldNow = [this] {
        const auto* notice = FindItem<PopupWindowSystem>(*game->Running().Window().contentItem());
        return notice && notice->isVisible();
    };
    story.BuildPlatePopup("Крыша");
    // The first notice is on the screen when the wardrobe opens, and has to give way.
    ASSERT_TRUE(Play("see Крыша\n" + OpenWardrobe));
    EXPECT_FALSE(isToldNow());
    // The second is asked for while the wardrobe is open. It is held back, not dropped: it appears
    // once the wardrobe has closed.
    story.BuildPlatePopup("Полночь");
    Play("wait 2");
    EXPECT_FALSE(isToldNow());
    EXPECT_TRUE(Play("tap leaveWardrobe\nsee Полночь"));
}

// The story's own way out lies where the wardrobe's was.
TEST_F(StoryWardrobeTest, OfTwoQuickTapsOnTheWayOutTheSecondDoesntLeaveTheStory)
{
    ASSERT_TRUE(Play(ComeIn + BeginStory));
    // The gaps let the second tap fall at different moments of the wardrobe's closing.
    for (const int framesBetween : {6, 24, 36}) {
        ASSERT_TRUE(Play(OpenWardrobe));
        for (int tap = 0; tap < 2; ++tap) {
            // Clicks go to a fixed point and not to a named button, because the second has to hit
            // whatever lies there by then.
            QTest::mouseClick(&game->Running().Window(), Qt::LeftButton, {}, {48, 63});
            for (int frame = 0; frame < framesBetween; ++frame)
                loop.Step();
        }
        // A phrase that is still there three seconds later shows that the story wasn't left.
        EXPECT_TRUE(Play("gone WardrobeWidget\nwait 3\nsee phrase")) << framesBetween;
    }
}

TEST_F(StoryWardrobeTest, NoFadeIsLeftToDarkenWhatComesNext)
{
    ASSERT_TRUE(Play(ComeIn + BeginStory));
    auto& blackout = Get<Scenes>().Current()->Get<IStoryScreen>().Blackout();
    Wait(blackout.Darken());
    // Follows a darkening that has ended, so it starts from a dark screen and has to leave nothing
    // of it.
    Wait(blackout.DoFade(0, 0s, 0s, 0.75s));
    Play("wait 2");
    EXPECT_EQ(blackout.Darkness(), 0);
}

// One is for the hero, the other for somebody who had a lock.
TEST_F(StoryWardrobeTest, OutfitsThatWereBoughtElsewhereAreThereAfterAReturnAndNothingElseHasMoved)
{
    ASSERT_TRUE(
        Play(ComeIn + BeginStory + OpenWardrobe + "tap Наряд\ntap nextItem\ntap nextItem\nsee Алый плащ обхода\n"));
    // Remembered to show that the return doesn't change the piece being tried on.
    const auto triedOn = Wardrobe().SelectedModel(WardrobeButtonType::Costumes);
    EXPECT_EQ(Wardrobe().CurrentWardrobePanel()->Piece().Offer, WardrobeOffer::Store);
    // The same costume stays in view while its button turns from the store's offer to Надеть.
    ASSERT_TRUE(Play("server outfit 1\nserver outfit 8\naway 3\nsee Надеть\nsee Алый плащ обхода"));
    EXPECT_EQ(Wardrobe().SelectedModel(WardrobeButtonType::Costumes), triedOn);
    // Mira's head can be tapped now, so the second outfit has opened her lock.
    ASSERT_TRUE(Play("tap head1\nwait 3"));
    EXPECT_EQ(Wardrobe().Character()->Id, Mira);
}

TEST_F(StoryWardrobeTest, WhoGetsAnOutfitCanBeDressedAtOnce)
{
    FakeOutfits outfits;
    // Takes effect with the restart below. The outfits are a local that the new game works with,
    // which is why the game is reset before the test ends.
    game->Bindings = [&](Container& app) { app.BindInstance<FakeOutfits, IOutfitContainerService>(outfits); };
    ASSERT_TRUE(Play(ComeIn + "restart\n" + InMenu + BeginStory + OpenWardrobe));
    const auto receive = [&outfits](int character) {
        CharacterOutfitModel won;
        won.StoryId = Lamplighter, won.CharacterId = character;
        // Added before the event is raised, so that whoever listens finds the outfit in the list.
        FakeOutfits::Add(outfits.purchased, won);
        outfits.OnReceivedNewOutfits(Lamplighter);
    };
    // Given while the wardrobe is open: the heads have to change under the player's eyes.
    receive(Mira);
    ASSERT_TRUE(Play("wait 3\nsee wear\ntap head1\nwait 3"));
    EXPECT_EQ(Wardrobe().Character()->Id, Mira);

    ASSERT_TRUE(Play("tap leaveWardrobe\ngone WardrobeWidget\nsee phrase\nwait 2\n"));
    receive(Lev); // in the store, over the story
    // Lev's outfit came while the wardrobe was closed, so his head has to be there at the next
    // opening.
    ASSERT_TRUE(Play(OpenWardrobe + "tap head2\nwait 3"));
    EXPECT_EQ(Wardrobe().Character()->Id, Lev);
    game.reset(); // before the outfits
}
