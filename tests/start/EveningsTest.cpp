/*
 * Plays random evenings from a seed and checks two things: a wish that fails leaves the player
 * with a message or screen they can understand, and afterwards the menu opens for the same user
 * id. PlayEvening draws its wishes through RandomEvening, while the Wait here drives the clock in
 * coarse steps, since an evening lasts long in game time. The seed is passed on to RandomEvening,
 * and its diary goes into the failure messages.
 */
#include "server/IAccountService.h"
#include "tests/support/GameTest.h"
#include "tests/support/RandomEvening.h"
#include "tests/support/Setting.h"

using namespace Code;

namespace {

struct EveningsTest : GameTest
{
    // What becomes of whatever the player waits for, or tells why it lasts.
    const QStringList answers = {"MainMenuScreen", "StoryScreen", "guest", "Связь прервалась", "Нет связи",
        "Сервер отвечает дольше обычного. Как только ответит, продолжим.", "Сервер пока отказывает",
        "Сервер вас не узнаёт", "Сохранено на устройстве", "Фонари не зажглись. Это бывает.",
        "Войти не получилось. Попробуйте ещё раз.", "История не открылась. Загляните ещё раз чуть позже."};
    const QString toStory = "enter\ntap Все истории\ntap Фонарщица\ntap play\nsee StoryScreen\ngone LoadingScreen\n";
    const QStringList wishes = {
        "enter", toStory + "wait 5\nrestart", toStory + "server expire\naway 1\nwait 30\nsee StoryScreen\nrestart"};

    // Hours pass: a few frames a second do.
    template <class T>
    T Wait(const Task<T>& task)
    {
        // Settling before each step lets what is under way arrive before the clock moves on by 100
        // ms.
        for (; !task.IsDone(); loop.Step(100ms))
            Settle(game->Server());
        return GameTest::Wait(task);
    }

    void PlayEvening(unsigned seed)
    {
        SCOPED_TRACE(seed);
        BeginAnew();
        ASSERT_TRUE(Play("enter"));
        // Kept for the end: a new guest account made on the way would show as another id.
        const auto player = Get<IAccountService>().GetUId();
        RandomEvening evening(*game, seed);
        for (int i = 0; i < 4 && !HasFailure(); ++i) {
            // A wish that comes true leads straight to the next one; what follows here is for
            // those that fail.
            if (Wait(evening.Try(wishes[evening.Pick(wishes.size())])))
                continue;
            EXPECT_TRUE(Wait(evening.SeesOneOf(answers, 6min))) << "nothing tells why it lasts" << evening.Diary();
            if (Wait(evening.SeesOneOf({"Войти заново"}, 1s)))
                EXPECT_TRUE(Play("tap Войти заново\ngone StoryScreen\ngone LoadingScreen\nsee guest"))
                    << evening.Diary();
            Wait(evening.Try("restart"));
        }
        // Calm comes before the clock is read, so the 90 s measure the entry alone.
        Wait(evening.CalmDown());
        const auto start = loop.RealTime();
        EXPECT_TRUE(Play("enter")) << evening.Diary();
        EXPECT_LT(loop.RealTime() - start, 90s) << evening.Diary();
        EXPECT_EQ(Get<IAccountService>().GetUId(), player) << evening.Diary();
    }
};

} // namespace

// EVENINGS=200 for many more, EVENING=17 EVENINGS=1 for one again.
TEST_F(EveningsTest, AfterABadOneTheMenuOpensForTheSamePlayer)
{
    const int first = Setting("EVENING", 1);
    for (int seed = first; seed < first + Setting("EVENINGS", 2) && !HasFailure(); ++seed)
        PlayEvening(seed);
}
