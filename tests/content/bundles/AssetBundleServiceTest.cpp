/*
 * Builds chapters with the builder, publishes them as bundles to the local server and opens them
 * in a BundledGame, while the server fails, stays silent or answers late. What a game downloads
 * stays on the device after it has ended, so the tests clear the cache wherever a fresh download
 * matters. Opening a chapter waits for the part it needs, and AwaitRest and the delays let the
 * remainder arrive. ExpectSlide then compares what the game has with the content from which the
 * bundles were built.
 */
#include "tests/builder/BuilderFixture.h"

#include "characters/LookItems.h"
#include "content/IAsyncSpriteCreateService.h"
#include "content/bundles/AssetBundleService.h"
#include "platform/Files.h"
#include "platform/Images.h"
#include "platform/Sound.h"
#include "story/model/SlideDto.h"
#include "tests/story/FakeSlots.h"
#include "tests/support/FullDisk.h"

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
    // Separate from Publish, so that a test can change the downloaded files before they are built
    // into bundles.
    void BuildAndPublish(const StoryData& story, int chapterId, DownloadParam param)
    {
        BuildChapter(story, chapterId, param);
        Finish(Builder().Publish(story.Story, {}));
    }
    // Counts over the whole test, so a caller takes the difference of two readings.
    int CountBundles() const { return server.CountRequests(".bundle"); }

    // A slide's line, picture and music are those of the content server.
    void ExpectSlide(BundledGame& game, int chapter, size_t index)
    {
        const QString content = SOURCE_FOLDER "/devserver/content/";
        const auto all =
            Json::Read<std::vector<SlideDto>>(ReadFile(content + QString("api/Data/Slides/%1.json").arg(chapter)));
        // The story is the chapter's number without its last two digits: 104 belongs to story 1,
        // 201 to story 2.
        const auto slides = game.Bundles().GetSlidesDto(chapter / 100);
        ASSERT_TRUE(slides);
        // Slides are compared by position, so both lists must be equally long before an index
        // means the same in each.
        ASSERT_EQ(slides->size(), all->size());
        const auto& source = all->at(index);
        const auto& slide = slides->at(index);
        EXPECT_EQ(game.Bundles().GetText("replicas", slide.id, "ru"), source.text);
        EXPECT_TRUE(
            Finish(game.GetSprite(slide.background)) == DecodeImage(ReadFile(content + "media" + source.background)));
        if (source.music.isEmpty())
            return;
        const auto music = Finish(game.Bundles().GetAudioClip(slide.music));
        ASSERT_TRUE(music);
        EXPECT_EQ(music->Frames(), OpenSound(ReadFile(content + "media" + source.music), source.music)->Frames());
    }
};

TEST_F(AssetBundleServiceTest, OnlyWhatIsNewOrDamagedIsFetchedAgain)
{
    Publish(1, 104);
    {
        BundledGame game(*this);
        ASSERT_TRUE(game.Open(104));
        game.AwaitRest();
        Finish(Delay(5s)); // clothes that nobody wears yet come last
    }
    // Opens the chapter in a new game on the same device and gives the number of bundles it had to
    // request.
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
        // Halves the first file found and then leaves the loop, so exactly one is damaged and one
        // request has to mend it.
        ASSERT_TRUE(file.resize(file.size() / 2));
        break;
    }
    EXPECT_EQ(openAgain(false), 1) << "a damaged one";

    tool->Get<FileCacheService>().ClearFilesCache();
    {
        const FullDisk disk;
        EXPECT_GT(openAgain(false), 0) << "without room to keep any";
    }
    // Nothing could be kept on the full disk, so the bundles are requested once more.
    EXPECT_GT(openAgain(false), 0);

    // Only a text changes, so the pictures and sounds of the new build must be recognised as those
    // already on the device.
    content.Change("Slides/104", [](auto& slide) { slide.Set("text", "Исправлено."); });
    Publish(1, 104);
    EXPECT_EQ(openAgain(false), 1) << "the texts";
}

