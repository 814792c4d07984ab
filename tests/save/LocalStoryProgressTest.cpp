/*
 * Checks that the slide last read on a device is stored by story and slot and survives a killed
 * game. Run joins the service with a storage of its own, and all runs share one folder and one
 * AppLife. Stored starts a fresh Run beside the living one, so it finds only what was really
 * written and not what the first still holds in memory.
 */
#include "save/LocalStoryProgressService.h"
#include "save/SaveLoad.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Code;

namespace {

struct LocalStoryProgressTest : testing::Test
{
    // One start of the game. Those before have been killed: what they hadn't written is lost.
    struct Run : LocalStoryProgressService
    {
        explicit Run(AppLife& life)
        {
            device.Construct(life);
            device.Open("vera");
            Construct(device);
            BeginPlayer();
        }
        ~Run() override { device.Dispose(); }
        LocalSaveLoad device;
    };
    std::optional<int> Stored(int chapterId = 101) { return Run(life).GetCurrentSlide({7, 1}, chapterId); }

    const QTemporaryDir folder;
    // Set in an initialiser because members are made in this order: the folder has to be known
    // before progress opens its storage.
    const bool isAtHome = qputenv("XDG_DATA_HOME", folder.path().toUtf8());
    FrameLoop loop;
    AppLife life;
    Run progress{life};
};

TEST_F(LocalStoryProgressTest, TheSlideComesBackForItsStorySlotAndChapter)
{
    progress.AddCurrentSlide({7, 1}, 101, 5, 3);
    progress.AddCurrentSlide({9, 2}, 201, 8, std::nullopt);
    progress.SaveLocalProgress();
    EXPECT_EQ(progress.device.LoadData({"local_save_story_progress"}),
        R"({"7":{"1":{"ChapterId":101,"SlideId":5,"LastSlideWithZoom":3}},)"
        R"("9":{"2":{"ChapterId":201,"SlideId":8,"LastSlideWithZoom":null}}})");

    Run next(life);
    EXPECT_EQ(next.GetCurrentSlide({7, 1}, 101), 5);
    EXPECT_EQ(next.GetLastSlideWithZoom({7, 1}, 101), 3);
    EXPECT_EQ(next.GetLastSlideWithZoom({9, 2}, 201), std::nullopt);
    EXPECT_EQ(next.GetCurrentSlide({7, 1}, 102), std::nullopt);
    EXPECT_EQ(next.GetCurrentSlide({7, 2}, 101), std::nullopt);
}

TEST_F(LocalStoryProgressTest, IsWrittenEveryFiveSecondsAndLosesNothingInBetween)
{
    progress.AddCurrentSlide({7, 1}, 101, 1, {});
    progress.SaveLocalProgress();
    loop.Step(3s);
    progress.AddCurrentSlide({7, 1}, 101, 2, {});
    progress.SaveLocalProgress();
    // Slide 1 is written by now, but the request at 3s falls within the five seconds and has to
    // wait. 3s and 2.1s make 5.1s, when slide 2 is stored.
    EXPECT_EQ(Stored(), 1);
    loop.Step(2.1s);
    EXPECT_EQ(Stored(), 2);

    progress.AddCurrentSlide({7, 1}, 101, 3, {});
    loop.Step(5.1s);
    EXPECT_EQ(Stored(), 3) << "nobody asked for it to be written";
}

TEST_F(LocalStoryProgressTest, IsWrittenWhenTheGameIsLeft)
{
    progress.AddCurrentSlide({7, 1}, 101, 2, {});
    // The loop isn't stepped in this test, so slide 2 can't come from the writing every five
    // seconds.
    life.PauseChanged(true);
    EXPECT_EQ(Stored(), 2);
    progress.AddCurrentSlide({7, 1}, 101, 3, {});
    life.Quitting();
    EXPECT_EQ(Stored(), 3);
}

TEST_F(LocalStoryProgressTest, ASpoiltTextIsSetAsideAndTheGameStarts)
{
    // The text ends after its first key and can't be parsed. It is kept under another name instead
    // of being lost.
    progress.device.SaveData({"local_save_story_progress", "{\"7\":"});
    Run next(life);
    EXPECT_EQ(next.GetCurrentSlide({7, 1}, 101), std::nullopt);
    EXPECT_EQ(next.device.LoadData({"local_save_story_progress.unreadable"}), "{\"7\":");
}

TEST_F(LocalStoryProgressTest, NothingIsLeftAfterClearing)
{
    progress.AddCurrentSlide({7, 1}, 101, 1, {});
    progress.SaveLocalProgress();
    progress.ClearProgress();
    // Leaving writes what is held in memory, so a slide that clearing had missed would come back
    // here.
    life.PauseChanged(true);
    EXPECT_EQ(progress.GetCurrentSlide({7, 1}, 101), std::nullopt);
    EXPECT_EQ(Stored(), std::nullopt);
}

TEST_F(LocalStoryProgressTest, ARestartForgetsTheSlide)
{
    progress.AddCurrentSlide({7, 1}, 101, 35, {});
    progress.ResetLocalProgressToChapter({7, 1});
    EXPECT_EQ(progress.GetCurrentSlide({7, 1}, 101), std::nullopt);
    // The restart shows as slide -1 of chapter -1, while chapter 101 gets no slide.
    EXPECT_EQ(progress.GetCurrentSlide({7, 1}, -1), -1);
}

} // namespace
