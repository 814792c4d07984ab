#include "tests/support/GameTest.h"

#include <iostream>

namespace Code {

namespace {

// Each question is answered a second late, on the stepped clock: the seconds are the number of questions that follow
// each other. Whatever fails lists them with the moments at which they were asked.
struct SlowNetworkTest : GameTest
{
    void ExpectWithin(double most, const QString& steps)
    {
        const auto& requests = game->Server().Requests();
        const auto from = loop.RealTime();
        const auto passed = [&] { return QString::number((loop.RealTime() - from).count(), 'f', 1); };
        auto heard = requests.size();
        QString asked;
        const auto list = loop.Updating.Subscribe([&] {
            for (; heard < requests.size(); ++heard)
                asked += passed() + ' ' + requests[heard].path + '\n';
        });
        for (const auto* questions : {"apiv4/", "Data/"})
            game->Server().Fail({.path = questions, .kind = "late", .times = 0, .lasts = 1s});
        ASSERT_TRUE(Play(steps));
        game->Server().EndFaults();
        EXPECT_LE((loop.RealTime() - from).count(), most) << asked.toStdString();
        if (qEnvironmentVariableIsSet("LAMPLIGHT_LOG"))
            std::cout << (steps + "\ntook " + passed() + " s:\n" + asked).toStdString() << std::endl;
    }
};

} // namespace

TEST_F(SlowNetworkTest, OnlyWhatNeedsAnAnswerWaitsForIt)
{
    ASSERT_TRUE(Play("see guest\nwait 1"));
    ExpectWithin(5, "tap guest\nsee DailyBonusWidget");
    ASSERT_TRUE(Play("menu\nwait 3"));
    ExpectWithin(5, "restart\nsee MainMenuScreen\nmenu");
    ASSERT_TRUE(Play("wait 3\ntap Все истории\ntap Фонарщица\nwait 3"));
    ExpectWithin(7, "tap play\nsee beginChapter");
    ASSERT_TRUE(Play("tap beginChapter\nsee phrase\nwait 3\ntap topPanel"));
    ExpectWithin(1, "tap exit\nsee MainMenuScreen\nsee Фонарщица\ngone LoadingScreen");
    ASSERT_TRUE(Play("menu\nwait 5\ntap Фонарщица\nwait 3"));
    ExpectWithin(5, "tap play\nsee beginChapter");
}

} // namespace Code
