/*
 * Chapters are opened, cancelled, broken and left, partly through IGameplayService and partly by
 * scripts, against a server that can be told to fail. The direct tests go through Choose() first,
 * since the slots and the story have to be set before a chapter can be loaded. A new load or
 * loading screen ends the load before it, which its waiter sees as Cancelled. The later tests
 * follow what the reader gets when pictures, slides or translations don't come, and check that a
 * story left behind is freed.
 */
#include "content/FileCacheService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "platform/Files.h"
#include "platform/Scenes.h"
#include "save/ISlotsService.h"
#include "story/gameplay/IGameplayService.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StoriesModelsStorage.h"
#include "tests/support/GameTest.h"

using namespace Code;

namespace {

struct OpeningTest : GameTest
{
    OpeningTest() { Play(ComeIn); }

    IGameplayService& Gameplay() { return Get<IGameplayService>(); }
    Shared<ChapterModel> GetChapter(int id)
    {
        return FindChapter(*Get<ChaptersModelsStorage>().GetStoryChapters(1), &ChapterModel::id, id);
    }
    void Choose(int storyId)
    {
        // The slots are loaded before the story is initialised with one of them, here the first.
        Wait(Get<ISlotsService>().LoadSlotsAsync(storyId, SlotsLoadingMode::Default));
        Wait(Gameplay().InitStory(Get<StoriesModelsStorage>().GetStoryModelById(storyId), {storyId, 1}));
    }
};

} // namespace

TEST_F(OpeningTest, AChapterIsLoadedBehindItsBanner)
{
    Choose(1);
    Gameplay().ShowLoadingScreen(GetChapter(101));
    Play("see LoadingScreen");
    ASSERT_TRUE(Wait(Gameplay().LoadStory()));
    Play("see 100%");
    EXPECT_EQ(Get<OpenStory>().currentChapterId, 101);
    EXPECT_FALSE(Get<OpenStory>().slides->empty());
    // A finished load doesn't close the screen, which stays at 100% until it is told to go.
    Gameplay().HideLoadingScreen();
    Play("gone LoadingScreen");
}

TEST_F(OpeningTest, AnotherLoadingScreenEndsTheLoadBeforeIt)
{
    Choose(1);
    Gameplay().ShowLoadingScreen(GetChapter(101));
    const auto first = Gameplay().LoadStory();
    // Lets the first load get under way, so that a running load is cancelled and not one that has
    // hardly begun.
    Wait(NextFrame());
    Gameplay().ShowLoadingScreen(GetChapter(102));
    EXPECT_THROW(Wait(first), Cancelled);
    Gameplay().HideLoadingScreen();
    Play("gone LoadingScreen");
    // The cancellation must not stick to the service: the next load goes through.
    EXPECT_TRUE(Wait(Gameplay().LoadStory()));
}

// What the server still owed the old load comes much later, when the new one has long been played.
TEST_F(OpeningTest, ALateAnswerForTheOldLoadDoesntTouchTheNewOne)
{
    Choose(1);
    game->Server().Fail({.path = "Emotions", .kind = "silence"});
    const auto first = Gameplay().LoadStory();
    // Waits until the server really holds an answer back. Otherwise the second load could be the
    // one to run into the silence.
    while (game->Server().Withheld() == 0)
        Wait(NextFrame());
    ASSERT_TRUE(Wait(Gameplay().LoadStory()));
    EXPECT_THROW(Wait(first), Cancelled);
    // Long enough for the old load's business to end in one way or another, while the models of
    // the new one must stay.
    Wait(Delay(90s));
    EXPECT_TRUE(Get<OpenStory>().AllEmotionsModels);
    EXPECT_TRUE(Get<OpenStory>().CharactersModels);
}

// The player opens a story, and changes their mind before its banner has come.
TEST_F(OpeningTest, ALoadingScreenCanCloseBeforeItsBannerIsThere)
{
    // Closes the screen after 0 to 5 further frames, to hit different moments in the loading of
    // the banner.
    for (int frames = 0; frames < 6; ++frames) {
        Choose(1);
        // With the sprites still in storage the banner would be there at once, and there would be
        // nothing to interrupt.
        Wait(Get<IAsyncSpriteCreateService>().ClearAllSpritesInStorage());
        Gameplay().ShowLoadingScreen(GetChapter(101));
        Play("see LoadingScreen");
        for (int i = 0; i < frames; ++i)
            Wait(NextFrame());
        Gameplay().HideLoadingScreen();
        Play("gone LoadingScreen\nwait 1");
    }
}

