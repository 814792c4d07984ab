/*
 * Puts the server through a minute of trouble, once for each kind in Troubles, and checks that the
 * game neither floods it with questions nor takes long to recover. ExpectPatience begins the
 * trouble, plays the steps, lets the minute pass and counts the requests. Then it heals the
 * server, changes the balance there and gives the game 15 s to show what is expected.
 */
#include "tests/support/GameTest.h"

namespace Code {

namespace {

struct Trouble
{
    // Also becomes the end of the test's name, so it has to be unique and made of letters, digits
    // or underscores.
    const char* name;
    const char* begin;

    friend void PrintTo(const Trouble& trouble, std::ostream* to) { *to << trouble.name; }
};

constexpr Trouble Troubles[] = {
    {"Silence", "fault / silence times 0"},
    {"Refusal", "stop"},
    {"Gateway", "fault / 502 times 0"},
    {"StrangersPage", "fault / page times 0"},
};

// All players of a server that is getting up do what this one does.
struct TroubledNetworkTest : GameTest, testing::WithParamInterface<Trouble>
{
    // A minute of it, during which the player goes on, and what is to be true within 15 s after it.
    void ExpectPatience(const QString& where, const QString& steps, const QString& truth)
    {
        SCOPED_TRACE(where.toStdString());
        const auto& requests = game->Server().Requests();
        const auto before = requests.size();
        const auto begun = loop.RealTime();
        game->Server().Control(GetParam().begin);
        ASSERT_TRUE(Play(steps + "\nwait 1\n"));
        // The minute counts from the beginning of the trouble, so the time that the steps took is
        // part of it.
        while (loop.RealTime() < begun + 60s)
            Play("wait 1\n");
        QString asked;
        for (auto i = before; i < requests.size(); ++i)
            asked += requests[i].method + ' ' + requests[i].path + '\n';
        EXPECT_LE(requests.size() - before, 60u) << asked.toStdString(); // none where nobody listens
        // Both are needed, as the trouble is either a fault or a stopped server.
        game->Server().Control("faults off");
        game->Server().Return();
        game->Server().Control("balance donuts 77");
        const auto end = loop.RealTime();
        ASSERT_TRUE(Play(truth));
        EXPECT_LE(loop.RealTime() - end, 15s);
    }
};

} // namespace

TEST_P(TroubledNetworkTest, IsMetWithPatienceAndLeftAtOnce)
{
    ASSERT_TRUE(Play(ComeIn + "wait 3\n"));
    // The game can learn of the 77 from the server alone, so seeing them proves that it has asked
    // again by itself.
    ExpectPatience("in the menu", "away 1", "see 77\n");
    ExpectPatience("at the start", "restart", "see MainMenuScreen\nsee 77\n");
}

TEST_P(TroubledNetworkTest, IsMetWithPatienceInAStoryToo)
{
    const auto countSaves = [this] {
        return std::ranges::count_if(game->Server().Requests(),
            [](const auto& request) { return request.path.contains("user/save") && request.status == 200; });
    };
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nslide 101007\n"
                              "wait 3\n"));
    const auto saves = countSaves();
    // The wait takes 14 of the 15 s allowed after the trouble, which leaves the save that long to
    // arrive.
    ExpectPatience("in a story", "tap Коснуться стекла", "wait 14\n");
    // Only saves answered with 200 are counted, so attempts during the trouble don't pass for
    // success.
    EXPECT_GT(countSaves(), saves);
    ExpectPatience("when it is left", "tap topPanel\ntap exit", "see MainMenuScreen\nsee 77\n");
    ASSERT_TRUE(Play("tap Фонарщица\ntap play\nsee phrase\nslide 101087\nwait 6\n"));
    ExpectPatience("at a chapter's end", "tap story\nsee LastSlideScreen", "tap closeChapter\nsee MainMenuScreen\n");
}

INSTANTIATE_TEST_SUITE_P(
    All, TroubledNetworkTest, testing::ValuesIn(Troubles), [](const auto& one) { return one.param.name; });

} // namespace Code
