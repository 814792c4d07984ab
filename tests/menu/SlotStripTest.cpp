/*
 * Plays the strip of save slots on a story's page: naming, buying and choosing saves, and what it
 * shows while the price, the subscription or the server changes. The fixture enters the game with
 * 100 donuts and opens the strip; a test that calls BeginAnew has to repeat that itself. The
 * scripts mix the player's taps with orders to the test server, and their order matters: a change
 * made between two taps meets a game that still shows the old state. Where a save could be sold
 * twice or by mistake, the requests to buy are counted too.
 */
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "tests/support/GameTest.h"

using namespace Code;

namespace {

// The slots on the first story's page.
struct SlotStripTest : GameTest
{
    // Member initialisers run before the constructor's body, so the script is ready when the body
    // plays it. Tests play it again after a restart or a visit to the menu.
    const QString Open = "tap Все истории\ntap Фонарщица\ntap storyContent1\nsee slot1\n";

    SlotStripTest() { Play(ComeIn + "server balance donuts 100\n" + Open); }
};

} // namespace

TEST_F(SlotStripTest, SlotsAreNamedBoughtBegunAndSelectedForGood)
{
    Play("tap slot1\nsee EditSlotWidget\ntype Вера и Лев\ntap saveSlot\ngone EditSlotWidget\nsee Вера и Лев");
    // The plus that was tapped doesn't decide the place: bought through slot4, the save is found
    // at slot2 in the next step. The price rises with it, from 30 here to 40 at the end of the
    // test.
    Play("tap slot4\ntap Открыть за 30\ngone Открыть за 30");
    Play("tap Начать здесь\ngone Начать здесь\ntap slot2\nsee EditSlotWidget\ntype Снова\ntap saveSlot\n"
         "gone EditSlotWidget\nsee Снова");
    // Slot 2 is selected at this point, so the first tap only selects slot 1 and the second opens
    // its editor. After the restart below a single tap is enough, which proves that the choice was
    // kept.
    Play("tap slot1\nwait 1\ntap slot1\nsee EditSlotWidget\ntap close\ngone EditSlotWidget");

    Play("restart\n" + InMenu + Open + "tap storyContent0\ngone slot1\ntap storyContent1");
    Play("see Вера и Лев\nsee Снова\ntap slot1\nsee EditSlotWidget\ntap close\ngone EditSlotWidget");
    Play("tap slot3\nsee Открыть за 40");
}

TEST_F(SlotStripTest, WhatTheDeviceKnowsOfTheSavesCanBeUsedBeforeTheServerAnswers)
{
    Play("tap slot1\nsee EditSlotWidget\ntype Вера\ntap saveSlot\ngone EditSlotWidget\nsee Вера\nrestart\n" + InMenu);
    const auto begun = loop.RealTime();
    // The silence starts after the restart and before the page is opened, so the name and the
    // editor have to come from what the game already has.
    Play("server fault user/load silence times 0\n" + Open + "see Вера\ntap slot1\nsee EditSlotWidget");
    EXPECT_LT(loop.RealTime() - begun, 5s);
}

// The strip is built anew while the name is typed, and again when the game starts.
TEST_F(SlotStripTest, ANameStaysWhenOnlyTheDescriptionIsWritten)
{
    // The subscription ends between typing and saving. Going away and waiting lets the game
    // notice, and the half-finished name has to survive that.
    Play("server premium 5000\naway 1\nwait 5\ntap slot1\nsee EditSlotWidget\ntype Вера и Лев\nserver premium 0\n"
         "away 1\nwait 5\ntap saveSlot\ngone EditSlotWidget\nsee Вера и Лев\n");
    // Only the description is typed this time; the name must remain, both at once and after a
    // restart.
    Play("tap slot1\nsee EditSlotWidget\ntap slotDescription\ntype Слова\ntap saveSlot\ngone EditSlotWidget\n"
         "see Вера и Лев\nrestart\n" +
         InMenu + Open + "see Вера и Лев\n");
}

