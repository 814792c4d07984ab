/*
 * Uses the testers' panel as a player would, jumping to slides and chapters and firing the flash,
 * and reads the outcome from OpenStory or from the item on the screen. The panel is switched on by
 * a settings file that exists as long as the test. Within a test the game runs on, so each jump
 * starts where the last one ended.
 */
#include "story/gameplay/OpenStory.h"
#include "story/stage/effects/OverlayFlashEffect.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"

#include <QTemporaryFile>

namespace Code {

namespace {

struct BuildForTesters
{
    BuildForTesters()
    {
        settings.open();
        settings.write(R"({"EnableCheatsPanel": true})");
        // Closing writes the text out; the file itself stays until settings is destroyed.
        settings.close();
        qputenv("LAMPLIGHT_SETTINGS", settings.fileName().toUtf8());
    }
    ~BuildForTesters() { qunsetenv("LAMPLIGHT_SETTINGS"); }
    QTemporaryFile settings;
};

} // namespace

// The order of the bases matters: the variable is set before GameTest is constructed and removed
// only after it is destroyed.
struct CheatsTest : BuildForTesters, GameTest
{
    int Slide() { return Get<OpenStory>().CurrentSlideId; }
    int Chapter() { return Get<OpenStory>().currentChapter->order; }
};

TEST_F(CheatsTest, TestersJumpThroughAStory)
{
    ASSERT_TRUE(Play("enter\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n"
                     "tap cheats\nsee Id слайда\nwait 1\npicture cheats"));
    ASSERT_TRUE(Play("tap Id слайда\ntype 999\ntap К слайду\nwait 3")) << "no such slide";
    EXPECT_EQ(Slide(), 101001);
    ASSERT_TRUE(Play("type 101062\ntap К слайду\nwait 8"));
    EXPECT_EQ(Slide(), 101062);
    ASSERT_TRUE(Play("slide 101059\nsee wear\nwait 1\ntap cheats\ntap Id слайда\ntype 101061\ntap К слайду\n"
                     "gone WardrobeWidget\nsee phrase\nwait 3"));
    EXPECT_EQ(Slide(), 101061) << "out of the wardrobe, too";

    ASSERT_TRUE(Play("tap cheats\ntap Серия\ntype 3\ntap К серии\nsee beginChapter\ntap beginChapter\nsee phrase"));
    EXPECT_EQ(Chapter(), 3) << "over the second one";
    ASSERT_TRUE(
        Play("wait 3\ntap cheats\ntap Серия\ntype 1\ntap К серии\nsee beginChapter\ntap beginChapter\nsee phrase"));
    EXPECT_EQ(Chapter(), 1) << "back";
    EXPECT_TRUE(Play("wait 3\ntap cheats\ntap lastSlide\nsee LastSlideScreen"));
}

TEST_F(CheatsTest, TheFlashIsFiredToo)
{
    ASSERT_TRUE(Play("enter\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n"
                     "tap cheats\ntap ЭФФЕКТЫ: ВКЛ ПАНЕЛЬ\ntap Flash\nwait 1"));
    const auto* flash = FindItem<OverlayFlashEffect>(*game->Running().Window().contentItem());
    // The item may be there without being seen, so its colour has to be more than half opaque.
    EXPECT_GT(flash->property("colour").value<QColor>().alphaF(), 0.5);
}

} // namespace Code
