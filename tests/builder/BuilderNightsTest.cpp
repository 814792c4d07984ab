/*
 * Spoils a whole publishing job with a random server fault and a random moment of closing, night
 * after night, and looks through a player's eyes at what is left. One undisturbed job comes first,
 * so there is published content to keep. Each night then breaks a job off, opens a new tool, and
 * an undisturbed job has to succeed over the remains. The night's number seeds the choices, so it
 * is enough to repeat them.
 */
#include "tests/builder/BuilderFixture.h"
#include "tests/support/Setting.h"

#include "builder/catalogues/PostersAssetsDownloader.h"
#include "content/AsyncResourceLoaderService.h"
#include "content/bundles/AssetBundleService.h"
#include "content/bundles/PosterAssetBundlesService.h"

#include <random>

using namespace Code;
using namespace testing;

namespace {

// At night the content server refuses, breaks off or stays silent, and the tool is closed in the middle of its work.
// BUILDER_NIGHTS=200 for many more, BUILDER_NIGHT=17 BUILDER_NIGHTS=1 for one again.
struct BuilderNightsTest : BuilderFixture
{
    static constexpr int StoryId = 4, ChapterId = 401;

    Task<> Work(std::stop_token token)
    {
        for (const auto& story : co_await Builder().Load(true, true, token))
            if (story.Story->id == StoryId)
                co_await Builder().Build(story, token);
        auto& posters = tool->Get<PostersAssetsDownloader>();
        auto& catalogues = tool->Get<CatalogueBuilder>();
        // Posters that were left out become an error only after publishing, so those that were
        // made still reach the players.
        const auto leftOut = co_await catalogues.Build(posters.Group(), co_await posters.GetItems(token), token);
        co_await catalogues.Publish(posters.Group(), token);
        if (!leftOut.isEmpty())
            throw std::runtime_error("left out: " + leftOut.join(", ").toStdString());
    }
    void HaveATroubledNight(unsigned seed)
    {
        // Braced members are evaluated in order, so path, kind, status and times are drawn one
        // after another. Another draw, or another order, gives the old night numbers new meanings.
        std::mt19937 chance(seed);
        const auto pick = [&](const auto& from) { return from[chance() % std::size(from)]; };
        const Fault fault{
            .path = pick(std::array{"Stories", "Chapters", "Slides", "Emotions", "Bodies", "Characters", "outfits",
                "Costumes", "Hairstyles", "Accessories", "Items", "StatGroup", "PosterCarousel", ".webp", ".mp3",
                "BundlesManifest.json", "posters_assets_catalog", ".bundle"}),
            .kind = pick(std::array{"status", "badjson", "silence", "half", "hangup", "late"}),
            .status = pick(std::array{403, 404, 500, 502}),
            .times = pick(std::array{0, 1, 3})};
        diary << '\n'
              << seed << ": " << fault.path.toStdString() << ", kind " << fault.kind.toStdString() << ", "
              << fault.status;
        // The diary names the fault even on nights when this draw doesn't set it.
        if (chance() % 2 == 0)
            server.Fail(fault);

        std::stop_source closing;
        const auto work = Work(closing.get_token());
        // An even draw closes the tool after at most 399 steps, an odd one lets the job run to its
        // end.
        const int steps = chance() % 2 == 0 ? int(chance() % 400) : std::numeric_limits<int>::max();
        for (int step = 0; step < steps && !work.IsDone(); ++step) {
            Settle(server);
            loop.Step();
        }
        diary << (work.IsDone() ? work.IsFailed() ? ", failed" : ", done" : ", closed");
        closing.request_stop();
        Finish(Settled(work)); // a worker ends what it has begun
        // The job has settled by now, so nothing uses the old services any more. The next tool
        // knows only what lies in files.
        tool->Dispose();
        tool = Container::Create();
        server.EndFaults();
        Open(*tool);
    }
    void ExpectAllIsThere()
    {
        BundledGame player(*this);
        auto& game = *player.game;
        game.Get<FileCacheService>().ClearFilesCache();
        ASSERT_TRUE(player.Open(ChapterId));
        player.AwaitRest();
        const auto slides = player.Bundles().GetSlidesDto(StoryId);
        ASSERT_TRUE(slides && !slides->empty());
        for (const auto& slide : *slides)
            EXPECT_TRUE(Finish(game.Get<AssetBundleService>().FindAsset(slide.background, AssetKind::Picture)));
        EXPECT_EQ(player.Bundles().GetText("replicas", slides->front().id, "ru").isEmpty(), false);

        auto& posters = game.Get<PosterAssetBundlesService>();
        const auto configs = Finish(posters.GetPosterConfigs());
        ASSERT_TRUE(configs);
        EXPECT_EQ(configs->size(), 4U);
        for (const auto& poster : *configs)
            EXPECT_TRUE(poster && Finish(posters.FindAsset(poster->GetPosterAddress("en"), AssetKind::Picture)));
    }

    // One line for each night so far. The loop stops at the first failure, so the last line is the
    // night that failed.
    std::ostringstream diary;
};

TEST_F(BuilderNightsTest, WhatIsPublishedStaysWholeAndTheNextJobSucceeds)
{
    Finish(Work({}));
    const int first = Setting("BUILDER_NIGHT", 1);
    for (int night = first; night < first + Setting("BUILDER_NIGHTS", 1) && !HasFailure(); ++night) {
        HaveATroubledNight(unsigned(night));
        ExpectAllIsThere();
        // The loader's pause after giving up has to pass, or it could reach into the next job.
        Finish(Delay(AsyncResourceLoaderService::PauseAfterGivingUp));
        EXPECT_NO_THROW(Finish(Work({})));
        ExpectAllIsThere();
        EXPECT_FALSE(HasFailure()) << diary.str();
    }
}

} // namespace
