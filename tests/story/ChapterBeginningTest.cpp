/*
 * Ends a chapter while cards are waiting and listens for StartChapterSignal, which must come once,
 * and only after the cards and their popup are closed and the story is tapped again.
 */
#include "platform/SignalBus.h"
#include "story/gameplay/ChapterSignals.h"
#include "tests/story/RewriteSlide.h"
#include "tests/support/GameTest.h"

using namespace Code;
using namespace testing;

// The card game stops the first slide before its line comes.
TEST_F(GameTest, AChapterBeginsOnceAlsoWhenCardsComeFirst)
{
    ASSERT_TRUE(Play("enter\ntap Все истории\ntap Письма с орбиты\ntap play\ntap beginChapter\nsee phrase\nwait 6\n"));
    RewriteSlide(Get<OpenStory>(), 201050, [](SlideModel& slide) {
        slide.relationChanges.emplace_back().relation = {.charId = 221, .operation = "add", .points = 1};
    });
    std::vector<int> begun;
    const auto listening = Get<SignalBus>().Subscribe<StartChapterSignal>(
        [&](const StartChapterSignal& signal) { begun.push_back(signal.ChapterId); });
    ASSERT_TRUE(Play("slide 201050\nwait 6\ntap story\ntap Забрать\nsee +3\ntap continue\ntap beginChapter\ntap close\n"
                     "see Первая карта\nwait 3\n"));
    // beginChapter has been tapped by now, but a card stands in front, so no chapter may have been
    // announced.
    EXPECT_THAT(begun, IsEmpty());
    ASSERT_TRUE(Play("tap cards\ntap toCards\ngone ConspiracyInfoPopup\ntap closeCards\ngone closeCards\nwait 5\n"
                     "tap story\nwait 5\n"));
    // A second signal would make the list longer and fail here, too.
    EXPECT_THAT(begun, ElementsAre(202));
}