TEST_F(AssetBundleServiceTest, WhatCantBeHadIsToldWithinAMinuteAndHadLater)
{
    Publish(1, 104);
    struct Case
    {
        const char* path;
        const char* kind;
        bool opens; // without pictures and sounds it does
    };
    // Without the manifest or the texts a chapter can't open, nor when no bundle is answered at
    // all. Failing pictures, sounds or costumes let it open with gaps.
    for (const auto& [path, kind, opens] :
        {Case{"StoryBundlesManifest", "status", false}, Case{"chapter_texts", "half", false},
            Case{"common_texts", "badjson", false}, Case{"backgrounds", "half", true}, Case{"audios", "status", true},
            Case{".bundle", "silence", false}, Case{"costumes", "silence", true}})
    {
        SCOPED_TRACE(path);
        BundledGame game(*this);
        server.Fail({.path = path, .kind = kind, .status = 503, .times = 0});
        const auto before = loop.RealTime();
        EXPECT_EQ(game.Open(104), opens);
        EXPECT_LT(loop.RealTime() - before, 60s);
        server.EndFaults();
        // The same game has to recover: a failed opening mustn't stick once the server answers
        // again.
        if (!opens)
            EXPECT_TRUE(game.Open(104));
        game.AwaitRest();
        Finish(Delay(15s)); // what was missed comes behind the reader
        ExpectSlide(game, 104, 0);
        // The next case would otherwise find the bundles of this one on the device and might not
        // meet its fault.
        game.game->Get<FileCacheService>().ClearFilesCache();
    }
}

TEST_F(AssetBundleServiceTest, OneThatIsSilentIsTheOnlyOneThatIsMissing)
{
    Publish(1, 101);
    const auto open = [this](BundledGame& game) {
        const auto start = loop.RealTime();
        EXPECT_TRUE(game.Open(101));
        return loop.RealTime() - start;
    };
    // Measures an undisturbed opening and empties the cache again, so that the second opening has
    // to fetch as much. The difference between the two is what the silent bundle costs.
    const auto usual = [&] {
        BundledGame game(*this);
        const auto time = open(game);
        game.game->Get<FileCacheService>().ClearFilesCache();
        return time;
    }();
    BundledGame game(*this);
    server.Fail({.path = "characters_icons", .kind = "silence", .times = 0});
    EXPECT_LT(open(game) - usual, 4s);
    ExpectSlide(game, 101, 0);
}

TEST_F(AssetBundleServiceTest, PicturesThatComeLateAreLetComeAndTheRestWaitsForThem)
{
    Publish(1, 101);
    BundledGame game(*this);
    // The answer takes 6 seconds, but the reader is let go before 4. Until it is here the picture
    // is a gap and doesn't count as missing.
    server.Fail({.path = "/backgrounds_tl_1_preload", .kind = "late", .times = 0, .lasts = 6s});
    ASSERT_TRUE(game.Open(101));
    const auto start = loop.RealTime();
    const auto background = game.Bundles().GetSlidesDto(1)->front().background;
    Finish(game.game->Get<ILoadImageFromWeb>().BringAll({background}, 1, {}, {}));
    EXPECT_LT(loop.RealTime() - start, 4s);
    EXPECT_TRUE(Finish(game.GetSprite(background)).isNull());
    EXPECT_LT(loop.RealTime() - start, 4s) << "nobody waits for it again";
    const auto& sprites = game.game->Get<IAsyncSpriteCreateService>();
    EXPECT_FALSE(sprites.IsMissing(background));
    // No bundle holds this path, so there is nothing to wait for.
    EXPECT_TRUE(sprites.IsMissing("no_bundle/canal.webp"));
    const auto isRestAsked = [&] { return server.CountRequests("backgrounds_tl_1.bundle") > 0; };
    // Polls until 5.5 seconds, just short of the 6, to show that the bundle with the rest isn't
    // requested while the first is under way. One second later, at about 6.5, the picture must be
    // there and the rest asked for.
    while (loop.RealTime() - start < 5.5s && !isRestAsked())
        Finish(Delay(100ms));
    EXPECT_FALSE(isRestAsked());
    Finish(Delay(1s));
    EXPECT_FALSE(Finish(game.GetSprite(background)).isNull());
    EXPECT_TRUE(isRestAsked());
    EXPECT_EQ(server.CountRequests("/backgrounds_tl_1_preload"), 1);
}