TEST_F(SlotStripTest, OfALongDescriptionOnlyWholeLinesAreSeen)
{
    ASSERT_TRUE(Play("tap slot1\nsee EditSlotWidget\ntap slotDescription\n"));
    // The tap on slotDescription has given that field the focus, so this is the text field whose
    // geometry is measured below.
    auto* const field = game->Running().Window().activeFocusItem();
    for (const QString smile : {"", "😀"}) {
        const auto text = QString("Друзья рыщут у фургона, и утром груз цитрусов уедет %1").arg(smile).repeated(3);
        field->setProperty("text", text);
        // The cursor at the end, in the middle and at the start makes the field scroll to
        // different places, and lines could be cut at each of them.
        for (const int cursor : {int(text.size()), int(text.size()) / 2, 0}) {
            SCOPED_TRACE(cursor);
            field->setProperty("cursorPosition", cursor);
            for (int i = 0; i < text.size(); i += 10) {
                QRectF letter;
                QMetaObject::invokeMethod(field, "positionToRectangle", Q_RETURN_ARG(QRectF, letter), Q_ARG(int, i));
                // The height of the part of the letter that lies inside the field. In a field 100
                // high, a letter from 90 to 110 gives 100 - 90 = 10 and fails as half a line; one
                // from 120 to 140 gives -20 and counts as hidden. Up to 4 may be missing at an
                // edge.
                const double seen = std::min(letter.bottom(), field->height()) - std::max(letter.top(), 0.);
                EXPECT_TRUE(seen <= 0 || seen >= letter.height() - 4) << seen << " of " << letter.height();
            }
        }
    }
}

// The menu still renews itself behind the page, and the server has refused to read the save once.
TEST_F(SlotStripTest, ASaveThatIsBeingReadAgainCanBeNamed)
{
    // The wait of 13 seconds is longer than the 12 by which the progress is late and shorter than
    // the 15 of the stories.
    Play("tap storyContent0\ntap play\ntap beginChapter\nsee phrase\nserver fault user/load_story/1 404\n"
         "server fault user/stories_progress late lasts 12\nserver fault /Stories late lasts 15 times 0\n"
         "tap topPanel\ntap exit\nsee MainMenuScreen\n" +
         Open + "wait 13\ntap slot1\nsee EditSlotWidget\ntype Абв\ntap saveSlot\ngone EditSlotWidget\nsee Абв\n");
}

// The menu still asks for all that it shows, and each answer takes long.
TEST_F(SlotStripTest, ASlowServerSellsASlotRightAfterAStory)
{
    Play("server fault / late lasts 1.5 times 0\ntap storyContent0\ntap play\ntap beginChapter\nsee phrase\n"
         "tap topPanel\ntap exit\nsee MainMenuScreen\n" +
         Open + "tap slot2\ntap Открыть за 30\ngone Открыть за 30\nsee Начать здесь\n");
    // A slow answer must not lead to a second request, which could sell a second save.
    EXPECT_EQ(game->Server().CountRequests("buy_save_slot"), 1);
}

// Refused by the server, or for want of donuts, of which the game still shows enough.
TEST_F(SlotStripTest, AfterAPurchaseThatFailedTheStripGoesOnAndPopupsCanBeShown)
{
    const QString failure = "Не получилось, и виноваты мы. Попробуйте ещё раз.";
    Play("server fault user/buy_save_slot 409\ntap slot10\ntap Открыть за 30");
    Play("see " + failure + "\ntap Понятно\ngone " + failure);
    // The balance drops only after the price is shown, so the game still counts on 100. The server
    // has 29 of the 30 that are needed, hence the missing 1 in the next text.
    Play("tap slot10\nsee Открыть за 30\nserver balance donuts 29\ntap Открыть за 30");
    Play("see До этого сохранения не хватает пончиков: 1.\ntap В магазин\nsee StoreScreen\ntap Истории\n"
         "gone StoreScreen\nserver balance donuts 100\ntap slot10\ntap Открыть за 30");
    Play("gone Открыть за 30\nsee Начать здесь");
}

// The subscription has ended, which the game doesn't know when it names the price.
TEST_F(SlotStripTest, ASlotIsNeverDearerThanItsButtonSays)
{
    // After one purchase the next save costs 40, but to a subscriber 30 is named. The silent
    // get_premium keeps the game believing in the subscription after the restart, so it still says
    // 30.
    Play(
        "tap slot2\ntap Открыть за 30\nsee Начать здесь\ntap close\ngone popup\nserver premium 5000\naway 1\ntap back\n"
        "see DailyBonusWidget\ntap close\ngone DailyBonusWidget\nserver premium 0\nserver fault get_premium silence "
        "times 0\nrestart\n" +
        InMenu + Open + "tap slot3\ntap Открыть за 30\n");
    // Now the server can be reached and the subscription ends once more behind the game's back.
    // The tap at 30 must lead to a question, not to a purchase at 40; only then does the button
    // say 40.
    Play("see До сервера не дозваться, и сейчас ничего не списалось. Попробуйте чуть позже.\ntap Понятно\ngone popup\n"
         "server premium 5000\nserver faults off\nwait 15\nserver premium 0\ntap slot4\ntap Открыть за 30\n"
         "see Цена изменилась. Взгляните ещё раз, прежде чем платить.\ntap Понятно\ngone popup\n"
         "tap slot3\nsee Открыть за 40");
}

