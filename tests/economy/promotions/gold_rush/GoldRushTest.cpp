/*
 * Plays a game against the fake server by script and compares three things: what the gold rush
 * service answers, whether the rush is offered, and what the player sees of it. The server's state
 * is set with script commands or faults, then the service is asked and its answer awaited while
 * the loop runs.
 */
#include "economy/promotions/gold_rush/GoldRushService.h"
#include "tests/support/GameTest.h"

using namespace Code;
using namespace testing;

namespace {

struct GoldRushTest : GameTest
{
    GoldRushService& Rush() { return Get<GoldRushService>(); }
    // Waits for the answer. A test that needs the question to stay open has to call the service
    // itself.
    GoldRush Check() { return Wait(Rush().CheckGoldenRushStatusFromStory({})); }
};

} // namespace

TEST_F(GoldRushTest, WhoHasItForNothingIsWhatTheServerSaysNow)
{
    struct Case
    {
        const char* what;
        const char* commands;
        GoldRush answer;
        bool isOffered;
        const char* told;
    };
    // The cases share one game, so their order counts: the last one starts no rush of its own but
    // adds a subscription to the premium rush of the case before.
    const Case cases[] = {
        {"none", "", GoldRush::Off, false, "Золотая лихорадка уже кончилась. Цены вернулись на места."},
        {"for everybody", "server rush 600", GoldRush::On, true, ""},
        {"what is taken now could be charged after its end", "server rush 14", GoldRush::Off, true,
            "Золотая лихорадка как раз кончается. Через несколько секунд цены вернутся на места."},
        {"it is over", "server rush 0", GoldRush::Off, false,
            "Золотая лихорадка уже кончилась. Цены вернулись на места."},
        {"for subscribers", "server rush 600 premium", GoldRush::Off, true, "GoldRushStoryWidget"},
        {"with a subscription", "server premium 5000\naway 1\nmenu\nwait 5\nmenu", GoldRush::On, true, ""},
    };
    ASSERT_TRUE(Play("enter\n"));
    for (const auto& [what, commands, answer, isOffered, told] : cases) {
        SCOPED_TRACE(what);
        ASSERT_TRUE(Play(commands));
        EXPECT_EQ(Check(), answer);
        EXPECT_EQ(Rush().IsGoldRushCanBeOpened(), isOffered);
        EXPECT_TRUE(Play(isOffered ? "see tileGoldRush\n" : "gone tileGoldRush\n"));
        // What is told has to be closed before the next case, by notNow on the widget or by the
        // button of a plain message.
        if (*told)
            ASSERT_TRUE(Play(QString("see %1\ntap %2\ngone %1\n")
                    .arg(told, told == QString("GoldRushStoryWidget") ? "notNow" : "Понятно")));
        ASSERT_TRUE(Rush().WaitForExplanation().IsDone()) << "something else is told";
    }
}

TEST_F(GoldRushTest, WithoutAnAnswerNobodyKnowsAndItGoesOn)
{
    ASSERT_TRUE(Play("server rush 600\nenter\nsee tileGoldRush\n"));
    // A fault lasts until "faults off". Meanwhile the check says Unknown within about five
    // seconds, and the rush stays open with its time running down.
    for (const auto* fault : {"500", "silence", "badjson", "404"}) {
        SCOPED_TRACE(fault);
        game->Server().Control(QString("fault data/state %1 times 0").arg(fault));
        const auto start = loop.RealTime();
        const double left = Rush().RemainSeconds();
        EXPECT_EQ(Check(), GoldRush::Unknown);
        EXPECT_LT(loop.RealTime() - start, 5.1s);
        ASSERT_TRUE(Play("wait 10\n"));
        EXPECT_TRUE(Rush().IsGoldRushCanBeOpened());
        // Ten seconds have passed; one is left as a margin.
        EXPECT_LT(Rush().RemainSeconds(), left - 9);
        game->Server().Control("faults off");
        EXPECT_EQ(Check(), GoldRush::On);
    }
}

TEST_F(GoldRushTest, AnOvertakenQuestionHearsTheNewerAnswer)
{
    ASSERT_TRUE(Play("enter\nserver rush 600\nserver fault data/state silence times 1\n"));
    // Only this first question meets the silence. It is still open after a second, and the answer
    // to the next question must settle it too.
    const auto older = Rush().CheckGoldenRushStatusFromStory({});
    ASSERT_TRUE(Play("wait 1\n"));
    EXPECT_FALSE(older.IsDone());
    Wait(Rush().CheckGoldenRushStatus({}));
    EXPECT_EQ(Wait(older), GoldRush::On);
}

TEST_F(GoldRushTest, TheMenuFollowsItsEnd)
{
    ASSERT_TRUE(Play("server rush 30\nenter\nsee tileGoldRush\nwait 40\ngone tileGoldRush\n"));
}
