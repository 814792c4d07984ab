#include "platform/AppLife.h"
#include "platform/Preferences.h"
#include "save/LocalStoryProgressService.h"

#include <gtest/gtest.h>

using namespace Code;

namespace {

constexpr auto Key = "local_save_story_progress";

struct LocalStoryProgressTest : testing::Test
{
    struct Run : LocalStoryProgressService
    {
        Run(Preferences& preferences, AppLife& life)
        {
            Construct(preferences, life);
            Initialize();
            LoadLocalProgress();
        }
        ~Run() override { Dispose(); }
    };
    QString Stored() const { return preferences.GetString(Key); }

    FrameLoop loop;
    AppLife life;
    Preferences preferences{QString()};
    Run progress{preferences, life};
};

TEST_F(LocalStoryProgressTest, TheSlideComesBackForItsStorySlotAndChapter)
{
    progress.AddCurrentSlide(7, 1, 101, 5, 3);
    progress.AddCurrentSlide(9, 2, 201, 8, std::nullopt);
    progress.SaveLocalProgress();
    EXPECT_EQ(Stored(), R"({"7":{"1":{"ChapterId":101,"SlideId":5,"LastSlideWithZoom":3}},)"
                        R"("9":{"2":{"ChapterId":201,"SlideId":8,"LastSlideWithZoom":null}}})");

    Run next(preferences, life);
    EXPECT_EQ(next.GetCurrentSlide(7, 1, 101), 5);
    EXPECT_EQ(next.GetLastSlideWithZoom(7, 1, 101), 3);
    EXPECT_EQ(next.GetLastSlideWithZoom(9, 2, 201), std::nullopt);
    EXPECT_EQ(next.GetCurrentSlide(7, 1, 102), std::nullopt);
    EXPECT_EQ(next.GetCurrentSlide(7, 2, 101), std::nullopt);
}

TEST_F(LocalStoryProgressTest, IsWrittenEveryFiveSecondsAndLosesNothingInBetween)
{
    progress.AddCurrentSlide(7, 1, 101, 1, {});
    progress.SaveLocalProgress();
    const auto first = Stored();
    loop.Step(3s);
    progress.AddCurrentSlide(7, 1, 101, 2, {});
    progress.SaveLocalProgress();
    EXPECT_EQ(Stored(), first);
    loop.Step(2.1s);
    EXPECT_EQ(Run(preferences, life).GetCurrentSlide(7, 1, 101), 2);

    progress.AddCurrentSlide(7, 1, 101, 3, {});
    loop.Step(5.1s);
    EXPECT_EQ(Run(preferences, life).GetCurrentSlide(7, 1, 101), 3) << "nobody asked for it to be written";
}

TEST_F(LocalStoryProgressTest, IsWrittenWhenTheGameIsLeft)
{
    progress.AddCurrentSlide(7, 1, 101, 1, {});
    progress.SaveLocalProgress();
    progress.AddCurrentSlide(7, 1, 101, 2, {});
    life.PauseChanged(true);
    EXPECT_EQ(Run(preferences, life).GetCurrentSlide(7, 1, 101), 2);
    progress.AddCurrentSlide(7, 1, 101, 3, {});
    life.Quitting();
    EXPECT_EQ(Run(preferences, life).GetCurrentSlide(7, 1, 101), 3);
}

TEST_F(LocalStoryProgressTest, ASpoiltTextIsSetAsideAndTheGameStarts)
{
    preferences.SetString(Key, "{\"7\":");
    EXPECT_EQ(Run(preferences, life).GetCurrentSlide(7, 1, 101), std::nullopt);
    EXPECT_EQ(preferences.GetString("local_save_story_progress.unreadable"), "{\"7\":");
}

TEST_F(LocalStoryProgressTest, NothingIsLeftAfterClearing)
{
    progress.AddCurrentSlide(7, 1, 101, 1, {});
    progress.SaveLocalProgress();
    progress.ClearProgress();
    life.PauseChanged(true);
    EXPECT_FALSE(preferences.HasKey(Key));
    EXPECT_EQ(progress.GetCurrentSlide(7, 1, 101), std::nullopt);
}

TEST_F(LocalStoryProgressTest, TheServersSlideCountsWhenThisDeviceDidntLeaveItThere)
{
    progress.SlideIsSent(7, 1, 101, 20);
    progress.SlideIsOnServer(7, 1, 101, 20);
    progress.SlideIsSent(7, 1, 101, 30); // its answer gets lost
    progress.AddCurrentSlide(7, 1, 101, 35, {});
    progress.SaveLocalProgress();

    for (const int known : {20, 30}) {
        Run next(preferences, life);
        EXPECT_TRUE(next.CompareWithServer(7, 1, 101, known));
        EXPECT_EQ(next.GetCurrentSlide(7, 1, 101), 35);
    }
    for (const auto& [chapter, slide] : {std::pair(101, 90), std::pair(102, 20), std::pair(0, 0)}) {
        Run next(preferences, life);
        EXPECT_FALSE(next.CompareWithServer(7, 1, chapter, slide)) << chapter << ' ' << slide;
        EXPECT_EQ(next.GetCurrentSlide(7, 1, 101), std::nullopt);
    }
}

TEST_F(LocalStoryProgressTest, ARestartForgetsTheSlideAndWhatTheServerHad)
{
    progress.SlideIsOnServer(7, 1, 101, 20);
    progress.AddCurrentSlide(7, 1, 101, 35, {});
    progress.ResetLocalProgressToChapter(7, 1);
    EXPECT_EQ(progress.GetCurrentSlide(7, 1, 101), std::nullopt);
    EXPECT_EQ(progress.GetCurrentSlide(7, 1, -1), -1);
    EXPECT_TRUE(progress.CompareWithServer(7, 1, 0, 0));
}

} // namespace