TEST_F(AssetBundleServiceTest, WhatCantBeOpenedIsFetchedTwiceAndHoldsNothingUp)
{
    Publish(1, 104);
    server.Fail({.path = "backgrounds", .kind = "cut", .times = 0});
    {
        BundledGame game(*this);
        ASSERT_TRUE(game.Open(104));
        game.AwaitRest();
        // Long enough for further attempts, if there were some, to show up in the counts.
        Finish(Delay(10min));
        EXPECT_TRUE(game.Open(104));
    }
    std::map<QString, int> arrived;
    for (const auto& request : server.Requests())
        if (request.path.contains("backgrounds"))
            ++arrived[request.path];
    // Otherwise the loop below could pass without comparing anything.
    EXPECT_THAT(arrived, Not(IsEmpty()));
    for (const auto& [path, times] : arrived)
        EXPECT_EQ(times, 2) << path.toStdString();
}

// CHANGES=500 for many.
TEST_F(AssetBundleServiceTest, TheStoryThatWasChosenLastIsOpen)
{
    Publish(1, 104);
    Publish(2, 201);
    BundledGame game(*this);
    auto& bundles = game.Bundles();
    const auto open = [&](int chapter) -> Task<bool> {
        // Where the story can't be loaded, the chapter isn't tried.
        co_return co_await bundles.LoadStoryBundles({chapter / 100, 1}, {}) && co_await game.OpenChapter(chapter);
    };
    const int changes = qEnvironmentVariableIntValue("CHANGES");
    for (int round = 0; round < std::max(20, changes) && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        // Even rounds begin with 104 and end with 201, odd ones the other way round.
        const int last = round % 2 ? 104 : 201;
        const auto first = open(round % 2 ? 201 : 104);
        // Lets the first opening get one step further in each round, from 0 to 39, before the
        // second one overtakes it. The usual 20 rounds reach 19 steps; all 40 moments need
        // CHANGES=40 or more.
        for (int steps = round % 40; steps > 0; --steps)
            Settle(server), loop.Step();
        ASSERT_TRUE(Finish(open(last)));
        // The first opening may succeed or fail; it only has to end, so that it can't run on into
        // the next round.
        Finish(Settled(first));
        game.AwaitRest();
        // Rounds 0 and 1 look at slide 0, 2 and 3 at slide 1, and so on up to slide 7, then from 0
        // again; so both stories are checked at each.
        ExpectSlide(game, last, size_t(round / 2 % 8));
    }
}

