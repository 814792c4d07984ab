#include "platform/Log.h"
#include "save/ISlotsService.h"
#include "story/gameplay/IGameplayService.h"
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
    const auto first = std::make_shared<ChapterModel>(ChapterDto{.id = 101}, nullptr);
    Finish(Gameplay().ShowLoadingScreen(first));
    Play("see LoadingScreen");
    ASSERT_TRUE(Finish(Gameplay().LoadStory(true, true, false)));
    Play("see 100%");
    EXPECT_EQ(Gameplay().currentChapterId(), 101);
    EXPECT_FALSE(Gameplay().slides()->empty());
    Finish(Gameplay().ShowLoadingScreen(Gameplay().nextChapter()));
    Gameplay().HideLoadingScreen();
    Play("gone LoadingScreen");
}