// On the tablet, while the phone's page is open.
TEST_F(SlotStripTest, ASaveThatWasBoughtElsewhereIsThereAndNeverSoldAgain)
{
    // Sends the purchase past the strip and the popups, through the game's own request service.
    // The server has the new save, while the page isn't told of it.
    const auto buyElsewhere = [this] {
        const auto address = Get<IAppServerService>().GetBackendURL() + "user/buy_save_slot";
        Wait(Get<IRequestService>().SendRequest(RequestData::Post(address, QByteArray(R"({"storyId": 1})"))));
    };
    ASSERT_TRUE(Play("wait 3\n"));
    buyElsewhere();
    EXPECT_TRUE(Play("away 3\nwait 3\ntap slot2\nsee Начать здесь\ntap close\ngone popup\ntap slot3\n"
                     "see Открыть за 40\n"))
        << "to whoever comes back";
    // The strip still offers slot3 for 40, although this request has just bought it. The tap below
    // has to find that save and must not pay for another.
    buyElsewhere();
    EXPECT_TRUE(Play("tap Открыть за 40\nsee Начать здесь\n")) << "to whoever was there all the time";
    // Both requests came from buyElsewhere, so the game itself has sent none.
    EXPECT_EQ(game->Server().CountRequests("buy_save_slot"), 2);
}

TEST_F(SlotStripTest, WhoseSubscriptionWasRefundedSeesWhatTheNextSaveCosts)
{
    // The save was bought for 30 as slot3. The page is closed and opened again after the
    // subscription has ended, and slot3 must then be offered for 40.
    Play("server premium 5000000\naway 1\nwait 5\ntap slot3\ntap Открыть за 30\nsee Начать здесь\ntap close\ngone "
         "popup\nwait 3\ntap back\n"
         "see DailyBonusWidget\ntap close\ngone DailyBonusWidget\nserver premium 0\ntap Фонарщица\ntap "
         "storyContent1\nwait 3\ntap slot3\n"
         "see Открыть за 40\n");
}

// The server knows before the game does.
TEST_F(SlotStripTest, WhoseSubscriptionEndsWhileAPriceIsShownIsAskedAnew)
{
    Play("server premium 5000000\naway 1\nwait 5\n"
         "tap slot3\nsee Открыть за 30\nserver premium 0\ntap Открыть за 30\nwait 5\nsee Открыть за 30\n");
    // The price is 30 before and after, so only this count shows that the first tap led to a new
    // question and not to a purchase.
    EXPECT_EQ(game->Server().CountRequests("buy_save_slot"), 0);
    Play("tap Открыть за 30\nsee Начать здесь\n");
}

TEST_F(SlotStripTest, WhoCantPayIsMadeTheOfferAndWithoutAClearAnswerNone)
{
    // A 502 leaves open whether the purchase went through, so no offer may follow it. The fault is
    // used up by then, and the second tap gets a clear refusal: 5 donuts don't pay 30.
    Play(
        "server offers on\nserver balance donuts 5\nserver fault user/buy_save_slot 502\ntap slot2\ntap Открыть за 30\n"
        "see Это займёт чуть больше времени\ntap Понятно\ngone popup\n"
        "tap slot2\ntap Открыть за 30\nsee Не хватило пончиков");
}

TEST_F(SlotStripTest, AfterAPurchaseThatASilentServerHasPreventedThePageIsFreeAtOnce)
{
    ASSERT_TRUE(Play("server fault / silence times 0\ntap slot10\ntap Открыть за 30\n"
                     "see До сервера не дозваться, и сейчас ничего не списалось. Попробуйте чуть позже.\n"
                     "tap Понятно\n"));
    const auto told = loop.RealTime();
    ASSERT_TRUE(Play("tap slot1\nsee EditSlotWidget\n"));
    EXPECT_LT(loop.RealTime() - told, 5s);
}

