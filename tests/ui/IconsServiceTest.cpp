/*
 * Checks which sprite name IconsService gives for an icon, and when. The loader that Load hands
 * over notes each name in loads and returns the task of gate, so a test decides when loading ends.
 * Only "lost" fails, and at once. Log lines of every level gather in errors.
 */
#include "ui/parts/IconsService.h"
#include "platform/Log.h"

#include <gmock/gmock.h>

using namespace testing;

namespace Code {

struct IconsServiceTest : Test
{
    IconsServiceTest()
    {
        // Donut stands here twice on purpose: the first entry, "story_donut", is the one expected
        // to be used.
        config.StoryIcons[7] = {{IconTypeEnum::Donut, "story_donut"}, {IconTypeEnum::Donut, "second"}};
        config.CelebrateIcons[CelebrateEnum::Halloween] = {
            {IconTypeEnum::Star, "pumpkin"}, {IconTypeEnum::Coffee, "lost"}};
        config.CurrentCelebrate = CelebrateEnum::Halloween;
    }
    void Load()
    {
        icons.Construct(config, [this](const QString& sprite) {
            loads << sprite;
            return sprite == "lost" ? Failed() : gate.GetTask();
        });
    }
    static Task<> Failed()
    {
        TaskSource<> failed;
        failed.Fail(std::runtime_error("no such picture"));
        return failed.GetTask();
    }

    IconsConfig config;
    IconsService icons;
    TaskSource<> gate;
    QStringList loads, errors;
    Subscription logged = Log::Listen([this](const Log::Line& line) { errors << line.text; });
};

TEST_F(IconsServiceTest, TheSeasonsIconWinsThenTheStorysThenTheGeneralOne)
{
    Load();
    // With the gate open beforehand, the preloads below have nothing to wait for and can be
    // forgotten.
    gate.Finish();
    Forget(icons.PreloadIcons());
    Forget(icons.PreloadStoryIcons(7));
    EXPECT_EQ(icons.GetStoryIcon(IconTypeEnum::Star), "pumpkin");
    EXPECT_EQ(icons.GetGeneralIcon(IconTypeEnum::Star), "pumpkin");
    EXPECT_EQ(icons.GetStoryIcon(IconTypeEnum::Donut), "story_donut");
    EXPECT_EQ(icons.GetGeneralIcon(IconTypeEnum::Donut), "donut");
    EXPECT_EQ(icons.GetStoryIcon(IconTypeEnum::Coffee), "coffee") << "the season's could not be loaded";
    EXPECT_THAT(errors, SizeIs(1));
    // Preloading the same story again must not ask the loader for anything.
    const auto before = loads.size();
    Forget(icons.PreloadStoryIcons(7));
    EXPECT_EQ(loads.size(), before);
    Forget(icons.PreloadIcons()); // back in the menu
    // The general preload has dropped the story's icons, so Donut goes from "story_donut" back to
    // "donut".
    EXPECT_EQ(icons.GetStoryIcon(IconTypeEnum::Donut), "donut");
}

TEST_F(IconsServiceTest, WhoeverAsksDuringALoadWaitsForIt)
{
    Load();
    // The second call comes while the gate is shut. It must join the first load: "donut" is
    // requested once, and both tasks end together.
    const auto first = icons.PreloadIcons(), second = icons.PreloadIcons();
    EXPECT_FALSE(second.IsDone());
    EXPECT_EQ(loads.count("donut"), 1);
    // Asking too early gives an empty name and a line in the log, not an exception.
    EXPECT_EQ(icons.GetGeneralIcon(IconTypeEnum::Check), "");
    EXPECT_TRUE(errors.last().contains("not loaded"));
    gate.Finish();
    EXPECT_TRUE(first.IsDone() && second.IsDone());
    EXPECT_EQ(icons.GetGeneralIcon(IconTypeEnum::Check), "check");
}

} // namespace Code
