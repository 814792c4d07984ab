/*
 * Plays the card game inside the running app: the popups it opens on certain slides, how it stops
 * the story, and how a lost chapter is begun again while the server fails or the player leaves.
 * The constructor opens the story on its first slide. Tests then deal cards through the slots
 * service and jump to a slide, which makes the game look at the cards; its popup has to be put
 * away before the story goes on.
 */
#include "economy/ICurrencyService.h"
#include "platform/Scenes.h"
#include "save/ISaverService.h"
#include "save/ISlotsService.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/screen/IStoryScreen.h"
#include "tests/support/GameTest.h"
#include "ui/loading/ScreenBlackout.h"

using namespace Code;

namespace {

// In the story with the card game. The first slide is on show, and nobody has a card yet.
struct ConspiracyTest : GameTest
{
    ConspiracyTest() { EXPECT_TRUE(Play(Open)); }
    // Sets the number of cards instead of adding to it, and waits until the operation is done, so
    // that the next slide already finds the new value.
    void Deal(int character, int cards)
    {
        Wait(Get<ISlotsService>().ApplyRelationOperationToCharacterAsync({2, 1}, Get<OpenStory>().currentChapter,
            201001, character, "", cards, RelationOperation::Set, false, nullptr));
    }
    void DealToFour(int cards)
    {
        for (int character = 221; character <= 224; ++character)
            Deal(character, cards);
    }
    // Walks the whole tree below the item and returns the largest "grey" found. An item without
    // that property reads as 0, so 0 means that nothing is grey.
    static double GreyestCard(const QQuickItem& within)
    {
        double most = within.property("grey").toDouble();
        for (const auto* child : within.childItems())
            most = std::max(most, GreyestCard(*child));
        return most;
    }
    int GetMark(int character) { return Get<IRelationController>().GetRelationsWithCharacter(201, character); }
    // Tapping the story must bring the next line, and the darkness that lay behind the cards must
    // be gone completely.
    void ExpectStoryLeadsTo(const QString& line)
    {
        EXPECT_TRUE(Play("gone closeCards\nwait 3\ntap story\nsee " + line));
        EXPECT_EQ(Get<Scenes>().Current()->Get<IStoryScreen>().Blackout().Darkness(), 0);
    }
    static inline const QString Open =
        ComeIn + "tap Все истории\ntap Письма с орбиты\ntap play\ntap beginChapter\nsee phrase\nwait 3\n";
    static inline const QString PutAway = "tap toCards\ngone ConspiracyInfoPopup\ntap closeCards\n";
};

TEST_F(ConspiracyTest, TheCardsOpenWhateverTheirSaveDoes)
{
    for (const QString fault : {"silence", "500", "400"}) {
        SCOPED_TRACE(fault.toStdString());
        // The round before ended with four cards each and the state at 2; with those left, the
        // first card would not be news.
        DealToFour(0);
        Deal(220, 0);
        ASSERT_TRUE(Play("server fault user/ " + fault + " times 0\n"));
        Deal(223, 1);
        ASSERT_TRUE(Play("slide 201003\nsee Первая карта\ntap cards\nsee Карты за доводы\n" + PutAway));
        ExpectStoryLeadsTo("С кем я говорю?");
        DealToFour(4);
        ASSERT_TRUE(Play("slide 201005\nsee Вас четверо"));
        EXPECT_EQ(GreyestCard(*Get<Scenes>().Current()->Get<IStoryScreen>().Blackout().parentItem()), 1)
            << "who hasn't joined is seen before it is explained";
        ASSERT_TRUE(Play(PutAway));
        ExpectStoryLeadsTo("Вольно, фикус.");
        // 2 is the state in which the conspiracy has happened, and four marks of 1 add up to 4.
        EXPECT_EQ(GetMark(220), 2);
        EXPECT_EQ(GetMark(231) + GetMark(232) + GetMark(233) + GetMark(234), 4);
    }
}

TEST_F(ConspiracyTest, TheStoryOpensThemTogetherWithThePlayer)
{
    Deal(223, 1);
    ASSERT_TRUE(
        Play("slide 201003\nsee Первая карта\ntap cards\nsee Карты за доводы\n" + PutAway + "gone closeCards\nwait 3"));
    // A second card brings no explanation any more, only the button to the cards.
    Deal(223, 2);
    ASSERT_TRUE(Play("slide 201004\nsee cards"));
    DealToFour(4);
    // The player has the cards open when the slide wants to open them too; putting them away once
    // must be enough for the story to go on.
    ASSERT_TRUE(Play("tap cards\nslide 201005\nsee Вас четверо\n" + PutAway));
    ExpectStoryLeadsTo("Вольно, фикус.");
}

// Its panel would lie over them.
TEST_F(ConspiracyTest, AutoReadEndsWhereTheCardsStopTheStory)
{
    // PutAway is framed by two checks: the panel is gone before the cards are closed and the story
    // is free again afterwards. Auto-reading is switched on anew for each slide, because the cards
    // have ended it.
    const QString autoRead = "wait 3\ntap topPanel\ntap menu\ntap Автолистание\nsee RewindPanel\n",
                  putAway = "gone RewindPanel\n" + PutAway + "gone closeCards\n";
    Deal(223, 1);
    ASSERT_TRUE(Play(autoRead + "slide 201003\nsee Первая карта\ngone RewindPanel\ntap cards\n" + putAway));
    DealToFour(4);
    ASSERT_TRUE(Play(autoRead + "slide 201005\nsee Вас четверо\n" + putAway));
    // The four are already bound together, so one of them falling from 4 cards to 3 loses the
    // chapter on the next slide.
    Deal(222, 3);
    EXPECT_TRUE(Play(autoRead + "slide 201004\nsee ConspiracyFailedPopup\ngone RewindPanel\n"));
}

TEST_F(ConspiracyTest, WhoWaitsForALostChapterToBeginAgainCanLeave)
{
    DealToFour(4);
    ASSERT_TRUE(Play("slide 201003\nsee Вас четверо\n" + PutAway + "gone closeCards\nwait 2"));
    Deal(222, 3);
    // From here on no request is answered, so the new beginning hangs until the player gives up on
    // it.
    ASSERT_TRUE(Play("slide 201004\nsee ConspiracyFailedPopup\nserver fault / silence times 0\ntap restartChapter\n"));
    const auto tapped = loop.RealTime();
    EXPECT_TRUE(Play("wait 1\nback ConspiracyFailedPopup\n" + InMenu));
    // Leaving must not have to sit out the wait for the silent server; the 1 second of the script
    // is included.
    EXPECT_LT(loop.RealTime() - tapped, 10s);
}

TEST_F(ConspiracyTest, ALostChapterIsBegunAgainAsSoonAsThatIsPossible)
{
    // In the first three cases no reset is confirmed to the player. In the last the server has
    // reset the chapter and only its slides can't be read.
    const struct
    {
        const char* fault;
        const char* told;
        bool isReset;
    } cases[] = {
        {"account silence times 0", "История осталась, как была", false},
        {"user/reset_chapter 400 times 0", "История осталась, как была", false},
        {"user/reset_chapter silence times 0", "Сервер ещё не ответил", false},
        {"Slides/201 badjson times 0", "История не открылась", true},
    };
    for (const auto& [fault, told, isReset] : cases) {
        SCOPED_TRACE(fault);
        DealToFour(4);
        ASSERT_TRUE(Play("slide 201003\nsee Вас четверо\n" + PutAway + "gone closeCards\nwait 2"));
        Deal(222, 3);
        ASSERT_TRUE(Play("slide 201004\nsee ConspiracyFailedPopup\nserver fault " + QString(fault) +
                         "\ntap restartChapter\nsee Понятно\n"));
        // Counted after the failed attempt: if the reset went through then, the second attempt
        // must only open the chapter and not ask for another reset.
        const int resets = game->Server().CountRequests("user/reset_chapter");
        ASSERT_TRUE(
            Play("tap Понятно\ngone Понятно\nserver faults off\ntap restartChapter\ntap beginChapter\nsee phrase\n"
                 "gone ConspiracyFailedPopup\nwait 3\n"));
        if (isReset)
            EXPECT_EQ(game->Server().CountRequests("user/reset_chapter"), resets);
        // Back at the initial state, from which the next round can bind the four together again.
        EXPECT_EQ(GetMark(220), 0);
    }
}

// Their place is still on its way, as they have just come back to the game.
TEST_F(ConspiracyTest, WhoeverLeavesWhileALostChapterBeginsAgainFindsItBegunForOneCup)
{
    // The first player leaves 0.4 seconds after the tap, when answers take only 0.01; the second
    // at once, while the first answer is still out; the third switches away after 2.4 seconds and
    // comes back to go on.
    const struct
    {
        double answersTake, after;
        QString way;
    } ways[] = {{0.01, 0.4, "tap backToMenu"}, {0.5, 0, "back ConspiracyFailedPopup"}, {0.5, 2.4, "away 1"}};
    for (const auto& [answersTake, after, way] : ways) {
        SCOPED_TRACE(QString("%1 after %2 s").arg(way).arg(after).toStdString());
        // Finishes the first chapter, takes its reward and begins the second, as the lost chapter
        // here is 202.
        ASSERT_TRUE(Play("slide 201050\nwait 6\ntap story\ntap Забрать\nsee +3\ntap continue\ntap beginChapter\n"
                         "tap close\nsee phrase"));
        DealToFour(4);
        ASSERT_TRUE(Play("slide 202003\nsee Вас четверо\n" + PutAway +
                         "gone closeCards\naway 1\nwait 5\n"
                         "restart\nenter\ntap Письма с орбиты\ntap play\nsee phrase\nwait 3"));
        Deal(222, 3);
        // The balance is set to 5 cups before the chapter is begun again, so that a cup paid twice
        // would show as 3.
        ASSERT_TRUE(Play("slide 202004\nsee ConspiracyFailedPopup\nserver balance coffee 5\naway 1\nwait 5\n"
                         "server fault user/ late times 0 lasts " +
                         QString("%1\naway 1\ntap restartChapter\nwait %2\n").arg(answersTake).arg(after) + way));
        const bool isInMenu = !way.startsWith("away");
        ASSERT_TRUE(Play(isInMenu ? InMenu + "wait 10" : "tap beginChapter\nsee phrase\naway 1\nwait 5"));
        Wait(Get<ISaverService>().UpdateSaveData());
        // Whoever went to the menu has not begun 202 again: 201 is still the last chapter and the
        // 5 cups are untouched. Whoever stayed is in 202 and has paid one cup, which leaves 4.
        EXPECT_EQ(Get<ISlotsService>().GetLastChapter({2, 1}), isInMenu ? 201 : 202);
        EXPECT_EQ(Get<ICurrencyService>().softCurrencyProperty(), isInMenu ? 5 : 4);
        // The rounds change the chapter and the balance, so the next one starts from a new player
        // on the first slide, as the constructor does.
        BeginAnew();
        ASSERT_TRUE(Play(Open));
    }
}

} // namespace
