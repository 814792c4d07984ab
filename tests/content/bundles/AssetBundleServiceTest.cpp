#include "tests/builder/BuilderFixture.h"

#include "platform/SignalBus.h"
#include "story/gameplay/ChapterSignals.h"

#include <QDirIterator>

using namespace Code;
using namespace testing;

namespace {

struct AssetBundleServiceTest : BuilderFixture
{
    void Publish(int storyId, int chapterId = 0, DownloadParam param = {})
    {
        const auto story = Story(storyId);
        if (!param.IsSlides)
            return BuildAndPublish(story, chapterId, param);
        Finish(Builder().DownloadCommonFiles(story, {}, {}, {}));
        BuildAndPublish(story, chapterId, param);
    }
    void BuildAndPublish(const StoryData& story, int chapterId, DownloadParam param)
    {
        BuildChapter(story, chapterId, param);
        Finish(Builder().Publish(story.Story, {}));
    }
    int CountBundles() const { return server.CountRequests(".bundle"); }
};

TEST_F(AssetBundleServiceTest, OnlyWhatIsNewOrDamagedIsFetchedAgain)
{
    Publish(1, 104);
    {
        BundledGame game(*this);
        ASSERT_TRUE(game.Open(104));
        game.AwaitRest();
    }
    const auto openAgain = [this](bool isMirrorFirst) {
        const int before = CountBundles();
        BundledGame game(*this, isMirrorFirst);
        EXPECT_TRUE(game.Open(104));
        game.AwaitRest();
        return CountBundles() - before;
    };
    EXPECT_EQ(openAgain(false), 0);
    EXPECT_EQ(openAgain(true), 0) << "from another mirror";

    for (QDirIterator files(tool->Get<FileCacheService>().GetCacheFolderPath() + "/Bundles", QDir::Files,
             QDirIterator::Subdirectories);
         files.hasNext();)
    {
        QFile file(files.next());
        ASSERT_TRUE(file.resize(file.size() / 2));
        break;
    }
    EXPECT_EQ(openAgain(false), 1) << "a damaged one";

    Publish(1, 104, {.IsBackgrounds = false, .IsIntegralChars = false, .IsSlicedChars = false, .IsSlides = false});
    EXPECT_EQ(openAgain(false), 2) << "texts, and sounds";
}

TEST_F(AssetBundleServiceTest, WhatCantBeHadIsToldWithinAMinuteAndHadLater)
{
    Publish(1, 104);
    for (const auto kind : {Fault::Kind::Status, Fault::Kind::Half, Fault::Kind::Silence, Fault::Kind::BadJson}) {
        SCOPED_TRACE(int(kind));
        BundledGame game(*this);
        server.Fail({.path = "texts", .kind = kind, .status = 503, .times = 0});
        const auto before = loop.RealTime();
        EXPECT_FALSE(game.Open(104));
        EXPECT_LT(loop.RealTime() - before, 60s);
        server.EndFaults();
        EXPECT_TRUE(game.Open(104));
        game.game->Get<FileCacheService>().ClearFilesCache();
    }
}

TEST_F(AssetBundleServiceTest, TheStoryThatWasChosenLastIsOpen)
{
    Publish(1, 104);
    Publish(2, 201);
    BundledGame game(*this);
    auto& bundles = game.Bundles();
    for (int round = 0; round < 40; ++round) {
        const int other = 1 + round % 2, last = 3 - other;
        const auto first = bundles.LoadStoryBundles(other, {});
        for (int steps = round; steps > 0; --steps)
            Settle(server), loop.Step();
        ASSERT_TRUE(Finish(bundles.LoadStoryBundles(last, {})));
        Finish(Settled(first));
        ASSERT_TRUE(bundles.GetCharactersDto(last));
        ASSERT_FALSE(bundles.GetCharactersDto(other)) << round;
    }
}

TEST_F(AssetBundleServiceTest, AChapterBeginsBeforeItsRestIsThere)
{
    Publish(1, 101, {.PreloadSlidesCount = 3});
    BundledGame game(*this);
    auto& bundles = game.Bundles();
    ASSERT_TRUE(game.Open(101));
    EXPECT_FALSE(bundles.LazyBundlesReady.Value());
    const auto slides = bundles.GetSlidesDto(1);
    ASSERT_TRUE(slides);
    EXPECT_FALSE(Finish(bundles.GetSprite(slides->front().background)).isNull());

    int told = 0;
    const auto failures = game.game->Get<SignalBus>().Subscribe<ErrorLoadingDataSignal>([&](const auto&) { ++told; });
    server.Fail({.path = ".bundle", .status = 500, .times = 0});
    bundles.PrepareLazyBundles();
    Finish(WaitUntil([&] { return told > 0; }, {}));
    EXPECT_FALSE(bundles.LazyBundlesReady.Value());
    server.EndFaults();
    game.AwaitRest();
    EXPECT_EQ(told, 1);
}

} // namespace
