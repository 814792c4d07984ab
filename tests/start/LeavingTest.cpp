/*
 * Leaves places while answers and the work of other threads are still under way, and checks that
 * what comes late does no harm: the menu still opens, nothing of a closed story lies over it,
 * nobody is bothered after logging out, and no error is logged. Walk draws its steps from the
 * lists with one seeded generator and writes them into the diary, which a failure prints. The
 * other tests each play a fixed way.
 */
#include "tests/support/GameTest.h"
#include "tests/support/Setting.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/popups/PopupWindowSystem.h"

#include <random>
#include <sstream>

using namespace Code;

namespace {

// Pictures, sounds, animations, films and answers come late, and nobody waits for them.
struct LeavingTest : GameTest
{
    const QString toStory = "tap Фонарщица\ntap play\nsee StoryScreen\ngone LoadingScreen";
    // The way into the story stands here twice, so it is drawn twice as often as the others.
    // toStory has to be declared before this list, as members are initialized in that order.
    const QStringList places = {toStory, toStory, toStory + "\ntap topPanel\ntap menu\ntap Гардероб",
        "tap Фонарщица\ntap wardrobe\nsee wear", "tap tileOutfits\ntap outfit0_0", "tap settings",
        "tap Колесо\ntap spinFree", "tap Фонарщица\ntap storyContent1", "tap Почта", "tap Профиль\ntap gallery",
        "tap rewardedAd"};
    const QStringList wishes = {"tap beginChapter", "tap phrase", "slide 101006", "slide 101059", "slide 101061",
        "slide 101011", "tap nextItem", "tap wear", "tap head1", "tap take", "tap takeReward"};
    const QStringList waysOut = {"tap topPanel\ntap exit", "tap topPanel\ntap exit", "tap leaveWardrobe", "tap close",
        "tap wayOut", "tap back", "tap leaveWheel", "tap closeAd", "tap logOut\ntap guest", "language en",
        "language ru", "restart", "kill"};

    template <class Options>
    const auto& OneOf(const Options& options)
    {
        // The remainder keeps the index within the list, which mustn't be empty. What is returned
        // refers into the list, so a temporary one has to be read within the same expression, as
        // Walk does.
        return options[int(chance() % unsigned(options.size()))];
    }
    double UpTo(double most) { return std::uniform_real_distribution(0., most)(chance); }
    // Steps that can't be done are no failure here, since many draws don't fit the place where the
    // player is. They are merely noted as in vain.
    void Try(const QString& steps, Seconds patience)
    {
        game->Journey().SetPatience(patience);
        const auto done = game->Journey().Play(steps);
        for (; !done.IsDone(); loop.Step(50ms))
            Settle(game->Server());
        diary << '\n' << steps.toStdString() << (done.IsFailed() ? " (in vain)" : "");
    }

    void Walk(unsigned seed)
    {
        SCOPED_TRACE(seed);
        // Generator and diary outlast a walk, so they are set back: seed 2 has to walk the same
        // way alone as after seed 1.
        chance.seed(seed);
        diary.str({});
        BeginAnew();
        ASSERT_TRUE(Play("enter\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase"));
        // UpTo(3) cut to a whole number is 0, 1 or 2, so every is 1, 2 or 3.
        game->Server().Fail({.kind = "late", .times = 0, .every = 1 + int(UpTo(3)), .lasts = Seconds(UpTo(1))});
        bool isSlow = true;
        // Two draws in five cost no time, the others 0.2, 3 or 10 s. The function refers to
        // isSlow, a local variable, and so has to be taken away again before Walk returns.
        loop.WorkersTake = [&] { return Seconds(isSlow ? OneOf(std::array{0., 0., 0.2, 3., 10.}) : 0); };
        for (int i = 0; i < 5; ++i) {
            Try(OneOf(waysOut), 3s);
            isSlow = false; // else hardly anybody would get anywhere
            Try("menu", 20s);
            isSlow = OneOf(std::array{false, true});
            Try(OneOf(places), 20s);
            isSlow = true;
            // Between none and three wishes: a draw of 3.7 gives three.
            for (int wish = int(UpTo(4)); wish > 0; --wish)
                Try(OneOf(wishes) + QString("\nwait %1").arg(UpTo(1)), 1s);
        }
        loop.WorkersTake = nullptr;
        game->Server().EndFaults();
        game->Journey().SetPatience(3min);
        EXPECT_TRUE(Play("restart\nenter")) << diary.str();
    }

