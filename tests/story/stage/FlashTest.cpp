/*
 * Plays the running game up to a slide that is rewritten to carry an extremely slow flash, then
 * taps the picture after different waits. The slide id after each tap tells whether the tap was
 * spent on the flash or moved the story on.
 */
#include "tests/platform/Tap.h"
#include "tests/story/RewriteSlide.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"

namespace Code {

TEST_F(GameTest, AFlashHoweverSlowEndsByItselfOrWithATapThatDoesNothingElse)
{
    ASSERT_TRUE(Play("enter\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase"));
    RewriteSlide(Get<OpenStory>(), 101005, [](SlideModel& slide) {
        slide.Effects.emplace().IsEnabled = true;
        slide.Effects->Flash = {Qt::red, 0.00001F, 0.00001F};
    });
    const auto tapAfter = [this](int seconds) {
        EXPECT_TRUE(Play(QString("wait %1").arg(seconds)));
        const auto* picture = FindItem(*game->Running().Window().contentItem(), "story");
        Tap(game->Running().Window(), picture->mapRectToScene(picture->boundingRect()).center());
        EXPECT_TRUE(Play("wait 3"));
        return Get<OpenStory>().CurrentSlideId;
    };
    ASSERT_TRUE(Play("slide 101005\nsee phrase"));
    // After 3 s the flash still runs and takes the tap; the next tap moves on. After 10 s the
    // flash has ended by itself, so the first tap already does.
    EXPECT_EQ(tapAfter(3), 101005);
    EXPECT_EQ(tapAfter(0), 101006);
    ASSERT_TRUE(Play("slide 101005\nsee phrase"));
    EXPECT_EQ(tapAfter(10), 101006);
}

} // namespace Code
