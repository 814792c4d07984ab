/*
 * Checks by scripts when offers are shown, hidden, withdrawn and refused: against the daily gift,
 * for stories they don't suit, in an open store, and on a machine without a store. The scripts
 * steer both sides, as lines that begin with "server" change the test server and the others act or
 * look in the game. Most changes are followed by a restart or a return to the game, which makes it
 * ask the server again.
 */
#include "economy/promotions/PromotionFactory.h"
#include "economy/promotions/PromotionService.h"
#include "economy/purchases/practice/PracticeMobileStore.h"
#include "save/ISlotsService.h"
#include "story/model/ChaptersModelsStorage.h"
#include "tests/support/GameTest.h"

namespace Code {

using GreetingOffersTest = GameTest;

TEST_F(GreetingOffersTest, TheOfferComesBeforeTheGiftOfANewDay)
{
    // The clock moves by 86400 seconds, one day, so that a gift is due together with the offer and
    // their order can be seen.
    ASSERT_TRUE(Play(ComeIn + "server clock 86400\nserver offer 4 90000\nrestart\nsee PromotionWidget\n"));
    EXPECT_FALSE(FindItem(*game->Running().Window().contentItem(), "DailyBonusWidget"));
    EXPECT_TRUE(Play("tap close\nsee DailyBonusWidget\ntap close\n"));
    // Also when each answer takes its time, and back from a story after midnight.
    const QString intoStory = "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n";
    // The first way starts the game on the new day; the second lets the day change inside a story
    // and returns to the menu. Both delay each answer by 0.2, and the loop turns the faults off
    // again, so the next script starts without them.
    for (const auto& way : {QString("server clock 86400\nserver fault / late times 0 lasts 0.2\nrestart\n"),
             intoStory + "server clock 86400\nserver offer 1 90000\nserver fault / late times 0 lasts 0.2\n"
                         "tap topPanel\ntap exit\n"})
    {
        EXPECT_TRUE(Play(way + "see PromotionWidget\n"));
        EXPECT_FALSE(FindItem(*game->Running().Window().contentItem(), "DailyBonusWidget"));
        EXPECT_TRUE(Play("tap close\nsee DailyBonusWidget\ntap close\nserver faults off\n"));
    }
    // A list that comes too late is waited for by nobody.
    EXPECT_TRUE(Play("server clock 86400\nserver fault get_offers late lasts 9\nrestart\nsee DailyBonusWidget\n"
                     "tap close\nsee PromotionWidget\n"));
}

TEST_F(GreetingOffersTest, NobodyIsOfferedWhatTheyCouldNeverBuy)
{
    // Pairs of a story and the number of offers expected for it. The same offer is sent each time
    // with another story.
    const std::pair<int, size_t> offersOfStories[] = {{1, 1}, {4, 0}, {12345, 0}}; // of the second one chapter is out
    ASSERT_TRUE(Play(ComeIn));
    for (const auto& [story, offers] : offersOfStories) {
        ASSERT_TRUE(Play(QString("server offer 3 90000 %1\nrestart\n").arg(story) + InMenu + "wait 3\n"));
        EXPECT_EQ(Get<PromotionService>().GetActivePromotions().size(), offers) << story;
    }
}

TEST_F(GreetingOffersTest, TheOpenStoreSaysThatOneIsGoneAfterAReturnAndToWhoTapsOnIt)
{
    const QString gone = "Больше нет\n";
    // The offer is withdrawn while the store is open, and coming back to the game is enough to
    // mark it.
    ASSERT_TRUE(Play(ComeIn +
                     "server offer 4 90000\nrestart\ntap close\ngone PromotionWidget\ntap donuts\n"
                     "see pack_1_offer\nserver offer 4 0\naway 3\nsee " +
                     gone));
    // Offered again, the mark goes. Then it is withdrawn without leaving the game, so the card
    // still looks buyable and the tap is what finds out.
    EXPECT_TRUE(Play("server offer 4 90000\naway 3\ngone " + gone +
                     "server offer 4 0\ntap pack_1_offer\nsee Этого набора больше нет\ntap Понятно\nsee " + gone));
}

TEST_F(GreetingOffersTest, TheNewcomersPackThatWasBoughtOnAnotherDeviceIsntOfferedNorSold)
{
    const QString store = "tap donuts\nsee StoreScreen\n";
    for (const char* passes : {"away 3\nwait 4\n", "wait 90\n"}) { // the game was left, or lay there open
        SCOPED_TRACE(passes);
        // Each way needs a fresh start, because the pack was already marked as bought in the round
        // before.
        BeginAnew();
        ASSERT_TRUE(Play("server offers on\n" + ComeIn + "wait 3\nserver newbie 0\n" + passes + store +
                         "wait 4\ngone NewbieWidget\n"));
    }
    BeginAnew();
    // Here the pack is taken away after its card is on the screen, so the refusal has to come at
    // the purchase itself.
    EXPECT_TRUE(Play("server offers on\n" + ComeIn + store +
                     "see NewbieWidget\nserver newbie 0\ntap buy\nsee Этого набора больше нет\ntap Понятно\n"
                     "gone NewbieWidget\nsee Больше нет\n"));
}

TEST_F(GreetingOffersTest, WhereNothingCanBeBoughtNothingIsOffered)
{
    struct Nowhere : PracticeMobileStore
    {
        Task<> Connect() override
        {
            // Waits a frame before failing, so the error arrives through the task later and not
            // during the call to Connect.
            co_await NextFrame();
            throw std::runtime_error("This machine has no store.");
        }
    };
    // Set before the restart in the next script, since the running game has already made its
    // store.
    game->Bindings = [](Container& application) { application.Bind<Nowhere>().As<IMobileStore>(); };
    ASSERT_TRUE(Play("restart\nserver offers on\n" + ComeIn +
                     "restart\nsee MainMenuScreen\ngone LoadingScreen\nwait 20\ngone NewbieWidget\n"));
    EXPECT_TRUE(Play("tap donuts\nsee StoreScreen\nwait 5\ngone NewbieWidget\n"));
    // Seeing donuts_90 proves that the store page has been filled. Without it the missing packs
    // below would prove nothing.
    EXPECT_TRUE(Play("server offer 4 90000\nrestart\nsee MainMenuScreen\ngone LoadingScreen\nwait 5\n"
                     "gone PromotionWidget\ngone tileSubscription\ntap donuts\nsee donuts_90\n"));
    for (const char* card : {"pack_1", "pack_1_offer"})
        EXPECT_FALSE(FindItem(*game->Running().Window().contentItem(), card)) << card;
}

TEST_F(GreetingOffersTest, WhoHasReadAStoryMayBuyItsPackAlsoInASaveThatTheyHaveJustBegun)
{
    ASSERT_TRUE(Play(ComeIn + "server balance donuts 100\naway 1\ntap Все истории\n"));
    auto& saves = Get<ISlotsService>();
    const StorySlot slot{1, 1};
    Wait(saves.AddRelationProgressAsync({slot}, {}));
    // The chapter saved before the current one; empty for the first, which has none.
    Shared<ChapterModel> before;
    for (const auto& chapter : *Get<ChaptersModelsStorage>().GetStoryChapters(slot.StoryId)) {
        // Walks the chapters in order and saves each as begun and then as the last one reached, so
        // slot 1 ends with the whole story read.
        Wait(saves.SaveNewChapterAsync(slot, chapter, before, 0));
        Wait(saves.SaveLastChapterAsync(slot, chapter, 1));
        before = chapter;
    }
    // Offers the story's pack, then opens the second slot for 30 of the 100 donuts given above and
    // begins there. After the restart the active save is one with almost nothing read.
    ASSERT_TRUE(Play("server offer 3 90000 1\ntap Фонарщица\ntap storyContent1\ntap slot2\ntap Открыть за 30\n"
                     "gone Открыть за 30\ntap Начать здесь\ngone Начать здесь\nrestart\n" +
                     InMenu + "wait 3\n"));
    // Makes sure that the new save is the active one; with slot 1 active the test would pass
    // without showing anything. The service is fetched anew because the game was restarted.
    ASSERT_EQ(Get<ISlotsService>().GetActiveSlot(slot.StoryId).Index, 2);
    const auto& offers = Get<PromotionService>().GetActivePromotions();
    // Has to stop the test if it fails, as front() below needs an element.
    ASSERT_EQ(offers.size(), 1);
    EXPECT_EQ(Get<PromotionFactory>().GetPromotionActivity(*offers.front()), PromotionActivity::Purchase);
}

} // namespace Code
