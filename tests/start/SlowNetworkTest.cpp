/*
 * Measures how many answers a player waits for in a row on the way to the menu or into a story,
 * and what one lost answer adds. ExpectWithin makes the given paths late, plays the steps, ends
 * the faults and returns the paths that were asked for. ExpectAlsoWithoutOne takes these and plays
 * the way again for each, with that one silenced. With answers a second late, a limit of 3.5 s has
 * room for three in a row but not for a fourth.
 */
#include "tests/support/GameTest.h"

#include <iostream>

namespace Code {

namespace {

const QString ToItsPage = "menu\nwait 3\ntap Все истории\ntap Фонарщица\nwait 3";
const QString IntoStory = "tap play\nsee beginChapter";
const QString RestartToMenu = "restart\nsee MainMenuScreen\ngone LoadingScreen";

// Each question is answered a second late, on the stepped clock: the seconds are the number of questions that follow
// each other. Whatever fails lists them with the moments at which they were asked.
struct SlowNetworkTest : GameTest
{
    // Pictures and sounds come at once.
    const std::vector<QString> questions{"apiv4/", "Data/"}, everything{"/"};
    // Read on each call of ExpectWithin, so a test can change it in between; its limits then have
    // to be counted anew.
    Seconds late = 1s;

    // The questions that were asked, without their query.
    std::set<QString> ExpectWithin(double most, const QString& steps, const std::vector<QString>& slow)
    {
        const auto& requests = game->Server().Requests();
        const auto from = loop.RealTime();
        const auto passed = [&] { return QString::number((loop.RealTime() - from).count(), 'f', 1); };
        // Begins behind the requests made so far, so that these aren't listed. It is an index, as
        // the list grows while the steps are played.
        auto heard = requests.size();
        QString asked;
        std::set<QString> paths;
        const auto list = loop.Updating.Subscribe([&] {
            for (; heard < requests.size(); ++heard) {
                const auto& request = requests[heard];
                asked += passed() + ' ' + request.path + '\n';
                // Kept are GETs without a dot, which leaves files out, and logins by whatever
                // method. "Data/x?locale=en" is kept as "Data/x", so that a fault set for it fits
                // the question in each language.
                if ((request.method == "GET" && !request.path.contains('.')) || request.path.contains("/auth/"))
                    paths.insert(request.path.section('?', 0, 0));
            }
        });
        // With times 0 the delay stays until EndFaults instead of ending with the first answer.
        for (const auto& path : slow)
            game->Server().Fail({.path = path, .kind = "late", .times = 0, .lasts = late});
        EXPECT_TRUE(Play(steps));
        // This also ends faults that the caller has set before, so one that is to last for a
        // second call has to be set again.
        game->Server().EndFaults();
        EXPECT_LE((loop.RealTime() - from).count(), most) << asked.toStdString();
        if (qEnvironmentVariableIsSet("LAMPLIGHT_LOG"))
            std::cout << (steps + "\ntook " + passed() + " s:\n" + asked).toStdString() << std::endl;
        return paths;
    }
    // The same way again for each of its questions, whose first answer is lost.
    void ExpectAlsoWithoutOne(
        double most, const QString& steps, const std::set<QString>& paths, const std::function<void()>& begin)
    {
        for (const auto& path : paths) {
            SCOPED_TRACE(path.toStdString());
            // Has to run before the fault is set: the silence is good for one answer, and the way
            // to the starting point could use it up.
            begin();
            game->Server().Fail({.path = path, .kind = "silence"});
            ExpectWithin(most, steps, questions);
        }
    }
    void ComeToNewStory()
    {
        BeginAnew();
        ASSERT_TRUE(Play("see guest\nwait 1\ntap guest\n" + ToItsPage));
    }
};

} // namespace

// Who is known waits for the answer whether they still are, for the login, and for the account and the saves together.
// All else comes beside these.
TEST_F(SlowNetworkTest, TheMenuComesAfterThreeAnswersInEachLanguage)
{
    for (const QString language : {"ru", "en"}) {
        SCOPED_TRACE(language.toStdString());
        BeginAnew();
        ASSERT_TRUE(Play("see guest\nlanguage " + language + "\nwait 70")); // what was known by then is too old
        ExpectWithin(3.5, "tap guest\nsee MainMenuScreen\ngone LoadingScreen", questions);
        ASSERT_TRUE(Play("menu\nwait 3"));
        const auto before = game->Server().Requests().size();
        ExpectWithin(3.5, RestartToMenu, everything);
        // The key holds the query too, so a table asked for in two languages counts as two. An
        // empty map would pass as well, since Each is content with nothing.
        std::map<QString, int> tables;
        for (const auto& request : game->Server().Requests() | std::views::drop(before))
            if (request.path.contains("locale="))
                ++tables[request.path];
        EXPECT_THAT(tables, testing::Each(testing::Pair(testing::_, 1)));
    }
}

TEST_F(SlowNetworkTest, AStartAsksNothingTwice)
{
    ComeToNewStory();
    ASSERT_TRUE(Play(IntoStory + "\ntap beginChapter\nsee phrase\nwait 3\ntap topPanel\ntap exit\nmenu\nwait 3"));
    const auto before = game->Server().Requests().size();
    late = 0.5s;
    // Ten of the 15 s are the wait at the end, which also catches questions that are repeated
    // late. That leaves 5 s for the way itself.
    ExpectWithin(15, RestartToMenu + "\nwait 10", everything);
    std::map<QString, int> questions;
    for (const auto& request : game->Server().Requests() | std::views::drop(before))
        if (request.path.contains("apiv4/") || request.path.contains("Data/"))
            ++questions[request.path];
    questions.erase("apiv4/user/get_offers"); // that there are none is asked twice
    EXPECT_THAT(questions, testing::Each(testing::Pair(testing::_, 1)));
}

TEST_F(SlowNetworkTest, OnlyWhatNeedsAnAnswerWaitsForIt)
{
    ASSERT_TRUE(Play("see guest\nwait 1\ntap guest\n" + ToItsPage));
    ExpectWithin(5, IntoStory, questions);
    ASSERT_TRUE(Play("tap beginChapter\nsee phrase\nwait 3\ntap topPanel"));
    // One late answer alone takes the whole second, so leaving a story mustn't wait for one.
    ExpectWithin(1, "tap exit\nsee MainMenuScreen\nsee Фонарщица\ngone LoadingScreen", questions);
    ASSERT_TRUE(Play("menu\nwait 5\ntap Фонарщица\nwait 3"));
    // The first opening may take 5 s, but what it has fetched serves this one, so two answers in a
    // row are the most.
    ExpectWithin(2, IntoStory, questions);
}

// Menu and story, with 26 saves instead of one.
TEST_F(SlowNetworkTest, WhoHasReadForYearsWaitsNoLonger)
{
    ASSERT_TRUE(
        Play("see guest\ntap guest\nmenu\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"
             "tap topPanel\ntap exit\nmenu\nserver begun 25\nrestart\nmenu\nwait 60"));
    ExpectWithin(4.5, RestartToMenu, everything);
    ExpectWithin(5, "tap Фонарщица\n" + IntoStory, questions);
}

TEST_F(SlowNetworkTest, ATranslationTakesNoLonger)
{
    ASSERT_TRUE(Play("see guest\nlanguage en\ntap guest\nmenu\nwait 3\ntap All stories\ntap The Lamplighter\nwait 3"));
    ExpectWithin(5, IntoStory, questions);
}

TEST_F(SlowNetworkTest, AStoryOpensAlsoWhileItsSeasonsDontCome)
{
    // Times 0 keeps the seasons silent through the restart and the opening, so the story has to
    // give up on them by itself. ExpectWithin ends the silence along with its own faults.
    game->Server().Fail({.path = "Data/Seasons", .kind = "silence", .times = 0});
    ASSERT_TRUE(Play("restart\nsee guest\nwait 1\ntap guest\n" + ToItsPage));
    ExpectWithin(25, IntoStory, questions);
}

TEST_F(SlowNetworkTest, OneLostAnswerCostsTheWayToTheMenuFourSecondsAtMost)
{
    ComeToNewStory();
    ASSERT_TRUE(Play(IntoStory + "\ntap beginChapter\nsee phrase\nwait 3\ntap topPanel\ntap exit\nmenu\nwait 3"));
    // The first round has the limit without a loss and finds out which paths there are. The limit
    // below is four seconds higher, 11 instead of 7.
    const auto paths = ExpectWithin(7, RestartToMenu, questions);
    // Nothing has to be prepared between the rounds, as the steps begin with a restart themselves.
    ExpectAlsoWithoutOne(11, RestartToMenu, paths, [] {});
}

// In parts, since each question takes a new player.
struct LostAnswerTest : SlowNetworkTest, testing::WithParamInterface<size_t>
{
    // More parts need no other change: both the range of the suite and the choice of paths follow
    // from this number.
    static constexpr size_t Parts = 5;
};
INSTANTIATE_TEST_SUITE_P(Parts, LostAnswerTest, testing::Range<size_t>(0, LostAnswerTest::Parts));

TEST_P(LostAnswerTest, CostsTheWayIntoAStoryFourSecondsAtMost)
{
    ComeToNewStory();
    const auto all = ExpectWithin(5, IntoStory, questions);
    std::set<QString> paths;
    // The set is sorted, so each part numbers the same paths alike. Of twelve paths part 0 takes
    // numbers 0, 5 and 10, part 2 takes 2 and 7, and the five parts together cover them once.
    for (size_t i = 0; const auto& path : all)
        if (i++ % Parts == GetParam())
            paths.insert(path);
    ExpectAlsoWithoutOne(10, IntoStory, paths, [this] { ComeToNewStory(); });
}

TEST_F(SlowNetworkTest, WhereEverythingTakesHalfASecondAStoryOpensInFiveAndTheMenuDespiteALostAnswerInEight)
{
    ComeToNewStory();
    late = 0.5s;
    ExpectWithin(4, IntoStory, everything);
    ASSERT_TRUE(Play("tap beginChapter\nsee phrase\nwait 3\ntap topPanel\ntap exit\nmenu\nwait 3"));
    // Set before the call, whose own faults make the other answers late. Half a second each and
    // one silence have to fit into 7.5 s.
    game->Server().Fail({.path = "account/get", .kind = "silence"});
    ExpectWithin(7.5, RestartToMenu, everything);
}

TEST_F(SlowNetworkTest, WhereEverythingTakesTwoSecondsANewStoryStillOpens)
{
    ComeToNewStory();
    late = 2s;
    // With 2 s for an answer this is room for seven in a row; the 25 s with bundles below have
    // room for twelve.
    ExpectWithin(14, IntoStory, everything);
    ASSERT_TRUE(Play("bundles 101\nsee guest\nwait 1\ntap guest\n" + ToItsPage));
    ExpectWithin(25, IntoStory, everything);
}

} // namespace Code