// The device has it at once, the server hears of it later.
TEST_F(SlotStripTest, WithoutAServerNobodyWaitsLongToNameASaveOrToChooseAnother)
{
    // Both places of %1 are filled by a single arg(), so the name that is typed is also the one
    // awaited.
    const QString name = "see EditSlotWidget\ntype %1\ntap saveSlot\ngone EditSlotWidget\nsee %1\n";
    struct
    {
        const char* trouble;
        // How long the game may need to notice the trouble. Added to the 10 seconds below, this
        // allows 10 seconds for a stopped server and 20 for a silent one.
        Seconds toFindOut;
    } const cases[] = {{"server stop\n", 0s}, {"server fault / silence times 0\n", 10s}};
    for (const auto& [trouble, toFindOut] : cases) {
        SCOPED_TRACE(trouble);
        // Each round buys slot 2 and names it, so it needs a new beginning and the fixture's steps
        // again.
        BeginAnew();
        ASSERT_TRUE(Play(ComeIn + "server balance donuts 100\n" + Open + "tap slot2\ntap Открыть за 30\n" +
                         "tap Начать здесь\ngone popup\ntap slot2\n" + name.arg("Вера")));
        const auto begun = loop.RealTime();
        ASSERT_TRUE(Play(trouble + ("tap slot2\n" + name.arg("Ада")) + "tap slot1\ntap slot1\n" + name.arg("Лев")));
        EXPECT_LT(loop.RealTime() - begun, toFindOut + 10s);
        // Undoes either kind of trouble. After the wait and the restart, both names that were
        // given without the server must still be there.
        ASSERT_TRUE(Play("server faults off\nserver return\nwait 60\nrestart\n" + InMenu + Open +
                         "see Ада\ntap slot1\nsee EditSlotWidget\nsee Лев\n"));
    }
}

TEST_F(SlotStripTest, ASlotThatIsStillBeingReadIsNotForSale)
{
    // The new save can't be read while load_story is silent. It must count as bought all the same:
    // slot3 costs 40, the price after one purchase.
    Play("server fault user/load_story silence times 0\ntap slot10\ntap Открыть за 30\nsee Начать здесь\ntap "
         "close\ngone popup\nwait 12\n"
         "tap slot1\nsee EditSlotWidget\ntap close\ngone EditSlotWidget\ntap slot3\nsee Открыть за 40\n");
}

TEST_F(SlotStripTest, ClosedDuringAPurchaseItShowsTheSlotTheNextTime)
{
    // The page is closed a second after the tap, while the answer takes 5. The wait of 10 lets it
    // arrive with the page closed, and the save is then found at slot2.
    Play("server fault user/buy_save_slot late lasts 5\ntap slot10\ntap Открыть за 30\nwait 1");
    Play("tap back\ngone FullDescriptionStoryView\nwait 10\n");
    Play("tap Фонарщица\ntap storyContent1\ntap slot2\nsee Начать здесь");
}

// In the menu, which asks for its slots anew after each story.
TEST_F(SlotStripTest, WhoSubscribesWhileTheSlotsAreReadFindsAnotherSave)
{
    // The list of slots is held back for 4 seconds and the subscription begins meanwhile. The save
    // it brings must be there although the list was asked for earlier.
    Play("tap play\ntap beginChapter\nsee phrase\nserver fault user/stories_progress late lasts 4\ntap topPanel\n"
         "tap exit\nsee MainMenuScreen\nserver premium 500000\naway 1\nsee DailyBonusWidget\nserver faults off\n"
         "wait 8\ntap close\ngone DailyBonusWidget\n" +
         Open + "tap slot2\nsee Начать здесь\n");
}

TEST_F(SlotStripTest, ASaveInWhichNothingWasBegunIsAnOrdinaryPlusAfterTheSubscription)
{
    // Slot 2 came with the subscription and nothing was read in it. Once the subscription is over
    // it is sold like any other, for 30.
    Play("server premium 5000\naway 1\nwait 5\ntap slot2\n"
         "tap Начать здесь\ngone popup\ntap slot1\nwait 5\nserver premium 0\naway 1\nwait 5\ntap slot2\nsee Открыть за "
         "30\n"
         "see Открыть сохранение 2?\n");
}

// The subscription has ended, which the game hears only with the list that follows the tap.
TEST_F(SlotStripTest, AnEmptyPlaceThatHasClosedIsOfferedAndNotSaidToRest)
{
    ASSERT_TRUE(Play("server premium 5000\naway 1\nwait 5\ntap slot2\nserver premium 0\ntap Начать здесь\n"
                     "see Открыть сохранение 2?\ngone Сохранение 2 отдыхает. История продолжается в сохранении 1.\n"));
}

TEST_F(SlotStripTest, WithoutAStoreWhoCantPayIsToldSo)
{
    // Replaces the game that the fixture has started, so the way to the strip is played again.
    // With 5 donuts and a price of 30, 25 are missing.
    BeginAnew(R"({"EnableStoreForAndroid": false})");
    Play(ComeIn + "server balance donuts 5\n" + Open +
         "tap slot2\ntap Открыть за 30\nsee До этого сохранения не хватает пончиков: 25.\n");
}
