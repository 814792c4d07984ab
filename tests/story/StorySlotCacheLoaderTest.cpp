/*
 * Checks that the loading screen covers the story while its slots are reloaded after their cache
 * was cleared. The loader and its cover are made from QML, the fake slots service announces the
 * clearing, and the test decides when and how each reload ends.
 */
#include "story/screen/StorySlotCacheLoader.h"
#include "story/gameplay/OpenStory.h"
#include "tests/story/FakeSlots.h"
#include "tests/ui/ScreenFixture.h"

namespace Code {

namespace {

struct SlowSlots : FakeSlots
{
    // One source for each reload asked for, in order, so that a test can end them separately.
    std::vector<TaskSource<>> loads;
    Task<> LoadSlotsAsync(int storyId, SlotsLoadingMode mode) override
    {
        EXPECT_EQ(storyId, 7);
        EXPECT_EQ(mode, SlotsLoadingMode::ClearCache);
        return loads.emplace_back().GetTask();
    }
};

} // namespace

using StorySlotCacheLoaderTest = ScreenFixture;

TEST_F(StorySlotCacheLoaderTest, TheStoryIsCoveredUntilTheLastReloadHasEndedWellOrNot)
{
    SlowSlots slotsService;
    OpenStory open;
    open.currentStoryModel = std::make_shared<StoryModel>(StoryModel{.id = 7});
    BindSlots(*app, slotsService);
    app->BindInstance(open);
    Behaviour::Link<StorySlotCacheLoader>();
    auto& screen = Make("Item { SimpleLoadingScreen { id: cover }\n"
                        "StorySlotCacheLoader { _inGameLoadingScreen: cover } }");
    const auto* cover = screen.childItems().at(0)->findChild<CanvasGroup*>();
    ASSERT_TRUE(cover);
    EXPECT_FALSE(cover->BlocksTaps());

    slotsService.OnSlotModelsCacheCleared();
    slotsService.OnSlotModelsCacheCleared();
    // Two reloads overlap here. The end of the first must not lift the cover while the second
    // runs, and the failure of the second must lift it just as success would.
    slotsService.loads.at(0).Finish();
    EXPECT_TRUE(cover->BlocksTaps());
    slotsService.loads.at(1).Fail(std::runtime_error("the server refuses"));
    EXPECT_FALSE(cover->BlocksTaps());
}

} // namespace Code