    std::mt19937 chance;
    std::ostringstream diary;
};

} // namespace

// LEAVINGS=200 for many more, LEAVING=17 LEAVINGS=1 for one again.
TEST_F(LeavingTest, WhatStillComesFindsNobody)
{
    const int first = Setting("LEAVING", 1);
    for (int seed = first; seed < first + Setting("LEAVINGS", 2) && !HasFailure(); ++seed)
        Walk(seed);
}

TEST_F(LeavingTest, AStoryThatEndsByItselfTakesAlongWhateverLiesOverIt)
{
    ASSERT_TRUE(Play("enter\ntap Все истории\n" + toStory +
                     "\ntap beginChapter\nsee phrase\ntap topPanel\ntap menu\n"
                     "tap Настройки\nsee SettingsScreen"));
    // The notice and the popup are built with the story's own services, so they belong to the
    // scene that is about to end.
    auto& story = *Get<Scenes>().Current();
    story.Get<PopupWindowSystem::Factory>().Create("a notice").Show(true);
    Forget(NewSimpleOkPopup(story.Get<IPopupBuilderService>(), "Resrart.Attention", "Something.Went.Wrong")
            .CreateAndShow());
    ASSERT_TRUE(Play("see a notice\nsee popup"));
    Forget(Get<IScenes>().Load("Scenes/MainMenuScene"));
    ASSERT_TRUE(Play("see MainMenuScreen"));
    // What should be gone has to be gone by now; with the usual patience the test would also
    // accept that it lingers.
    game->Journey().SetPatience(1s);
    EXPECT_TRUE(Play("gone SettingsScreen\ngone a notice\ngone popup"));
}

TEST_F(LeavingTest, WhoHasLoggedOutInATunnelIsToldOfNothingAtTheDoor)
{
    ASSERT_TRUE(Play("enter\ntap Все истории\n" + toStory +
                     "\ntap beginChapter\nsee phrase\nserver fault user/ silence times 0\ntap topPanel\ntap exit\n"
                     "menu\ntap settings\ntap Войти в другой профиль\nsee guest\n"));
    // Counted at the door, as the steps before may have asked under user/. In the 40 s that
    // follow, a single repeated question would raise the number.
    const int asked = game->Server().CountRequests("user/");
    ASSERT_TRUE(Play("wait 40\n"));
    EXPECT_EQ(game->Server().CountRequests("user/"), asked) << "whom should it concern";
    ASSERT_TRUE(Play("server faults off\naway 5\nwait 60\n"));
    game->Journey().SetPatience(1s);
    EXPECT_TRUE(Play("gone popup\ngone toast\n"));
}

TEST_F(LeavingTest, WhatIsCalledOffIsNoError)
{
    QStringList errors;
    // Declared after errors and so destroyed before it, which keeps a late line from being added
    // to a list that is gone.
    const auto listening = Log::Listen([&](const Log::Line& line) {
        if (line.level == LogLevel::Error)
            errors << line.text;
    });
    ASSERT_TRUE(Play("enter"));
    game->Server().Fail({.kind = "late", .times = 0, .lasts = 400ms});
    // Answers take 0.4 s, so the moments fall into different stages of a start: 0.2 s comes before
    // an answer can, 0.6 s between the first and one that was asked for after it.
    for (const auto* moment : {"0.2", "0.6", "1", "2", "4"})
        ASSERT_TRUE(Play(QString("restart\nwait %1").arg(moment)));
    ASSERT_TRUE(Play("menu\ntap settings\ntap Войти в другой профиль\ntap guest\nwait 1\nrestart\nmenu\n"
                     "tap Все истории\n" +
                     toStory +
                     "\ntap beginChapter\nsee phrase\ntap topPanel\ntap exit\n"
                     "see MainMenuScreen\nrestart\nwait 1"));
    EXPECT_EQ(errors.join('\n'), "");
}
