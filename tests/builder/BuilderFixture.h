#pragma once

#include "builder/BuilderBindings.h"
#include "builder/JobLog.h"
#include "builder/StoryBuilder.h"
#include "content/FileCacheService.h"
#include "content/IAssetBundleService.h"
#include "devserver/GameServer.h"
#include "platform/Container.h"
#include "platform/Log.h"
#include "server/IConnect.h"
#include "story/model/ISlidesServices.h"
#include "story/reader/WithoutScreen.h"
#include "tests/support/Await.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

namespace Code {

// The content builder and a game that reads what it has published, with a local server between them.
struct BuilderFixture : testing::Test
{
    BuilderFixture()
    {
        Log::SetPrinting(qEnvironmentVariableIsSet("LAMPLIGHT_LOG"));
        qputenv("XDG_DATA_HOME", folder.path().toUtf8());
        ComposeWithoutScreen(*tool, {}, addresses);
        BindBuilder(*tool);
        Finish(tool->Get<FileCacheService>().Initialize());
        TellFailures();
    }
    ~BuilderFixture() override
    {
        tool->Dispose();
        Finish(Delay(1s));
        Log::SetPrinting(true);
    }
    template <class T>
    T Finish(const Task<T>& task)
    {
        return Await(task, server);
    }
    StoryBuilder& Builder() { return tool->Get<StoryBuilder>(); }
    StoryData Story(int id)
    {
        for (const auto& story : Finish(Builder().Load(true, true, {})))
            if (story.Story->id == id)
                return story;
        return {};
    }

    void BuildChapter(const StoryData& story, int chapterId, DownloadParam param = {})
    {
        for (const auto& chapter : story.Chapters)
            if (chapter->id == chapterId)
                Finish(Builder().DownloadChapterFiles(story.Story, chapter, param, {}, {}));
    }

    void TellFailures()
    {
        failures = tool->Get<JobLog>().Written.Subscribe([](const JobLog::Line& line) {
            if (line.LineKind == JobLog::Kind::Failure)
                Log::Error("[JobLog] " + line.Text);
        });
    }

    FrameLoop loop;
    QTemporaryDir folder;
    GameServer server{{.bundles = folder.filePath("lamplight/bundles")}};
    const ServerAddresses addresses{
        server.Url(0), server.Url(1), server.Url(2), server.Url(3), {server.ContentUrl(0), server.ContentUrl(1)}};
    std::shared_ptr<Container> tool = Container::Create();
    Subscription failures;
};

// A player's game that reads them.
struct BundledGame
{
    explicit BundledGame(BuilderFixture& test, bool isMirrorFirst = false) : test(test)
    {
        auto addresses = test.addresses;
        if (isMirrorFirst)
            std::ranges::reverse(addresses.Cdn);
        ComposeWithoutScreen(*game, {.ContentDelivery = ContentDelivery::Bundles}, addresses);
        test.Finish(game->Get<FileCacheService>().Initialize());
        test.Finish(game->Get<IConnect>().Initialize(UrlType::Direct));
        test.Finish(Bundles().InitializeAssetBundles({}));
    }
    ~BundledGame() { game->Dispose(); }
    IAssetBundleService& Bundles() { return game->Get<IAssetBundleService>(); }
    bool Open(int chapter)
    {
        return test.Finish(Bundles().LoadStoryBundles(chapter / 100, {})) &&
               test.Finish(Bundles().LoadChapterBundles(chapter, game->Get<ISlidesModelService>(), {}, false, {}));
    }
    void AwaitRest()
    {
        Bundles().PrepareLazyBundles();
        test.Finish(WaitUntil([&] { return Bundles().LazyBundlesReady.Value(); }, {}));
    }

    BuilderFixture& test;
    std::shared_ptr<Container> game = Container::Create();
};

} // namespace Code