TEST_F(AssetBundleServiceTest, AChapterBeginsBeforeItsRestIsThere)
{
    Publish(1, 101);
    BundledGame game(*this);
    auto& bundles = game.Bundles();
    const auto before = server.Written();
    ASSERT_TRUE(game.Open(101));
    const auto slides = bundles.GetSlidesDto(1);
    ASSERT_TRUE(slides);
    const auto& hair = bundles.GetHairStylesDto(1)->back().sprites.front().sprite;
    const auto& last = slides->back().background;
    const auto& lantern = slides->front().background_node.back().nodes.front().image; // it moves
    // Four pictures are named, and the 3 is how many of them are waited for: background, hair and
    // lantern are there afterwards, the background of the last slide isn't yet.
    Finish(game.game->Get<ILoadImageFromWeb>().BringAll({slides->front().background, hair, lantern, last}, 3, {}, {}));
    const auto needed = server.Written() - before;
    const auto& sprites = game.game->Get<IAsyncSpriteCreateService>();
    EXPECT_TRUE(game.game->Get<AssetBundleService>().IsHere(lantern));
    EXPECT_TRUE(sprites.IsThere(slides->front().background));
    EXPECT_TRUE(sprites.IsThere(hair));
    EXPECT_FALSE(sprites.IsThere(last));
    EXPECT_FALSE(Finish(game.GetSprite(last)).isNull()) << "who is quicker sees it all the same";
    Finish(Delay(30s)); // until its film is there too
    EXPECT_LT(needed, (server.Written() - before) / 2) << "most of it comes behind the reader";
    EXPECT_TRUE(QFile::exists(Finish(bundles.GetVideoClip(101011))));
}

// A player would ask for them, also in the reader's own network.
TEST_F(AssetBundleServiceTest, AListOfAddressesIsNoFilm)
{
    Finish(Builder().DownloadCommonFiles(Story(1), {}, {}, {}));
    QDirIterator films(folder.path(), {"*_video_clip.webm"}, QDir::Files, QDirIterator::Subdirectories);
    ASSERT_TRUE(films.hasNext());
    // Takes the film's place before the bundles are built. It is a playlist, a text naming an
    // address that a player would follow.
    WriteFile(films.next(), "#EXTM3U\n#EXTINF:5,\nhttp://192.168.1.1/restart\n#EXT-X-ENDLIST\n");
    BuildAndPublish(Story(1), 104, {});
    BundledGame game(*this);
    ASSERT_TRUE(game.Open(104));
    EXPECT_EQ(Finish(game.Bundles().GetVideoClip(101011)), "");
    // The file is refused and not fetched again in the hope of a better one.
    EXPECT_EQ(server.CountRequests("video_clip_files"), 1);
}

// It is played from a file, and the reader waits for it in the dark.
TEST_F(AssetBundleServiceTest, AFilmForWhichThereIsNoRoomIsntWaitedFor)
{
    Publish(1, 104);
    BundledGame game(*this);
    const FullDisk disk;
    ASSERT_TRUE(game.Open(104));
    EXPECT_EQ(Finish(game.Bundles().GetVideoClip(101011)), "");
    // The film isn't even requested, as it couldn't be kept.
    EXPECT_EQ(server.CountRequests("video_clip_files"), 0);
}

// One bundle for good, all of them, or nothing is answered at all.
TEST_F(AssetBundleServiceTest, PicturesAndSoundsNeverHoldUpAChapter)
{
    Publish(1, 101);
    struct Case
    {
        const char* path;
        const char* kind;
    };
    for (const auto& [path, kind] : {Case{"audios", "status"}, Case{".bundle", "status"}, Case{".bundle", "silence"}}) {
        SCOPED_TRACE(path);
        BundledGame game(*this);
        auto& bundles = game.Bundles();
        ASSERT_TRUE(game.Open(101));
        // The last slide's picture belongs to the part that comes later, so the fault set after
        // the opening still meets it.
        const auto background = bundles.GetSlidesDto(1)->back().background;
        server.Fail({.path = path, .kind = kind, .status = 404, .times = 0});
        const auto before = loop.RealTime();
        game.AwaitRest();
        // Five slides in a row ask for the same picture, and their waits together with AwaitRest
        // must stay within the 30 seconds.
        for (int slide = 0; slide < 5; ++slide)
            Finish(game.GetSprite(background));
        EXPECT_LT(loop.RealTime() - before, 30s);
        server.EndFaults();
        Finish(Delay(60s));
        EXPECT_FALSE(Finish(game.GetSprite(background)).isNull()) << "it goes on coming";
        game.game->Get<FileCacheService>().ClearFilesCache();
    }
}

} // namespace
