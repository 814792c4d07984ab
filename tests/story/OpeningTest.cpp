#include "platform/Log.h"
#include "save/ISlotsService.h"
#include "story/gameplay/IGameplayService.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StoriesModelsStorage.h"
#include "tests/support/Await.h"
#include "tests/support/PlayedGame.h"
#include "ui/LoadingScreen.h"

#include <gmock/gmock.h>

using namespace Code;

namespace {

// The whole game, at its menu.
struct OpeningTest : testing::Test
{
    FrameLoop loop;
    PlayedGame game;

    OpeningTest()
    {
        Log::SetPrinting(qEnvironmentVariableIsSet("LAMPLIGHT_LOG"));
        game.Open();
        Play("tap Войти как гость\nsee MainMenuScreen\ngone LoadingScreen");
    }
    ~OpeningTest() override { Log::SetPrinting(true); }

    template <class T>
    T& Get()
    {
        return game.Running().Application().Get<T>();
    }
    template <class T>
    T Finish(const Task<T>& task)
    {
        return Await(task, game.Server());
    }
    void Play(const QString& steps) { Finish(game.Journey().Play(steps)); }

    IGameplayService& Gameplay() { return Get<IGameplayService>(); }
    Shared<ChapterModel> GetChapter(int id)
    {
        return FindChapter(*Get<ChaptersModelsStorage>().GetStoryChapters(1), &ChapterModel::id, id);
    }
    void Choose(int storyId)
    {
        Finish(Get<ISlotsService>().LoadSlotsAsync(storyId, SlotsLoadingMode::Default));
        Finish(Gameplay().InitStory(Get<StoriesModelsStorage>().GetStoryModelById(storyId)));
    }
};

} // namespace

TEST_F(OpeningTest, AChapterIsLoadedBehindItsBanner)
{
    Choose(1);
    Finish(Gameplay().ShowLoadingScreen(GetChapter(101)));
    Play("see LoadingScreen");
    ASSERT_TRUE(Finish(Gameplay().LoadStory(true, true, false)));
    Play("see 100%");
    EXPECT_EQ(Gameplay().currentChapterId(), 101);
    EXPECT_FALSE(Gameplay().slides()->empty());
    Gameplay().HideLoadingScreen();
    Play("gone LoadingScreen");
}

TEST_F(OpeningTest, AnotherLoadingScreenEndsTheLoadBeforeIt)
{
    Choose(1);
    Finish(Gameplay().ShowLoadingScreen(GetChapter(101)));
    const auto first = Gameplay().LoadStory(true, true, false);
    Finish(NextFrame());
    Finish(Gameplay().ShowLoadingScreen(GetChapter(102)));
    EXPECT_THROW(Finish(first), Cancelled);
    Gameplay().HideLoadingScreen();
    Play("gone LoadingScreen");
    EXPECT_TRUE(Finish(Gameplay().LoadStory(true, true, false)));
}

TEST_F(OpeningTest, ABrokenChapterLeavesTheOthersReadable)
{
    Choose(1);
    game.Server().Fail({.path = "Slides/101", .kind = Fault::Kind::BadJson});
    EXPECT_THROW(Finish(Gameplay().LoadStory(true, true, false)), JsonError);
    Choose(2);
    EXPECT_TRUE(Finish(Gameplay().LoadStory(true, true, false)));
    Choose(1);
    EXPECT_TRUE(Finish(Gameplay().LoadStory(true, true, false))) << "mended on the server";
}
