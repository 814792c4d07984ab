/*
 * Checks how notices queue, stack and make room, first on a bare controller with a stepped clock,
 * then in the running game under a notch. BuildPopup only hands a notice over; it appears as time
 * passes, three at most in these checks, and the rest wait for room.
 */
#include "story/widgets/popups/PopupController.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"
#include "tests/ui/ScreenFixture.h"

using namespace testing;

namespace Code {

struct PopupControllerTest : ScreenFixture
{
    PopupControllerTest() { Behaviour::Link<PopupController>(); }

    // The notices on show, with where they stand.
    std::map<QString, double> Seen(QQuickItem& place)
    {
        std::map<QString, double> seen;
        // Keyed by text, so notices need different texts to be counted apart.
        for (auto* item : place.childItems())
            if (item->isVisible())
                seen[item->findChild<Label*>()->Text()] = item->y();
        return seen;
    }
};

TEST_F(PopupControllerTest, ThreeStandBelowEachOtherAndTheOthersFollowWhenOneHasGone)
{
    auto& place = Make("PopupController { width: 1080; height: 1920 }");
    auto& popups = dynamic_cast<PopupController&>(place);
    for (const auto* text : {"1", "2", "3", "4", "5"})
        popups.BuildPopup(text, {});
    EXPECT_THAT(Seen(place), IsEmpty());
    StepFor(0.6s);
    EXPECT_THAT(Seen(place), ElementsAre(Pair("1", 0)));
    StepFor(2s);
    // A notice's height plus the gap: the second stands at one step, the third at two, while 4 and
    // 5 wait.
    const double step = 114 + PopupController::VerticalSpacing;
    EXPECT_THAT(Seen(place), ElementsAre(Pair("1", 0), Pair("2", step), Pair("3", 2 * step)));

    // 10.6 seconds in, the first three have gone and the last two have moved up to the top places.
    StepFor(8s); // these have stayed for their seven seconds
    EXPECT_THAT(Seen(place), ElementsAre(Pair("4", 0), Pair("5", step)));
    StepFor(9s);
    EXPECT_THAT(Seen(place), IsEmpty());
}

using StoryNoticesTest = GameTest;

TEST_F(StoryNoticesTest, StandBelowTheNotch)
{
    ASSERT_TRUE(Play(ComeIn + "notch 130\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"
                              "slide 101024\ntap Посмотри на этот огонь. Что ты видишь?\n"
                              "see Мира удивлена: её мнение спросили впервые\nwait 1"));
    const auto* notice = FindItem(*game->Running().Window().contentItem(), "toast");
    // Maps the notice's own top left corner to the window, whatever its parents' offsets.
    EXPECT_GT(notice->mapToScene({}).y(), 129);
}

} // namespace Code