// Its pictures come when they are read, as soon as the server has them again.
TEST_F(OpeningTest, AChapterOpensWithoutPicturesThatDontCome)
{
    // A server that doesn't answer and one that refuses are different paths: the first has to be
    // given up after a time, the second fails at once.
    for (const auto& fault : {Fault{.path = "/img/", .kind = "silence", .times = 99'999},
             Fault{.path = "/img/", .status = 503, .times = 99'999}})
    {
        Choose(1);
        game->Server().Fail(fault);
        const auto start = loop.RealTime();
        ASSERT_TRUE(Wait(Gameplay().LoadStory()));
        EXPECT_LT(loop.RealTime() - start, 30s);
        const auto read = [this] {
            const auto& slide = *Get<OpenStory>().slides->front();
            return Wait(
                Get<IAsyncSpriteCreateService>().CreateSpriteFromPath(slide.backgroundPath, AssetsGroups::Story));
        };
        EXPECT_TRUE(read().isNull());
        EXPECT_LT(loop.RealTime() - start, 35s) << "a gap holds the reader up no longer than that";
        game->Server().EndFaults();
        // The pictures aren't asked for again straight after a failure, so some time has to go by
        // before the same read succeeds.
        Wait(Delay(30s));
        EXPECT_FALSE(read().isNull());
        // Empties both stores, or the second fault would find the pictures of the first round.
        Get<FileCacheService>().ClearFilesCache();
        Wait(Get<IAsyncSpriteCreateService>().ClearAllSpritesInStorage());
    }
}

TEST_F(OpeningTest, ItsSlidesComeOnceUnlessTheyHaveChanged)
{
    ASSERT_TRUE(Play("tap Все истории\ntap Фонарщица\nwait 3\ntap play\ntap beginChapter\nsee phrase\nslide 101087\n"
                     "wait 6\ntap story\nsee LastSlideScreen\nwait 3\n"));
    const auto requests = game->Server().Requests();
    // Only answers with status 200 are counted. A request that the server answers with another
    // status doesn't count as the slides being sent again.
    const auto isSent = [](const auto& one) { return one.path.contains("Slides/101") && one.status == 200; };
    EXPECT_EQ(std::ranges::count_if(requests, isSent), 1);
}

TEST_F(OpeningTest, ABrokenChapterLeavesTheOthersReadable)
{
    Choose(1);
    game->Server().Fail({.path = "Slides/101", .kind = "badjson", .times = 0});
    EXPECT_ANY_THROW(Wait(Gameplay().LoadStory()));
    // The fault is tied to the slides of chapter 101 and is still on, so another story has to load
    // in spite of it.
    Choose(2);
    EXPECT_TRUE(Wait(Gameplay().LoadStory()));
    Choose(1);
    game->Server().EndFaults();
    EXPECT_TRUE(Wait(Gameplay().LoadStory())) << "mended on the server";
}

TEST_F(OpeningTest, AChapterThatIsntTranslatedYetSaysSo)
{
    ASSERT_TRUE(Play("bundles 401"));
    const auto published = qEnvironmentVariable("XDG_DATA_HOME") + "/lamplight/bundles";
    for (QDirIterator lists(published, {"*Manifest.json"}, QDir::Files, QDirIterator::Subdirectories); lists.hasNext();)
    {
        const auto path = lists.next();
        // The group keeps all that stands before the language, and "en" becomes "fr": a bundle
        // name ending in chapter_localized_texts_en is then listed as French, and English has none
        // for the chapters.
        static const QRegularExpression english("(\"BundleName\": *\"[^\"]*chapter_localized_texts_)en");
        WriteFile(path, QString(ReadFile(path)).replace(english, "\\1fr").toUtf8());
    }
    EXPECT_TRUE(Play(ComeIn + "language en\ntap All stories\ntap The Last Tram\ntap play\ntap Read it in Russian\n"
                              "gone Not translated yet\ntap beginChapter\nsee phrase"));
}

TEST_F(OpeningTest, ARefusedTranslationIsReadAsItWasWritten)
{
    ASSERT_TRUE(Play("language en\nserver fault locale=en 404 times 0\nrestart\n" + InMenu +
                     "tap All stories\ntap Фонарщица\nwait 3"));
    const auto tapped = loop.RealTime();
    EXPECT_TRUE(Play("tap play\ntap Read it in Russian"));
    // The refusal must not cost the reader a long wait before the original is shown.
    EXPECT_LT(loop.RealTime() - tapped, 8s);
    EXPECT_TRUE(Play("tap beginChapter\nsee phrase"));
}

TEST_F(OpeningTest, AStoryThatWasLeftIsGone)
{
    const QString begin = "tap play\ntap beginChapter\nsee phrase\n", leave = "tap topPanel\ntap exit\n";
    // Three ways leave in the middle by the top panel, the last one at the end of a chapter. That
    // one has no beginChapter, as the way before it has already begun the same story.
    const std::pair<QString, QString> ways[] = {
        {"tap Последний трамвай\n" + begin + "slide 401006\n", leave},
        {"tap Письма с орбиты\n" + begin + "slide 201019\n", leave},
        {"tap Фонарщица\n" + begin + "slide 101087\n", leave},
        {"tap Фонарщица\ntap play\nsee phrase\nslide 101087\nwait 6\ntap story\ntap Забрать\n", "tap closeChapter\n"},
    };
    for (const auto& [in, out] : ways) {
        ASSERT_TRUE(Play("tap Все истории\n" + in + "wait 5"));
        // A weak pointer, so that the test itself doesn't keep the scene alive.
        const auto scene = Get<Scenes>().Current()->weak_from_this();
        ASSERT_TRUE(Play(out + InMenu + "wait 1"));
        // Objects given to deleteLater() go when this event is delivered, and they may still hold
        // the scene until then.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        EXPECT_TRUE(scene.expired()) << qUtf8Printable(in);
    }
}
