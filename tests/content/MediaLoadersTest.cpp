/*
 * Fetches pictures, sounds and animations from a local server and checks how often it was asked,
 * what is kept on the device and in memory, and how long a reader waits. A url becomes a path on
 * the device, from which sprites and clips are decoded. The tests disturb this way with server
 * faults, a device without room, and files damaged or deleted behind the game's back. Waiting is
 * measured by the loop's clock. The server counts on through Restart, so a later number includes
 * the earlier requests of the same test.
 */
#include "content/AsyncResourceLoaderService.h"
#include "content/CachedFiles.h"
#include "content/IAnimationFilesLoaderService.h"
#include "content/IAsyncAudioClipsCreateService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "content/IAsyncTextureLoaderService.h"
#include "content/ILoadImageFromWeb.h"
#include "platform/Files.h"
#include "platform/Mixer.h"
#include "tests/content/ContentFixture.h"
#include "tests/support/SmallDevice.h"

#include <random>

#include <sndfile.hh>
#include <zip.h>

using namespace Code;
using namespace testing;

namespace {

constexpr auto Canal = "/img/bg/canal_night.webp";
constexpr auto Coin = "/audio/sound/coin.mp3";

struct MediaLoadersTest : ContentFixture
{
    // Runs the loop until the download is done and gives the path on the device; a failed download
    // throws here.
    QString Fetch(const QString& url) { return Finish(Files().Fetch(url, {})); }
    QImage Sprite(const QString& url, AssetsGroups group = AssetsGroups::Story)
    {
        return Finish(Sprites().CreateSpriteFromUrlAsync(url, group));
    }
    CachedFiles& Files() { return app->Get<CachedFiles>(); }
    IAsyncSpriteCreateService& Sprites() { return app->Get<IAsyncSpriteCreateService>(); }
    IAsyncAudioClipsCreateService& Sounds() { return app->Get<IAsyncAudioClipsCreateService>(); }
};

TEST_F(MediaLoadersTest, AFileIsFetchedOnceForAllRuns)
{
    const auto path = Fetch(Canal);
    EXPECT_TRUE(path.endsWith(".webp"));
    // A new app has nothing in memory, and offline it can't ask the server, so the path must come
    // from what lies on the device.
    Restart();
    network.isOnline = false;
    EXPECT_EQ(Fetch(Canal), path);
    EXPECT_EQ(server.CountRequests("canal_night"), 1);
    // An empty address gives an empty path, even offline.
    EXPECT_EQ(Fetch(""), QString());
}

TEST_F(MediaLoadersTest, FilesOfTheSameNameInOtherFoldersAreOtherFiles)
{
    // Both are called body_1.webp, so the folder has to be part of the name under which a file is
    // kept.
    EXPECT_NE(Fetch("/img/look/lev/body_1.webp"), Fetch("/img/look/mira/body_1.webp"));
}

TEST_F(MediaLoadersTest, ADownloadEndsWhateverTheServerDoes)
{
    // Each row holds a fault, the number of requests it costs and whether the file arrives. With
    // .times = 9 the fault outlasts the attempts: a 404 is given up after 2 requests, a 503 after
    // 5. Where it ends sooner, the next request succeeds: two answers of 429 make 3 requests, and
    // four hangups make 5. A slow answer that lasts 3 minutes is let finish in a single request.
    struct
    {
        Fault fault;
        int requests;
        bool succeeds;
    } cases[] = {
        {{.path = "canal", .status = 404, .times = 9}, 2, false},
        {{.path = "canal", .status = 404}, 2, true},
        {{.path = "canal", .kind = "page"}, 2, true},
        {{.path = "canal", .status = 503, .times = 9}, 5, false},
        {{.path = "canal", .status = 429, .times = 2}, 3, true},
        {{.path = "canal", .kind = "hangup", .times = 4}, 5, true},
        {{.path = "canal", .kind = "half", .times = 1}, 2, true},
        {{.path = "canal", .kind = "silence", .times = 1}, 2, true},
        {{.path = "canal", .kind = "slow", .lasts = 3min}, 1, true},
        {{.path = "canal", .kind = "slow", .times = 0, .lasts = 5min}, 2, true},
    };
    for (const auto& [fault, requests, succeeds] : cases) {
        // The file from the row before would answer without a request.
        app->Get<FileCacheService>().ClearFilesCache();
        server.EndFaults();
        server.Fail(fault);
        // A refused file isn't asked for again until this pause is over, so the next row has to
        // begin after it.
        Finish(Delay(AsyncResourceLoaderService::PauseAfterRefusal + 1s));
        const int before = server.CountRequests("canal");
        // The task is kept and only settled, since Finish on a failed one would throw before the
        // requests could be counted.
        auto task = Files().Fetch(Canal, {});
        Finish(Settled(task));
        EXPECT_EQ(!task.IsFailed(), succeeds) << fault.status << " " << fault.kind.toStdString();
        EXPECT_EQ(server.CountRequests("canal") - before, requests) << fault.status << " " << fault.kind.toStdString();
        if (!succeeds)
            EXPECT_THROW(task.Result(), DownloadError);
    }
    EXPECT_THAT(warnings.failures, Contains(5)) << "the player is told";
}

TEST_F(MediaLoadersTest, ALostRequestIsSoonSentAgain)
{
    // Without .times a fault strikes once, so the second request is answered.
    server.Fail({.path = "canal", .kind = "silence"});
    EXPECT_NE(Fetch(Canal), QString());
    EXPECT_LT(loop.RealTime(), 20s);
}

TEST_F(MediaLoadersTest, BehindATunnelAFileComesWithinSeconds)
{
    // Zero times means until EndFaults is called.
    server.Fail({.path = "canal", .kind = "silence", .times = 0});
    const auto file = Files().Fetch(Canal, {});
    // After 100 seconds of silence the file has 12 more in which to arrive, so the attempts
    // mustn't have drifted far apart by then.
    Finish(Delay(100s));
    server.EndFaults();
    EXPECT_NE(Finish(file), QString());
    EXPECT_LT(loop.RealTime(), 112s);
}

TEST_F(MediaLoadersTest, WhatIsMissingHoldsAChapterUpOnlyOnce)
{
    // Five answers of 503 are just what one fetch uses up before it fails. The second fetch must
    // fail at once, with no time passing and no sixth request, and the one after the pause finds
    // the server well again.
    server.Fail({.path = "canal", .status = 503, .times = 5});
    const auto fetch = [&] {
        const auto task = Files().Fetch(Canal, {});
        Finish(Settled(task));
        return !task.IsFailed();
    };
    EXPECT_FALSE(fetch());
    const auto before = loop.RealTime();
    EXPECT_FALSE(fetch());
    EXPECT_EQ(loop.RealTime(), before);
    EXPECT_EQ(server.CountRequests("canal"), 5);
    Finish(Delay(AsyncResourceLoaderService::PauseAfterGivingUp + 1s));
    EXPECT_TRUE(fetch()) << "later the server has it again";
}

TEST_F(MediaLoadersTest, ADeadMirrorCostsNoPicture)
{
    // One of the mirrors is gone for the whole test; the failures this causes must stay below
    // MaxRequestsCount.
    server.Stop(0);
    EXPECT_NE(Fetch(Canal), QString());
    EXPECT_THAT(warnings.failures, Each(Lt(INetworkWarningManager::MaxRequestsCount)));
}

TEST_F(MediaLoadersTest, WaitsWhileTheDeviceIsOffline)
{
    network.isOnline = false;
    auto waiting = Files().Fetch(Canal, {});
    // Being offline is no failure: after a minute the task is still open, and it goes on by itself
    // when the network is back.
    Finish(Delay(60s));
    EXPECT_TRUE(warnings.isOffline);
    EXPECT_FALSE(waiting.IsDone());
    std::stop_source stop;
    auto calledOff = Files().Fetch(Canal, stop.get_token());
    // The result is read without a turn of the loop in between, so calling off has to take effect
    // at once.
    stop.request_stop();
    EXPECT_THROW(calledOff.Result(), Cancelled);

    network.isOnline = true;
    EXPECT_NE(Finish(waiting), QString());
    EXPECT_FALSE(warnings.isOffline);
}

TEST_F(MediaLoadersTest, APictureIsKeptNoLargerThanItsRoom)
{
    // The picture has to cover the room and keep its shape. The source is 1440 by 1920, so 90 by
    // 120 is met exactly at a sixteenth. For 180 by 60 the width asks for an eighth and the height
    // for a thirty-second; the larger one counts and gives 180 by 240.
    const auto sprite = [&](QSize room) {
        return Finish(Sprites().CreateSpriteFromUrlAsync(Canal, AssetsGroups::Story, {}, {}, true, room));
    };
    const auto card = sprite({90, 120});
    EXPECT_TRUE(card.width() == 90 || card.height() == 120) << "it fills the room";
    EXPECT_TRUE(card.width() >= 90 && card.height() >= 120);
    // A smaller room is served by the picture already in memory, so the cache key stays the same.
    EXPECT_EQ(sprite({45, 60}).cacheKey(), card.cacheKey());
    const auto larger = sprite({180, 60});
    EXPECT_EQ(larger.width(), 180);
    // An empty room asks for the picture at full size, and from then on that one serves the
    // smaller rooms too.
    const auto whole = sprite({});
    EXPECT_GT(whole.width(), 800);
    EXPECT_EQ(sprite({90, 120}).cacheKey(), whole.cacheKey()) << "it is there anyway";
    EXPECT_EQ(sprite({99'999, 10}).size(), whole.size()) << "no picture grows";
}

TEST_F(MediaLoadersTest, ADamagedFileIsFetchedOnceMore)
{
    const auto picture = Fetch(Canal);
    // Cut to 5000 bytes the picture no longer decodes, which has to lead to one new download and
    // not to an empty sprite.
    WriteFile(picture, ReadFile(picture).left(5000));
    EXPECT_FALSE(Sprite(Canal).isNull());
    EXPECT_EQ(server.CountRequests("canal_night"), 2);
    Finish(Sounds().CreateAudioClipFromUrlAsync(Coin, AssetsGroups::Story));
    // This empties the memory; otherwise the clip would still be there and nobody would look for
    // its file.
    Restart();
    QFile::remove(*app->Get<FileCacheService>().GetOfStorage(Coin));
    EXPECT_NEAR(Finish(Sounds().CreateAudioClipFromUrlAsync(Coin, AssetsGroups::Story))->Seconds(), 1.1, 0.1);
    EXPECT_EQ(server.CountRequests("coin"), 2);

    // Damaged at the source, the file is given up after the second request, and the remaining
    // slides get an empty picture without asking again.
    server.Fail({.path = "ballroom", .kind = "badjson", .times = 99});
    for (int slide = 0; slide < 3; ++slide)
        EXPECT_TRUE(Sprite("/img/bg/ballroom.webp").isNull()) << "what the server has is damaged too";
    EXPECT_EQ(server.CountRequests("ballroom"), 2);
}

TEST_F(MediaLoadersTest, NoSoundIsLostBecauseTheGameEndsWhileItIsDecoded)
{
    const auto path = Fetch(Coin);
    // Spins on its thread until the game is ending, so that the decoding surely falls into the
    // end. A failure at that moment says nothing about the file, which therefore has to stay where
    // it is.
    const auto decode = [](const QByteArray& bytes) {
        while (!IsEnding())
            std::this_thread::yield();
        return DecodeSound(bytes, "coin");
    };
    const auto sound = Files().Read(path, decode, {});
    loop.EndWaits();
    EXPECT_TRUE(sound.IsFailed());
    EXPECT_TRUE(QFile::exists(path));
}

TEST_F(MediaLoadersTest, WhatTheDeviceHasNoRoomForIsShownAllTheSame)
{
    {
        const FullDisk disk;
        EXPECT_FALSE(Sprite(Canal).isNull());
        // Nothing could be written to the disk, so after this the sprite has to be made from bytes
        // held in memory: one request serves both sprites.
        Finish(Sprites().ClearAllSpritesInStorage());
        EXPECT_FALSE(Sprite(Canal).isNull());
        EXPECT_NE(Finish(Sounds().CreateAudioClipFromUrlAsync(Coin, AssetsGroups::Story)), nullptr);
        EXPECT_EQ(server.CountRequests("canal_night"), 1);
    }
    // What was held in memory goes with the old app, so the same picture costs a second request.
    Restart();
    EXPECT_FALSE(Sprite(Canal).isNull());
    EXPECT_EQ(server.CountRequests("canal_night"), 2) << "it was never taken for a file of the device";
}

// Each small file that still finds room would else have all others fetched into memory again.
TEST_F(MediaLoadersTest, OfAChapterThatDoesntFitOnlyWhatIsReadSoonComes)
{
    // The device holds 102,400 bytes. Only backgrounds larger than that are chosen below, so none
    // of them can be stored on it.
    const SmallDevice device(qEnvironmentVariable("XDG_DATA_HOME"), 100 << 10);
    std::vector<QString> places;
    for (const auto& place : QDir(SOURCE_FOLDER "/devserver/content/media/img/bg").entryInfoList({"*.webp"}))
        if (place.size() > 100 << 10)
            places.push_back(Files().PathOf("/img/bg/" + place.fileName()));
    ASSERT_GT(places.size(), 20);
    Files().BringAll(places, 2);
    // Each of these arrives in the midst of the chapter and mustn't set off another round of
    // backgrounds.
    for (const char* small : {"ink", "ink_ears", "hair_1_back", "hair_3_back", "hair_4_back"}) {
        Finish(Delay(2s));
        Fetch(QString("/img/look/lev/%1.webp").arg(small));
    }
    Finish(Delay(2s));
    EXPECT_LE(server.CountRequests("/img/bg/"), CachedFiles::AtOnce);
    // The last three are now wanted soon, so they come although there is no room for them, at the
    // price of one more request each.
    Files().BringAhead({places.end() - 3, places.end()});
    Finish(Delay(2s));
    EXPECT_TRUE(Files().IsThere(places.back()));
    EXPECT_LE(server.CountRequests("/img/bg/"), CachedFiles::AtOnce + 3);
}

// Another window of the game may need their room again and again.
TEST_F(MediaLoadersTest, WhatSomebodyElseHasDeletedIsFetchedEachTime)
{
    auto& animations = app->Get<IAnimationFilesLoaderService>();
    const auto canal = Fetch(Canal), gulls = Finish(animations.DownloadAnimationFiles("/animations/gulls.zip"));
    for (int time = 0; time < 4; ++time) {
        QFile::remove(canal);
        QDir(gulls).removeRecursively();
        // Otherwise the sprite in memory would answer and the deleted file would go unnoticed.
        // Unlike a picture that is damaged on the server itself, this one isn't given up after two
        // requests.
        Finish(Sprites().ClearAllSpritesInStorage());
        EXPECT_FALSE(Sprite(Canal).isNull());
        EXPECT_EQ(Finish(animations.FetchAnew(gulls)), gulls);
    }
}

TEST_F(MediaLoadersTest, PicturesAreKeptUntilTheirGroupIsCleared)
{
    settings.TextureResizeFactor = TextureResizeFactor::X4;
    // The new app starts with the factor set above, so 1440 by 1920 becomes 360 by 480.
    Restart();
    const auto story = Sprite(Canal);
    EXPECT_EQ(story.size(), QSize(1440, 1920) / 4);
    // A second group gets the same picture, but it stays with Story, the group that asked first.
    // So clearing Stats leaves it alone, and clearing all but Story takes the menu's picture and
    // not this one.
    EXPECT_EQ(Sprite(Canal, AssetsGroups::Stats).cacheKey(), story.cacheKey());
    const auto menu = Sprite("/img/bg/ballroom.webp", AssetsGroups::MainMenu);

    Finish(Sprites().ClearOnlyGroupsInStorage({AssetsGroups::Stats}));
    Finish(Sprites().ClearStorageExcept({AssetsGroups::Story}));
    EXPECT_EQ(Sprite(Canal).cacheKey(), story.cacheKey()) << "the first group counts";
    EXPECT_NE(Sprite("/img/bg/ballroom.webp").cacheKey(), menu.cacheKey());
    Finish(Sprites().ClearAllSpritesInStorage());
    EXPECT_NE(Sprite(Canal).cacheKey(), story.cacheKey());
}

TEST_F(MediaLoadersTest, SoundsAreKeptByTheirPath)
{
    const auto get = [&] { return Finish(Sounds().CreateAudioClipFromUrlAsync(Coin, AssetsGroups::Story)); };
    const auto coin = get();
    EXPECT_EQ(coin->name, Coin);
    // Clips are compared by pointer: equal means the very clip in memory, and unequal, after the
    // group was cleared, means one made anew.
    EXPECT_EQ(get(), coin);
    Finish(Sounds().ClearOnlyGroupsInStorage({AssetsGroups::Story}));
    EXPECT_NE(get(), coin);
    // No address means no clip, whereas an address the server doesn't know is an error.
    EXPECT_EQ(Finish(Sounds().CreateAudioClipFromUrlAsync("", AssetsGroups::Story)), nullptr);
    EXPECT_THROW(Finish(Sounds().CreateAudioClipFromUrlAsync("/audio/none.mp3", AssetsGroups::Story)), DownloadError);
}

TEST_F(MediaLoadersTest, MusicThatIsFoundDamagedWhileItPlaysIsFetchedOnceMore)
{
    const QTemporaryDir content;
    for (const char* part : {"api", "shop"})
        QFile::link(QString(SOURCE_FOLDER "/devserver/content/") + part, content.filePath(part));
    QDir().mkpath(content.filePath("media"));
    {
        SndfileHandle file(
            content.filePath("media/long.flac").toStdString(), SFM_WRITE, SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 1, 8000);
        // Noise hardly compresses: 12 * 8000 = 96,000 samples of two bytes stay near 192,000
        // bytes, so the zeros written below from 50,000 to 100,000 fall into the middle of the
        // music. The generator has its default seed and gives the same noise each time.
        std::minstd_rand noise;
        for (int i = 0; i < 12 * 8000; ++i) {
            const auto sample = int16_t(noise());
            file.write(&sample, 1);
        }
    }
    const GameServer studio({.content = content.path()});
    addresses.url = studio.Url();
    const auto load = [&] {
        return Await(Sounds().CreateAudioClipFromUrlAsync("/long.flac", AssetsGroups::Story), server, studio);
    };
    Await(Files().Fetch("/long.flac", {}), server, studio);
    const auto path = *app->Get<FileCacheService>().GetOfStorage("/long.flac");
    const auto whole = ReadFile(path);
    // The start stays whole, so the clip can still be opened and the damage shows only when
    // playing gets there.
    WriteFile(path, QByteArray(whole).replace(50'000, 50'000, QByteArray(50'000, '\0')));

    const auto damaged = load();
    // Nothing has been played yet, so the damaged clip is still the one that is kept.
    EXPECT_EQ(load(), damaged);
    Mixer mixer;
    AudioSource source(mixer);
    source.SetClip(damaged);
    source.Play();
    // Takes the sound one second at a time until the source stops by itself. Meeting the damage on
    // the way is what makes the next load fetch the file again.
    std::vector<float> second(2 * Clip::Rate);
    while (source.IsPlaying())
        mixer.Render(second);
    EXPECT_NE(load(), damaged);
    EXPECT_EQ(ReadFile(path), whole);
    EXPECT_EQ(studio.CountRequests("long.flac"), 2);
}

// Has an animation of two pages.
struct AnimationStudio
{
    QTemporaryDir content{};
    // Filled last, when the content is already written, and destroyed first, since members go in
    // reverse order. So the folder is there for as long as the server runs.
    std::optional<GameServer> server{};

    AnimationStudio()
    {
        QFile::link(SOURCE_FOLDER "/devserver/content/api", content.filePath("api"));
        QFile::link(SOURCE_FOLDER "/devserver/content/shop", content.filePath("shop"));
        QDir().mkpath(content.filePath("media"));
        auto* archive = zip_open(content.filePath("media/rain.zip").toUtf8(), ZIP_CREATE, nullptr);
        // The entries all hold the two bytes {}, even the pages, so these count as pictures by
        // their names alone. The text is a literal and stays valid until zip_close reads it.
        for (const char* name : {"rain.JSON", "rain.txt", "1.png", "2.png"})
            zip_file_add(archive, name, zip_source_buffer(archive, "{}", 2, 0), 0);
        zip_close(archive);
        server.emplace(GameServer::Options{.content = content.path()});
    }
};

TEST_F(MediaLoadersTest, AnAnimationIsFetchedOnceAndUnpacked)
{
    const AnimationStudio made;
    const auto& studio = *made.server;
    addresses.url = studio.Url();

    auto& animations = app->Get<IAnimationFilesLoaderService>();
    const auto fetch = [&] { return Await(animations.DownloadAnimationFiles("/rain.zip"), server, studio); };
    // Both are started before either is done and have to share one download. With the two calls of
    // fetch below that makes four, for a single request.
    const auto birds = {animations.DownloadAnimationFiles("/rain.zip"), animations.DownloadAnimationFiles("/rain.zip")};
    for (const auto& bird : birds)
        EXPECT_FALSE(Await(bird, server, studio).isEmpty());
    const auto rain = animations.LoadAnimationFiles(fetch());
    ASSERT_TRUE(rain);
    EXPECT_TRUE(rain->Json.endsWith("/rain.JSON"));
    EXPECT_EQ(rain->Images.size(), 2);
    const auto folder = fetch();
    EXPECT_EQ(studio.CountRequests("rain.zip"), 1);
    // This replaces files that are there but damaged: the folder stays the same, and the archive
    // is downloaded again.
    const auto again = Await(animations.FetchAnew(folder), server, studio);
    EXPECT_EQ(again, folder);
    EXPECT_EQ(studio.CountRequests("rain.zip"), 2) << "damaged on the device";
    // A folder that has vanished altogether needs no FetchAnew; the ordinary call notices and
    // brings it back.
    QDir(folder).removeRecursively();
    EXPECT_TRUE(animations.LoadAnimationFiles(fetch()));
    EXPECT_FALSE(animations.LoadAnimationFiles(made.content.path()));
}

TEST_F(MediaLoadersTest, AnAnimationForWhichThereWasNoRoomComesOnceThereIs)
{
    const AnimationStudio made;
    addresses.url = made.server->Url();
    auto& animations = app->Get<IAnimationFilesLoaderService>();
    const auto fetch = [&] { return Await(animations.DownloadAnimationFiles("/rain.zip"), server, *made.server); };
    {
        const FullDisk disk;
        // An animation has to be written to the device, so each try fails with WriteError. The
        // archive isn't downloaded anew for that: three failures and the later success together
        // cost one request.
        for (int slide = 0; slide < 3; ++slide)
            EXPECT_THROW(fetch(), WriteError);
    }
    EXPECT_TRUE(animations.LoadAnimationFiles(fetch()));
    EXPECT_EQ(made.server->CountRequests("rain.zip"), 1);
}

// It can't be read from memory, as pictures can.
TEST_F(MediaLoadersTest, ForAnAnimationOthersGoAndItComesWhereThereAreNone)
{
    const AnimationStudio made;
    const auto canal = Fetch(Canal);
    addresses.url = made.server->Url();
    auto& animations = app->Get<IAnimationFilesLoaderService>();
    const auto fetch = [&] { return Await(animations.DownloadAnimationFiles("/rain.zip"), server, *made.server); };
    SmallDevice device(folder.path(), 1 << 20);
    // Leaves 50 KiB free, 51,200 bytes, so that the canal picture has to give way to the
    // animation.
    device.LetOthersTake(device.Free() - (50 << 10));
    EXPECT_TRUE(animations.LoadAnimationFiles(fetch()));
    EXPECT_FALSE(QFile::exists(canal));
    // Now there is no other file left that could be deleted, and the animation still has to
    // arrive.
    app->Get<FileCacheService>().ClearFilesCache();
    EXPECT_TRUE(animations.LoadAnimationFiles(fetch()));
}

TEST_F(MediaLoadersTest, NothingStaysOfAnArchiveWithoutAnAnimation)
{
    const AnimationStudio made;
    addresses.url = made.server->Url();
    auto* archive = zip_open(made.content.filePath("media/rain.zip").toUtf8(), 0, nullptr);
    // Without its text file the archive isn't taken for an animation. It is changed before the
    // first request, so the server hands out the poorer one.
    zip_delete(archive, zip_name_locate(archive, "rain.txt", 0));
    zip_close(archive);
    const auto rain = app->Get<IAnimationFilesLoaderService>().DownloadAnimationFiles("/rain.zip");
    EXPECT_THROW(Await(rain, server, *made.server), std::runtime_error);
    const QDir cache(app->Get<FileCacheService>().GetCacheFolderPath());
    // The pattern matches the archive and also whatever carries its name with something added.
    EXPECT_THAT(cache.entryList({"*.zip*"}), IsEmpty());
}

TEST_F(MediaLoadersTest, TheGameMayEndAtAnyMomentOfAnAnimation)
{
    const AnimationStudio made;
    addresses.url = made.server->Url();
    bool isThere = false;
    // Each round lets the download take one step more than the last, then destroys the app at that
    // point while the task is still held. The rounds end with the first in which the animation was
    // complete, so each step before that has been interrupted once. No value is compared: the test
    // passes if nothing crashes or hangs.
    for (int steps = 1; !isThere; ++steps) {
        // Files from the round before would otherwise shorten the way.
        app->Get<FileCacheService>().ClearFilesCache();
        const auto rain = app->Get<IAnimationFilesLoaderService>().DownloadAnimationFiles("/rain.zip");
        for (int i = 0; i < steps; ++i, loop.Step())
            Settle(server, *made.server);
        isThere = rain.IsDone();
        app.reset();
        Restart();
    }
}

// Many pictures arrive at once.
TEST_F(MediaLoadersTest, AnAnimationMayBeLargerThanAPicture)
{
    const QTemporaryDir content;
    QFile::link(SOURCE_FOLDER "/devserver/content/api", content.filePath("api"));
    QFile::link(SOURCE_FOLDER "/devserver/content/shop", content.filePath("shop"));
    QDir().mkpath(content.filePath("media"));
    // This is 65 MiB, 68,157,440 bytes. It is stored uncompressed below, as a run of equal letters
    // would otherwise shrink to almost nothing, and it must live until zip_close has read it.
    const QByteArray page(65 << 20, 'x');
    auto* archive = zip_open(content.filePath("media/rain.zip").toUtf8(), ZIP_CREATE, nullptr);
    zip_file_add(archive, "1.png", zip_source_buffer(archive, page.constData(), page.size(), 0), 0);
    zip_set_file_compression(archive, 0, ZIP_CM_STORE, 0);
    for (const char* name : {"rain.json", "rain.txt"})
        zip_file_add(archive, name, zip_source_buffer(archive, "{}", 2, 0), 0);
    zip_close(archive);
    const GameServer studio({.content = content.path()});
    addresses.url = studio.Url();
    const auto asPicture =
        app->Get<IAsyncTextureLoaderService>().LoadTextureFromAdminPanelUrl("/rain.zip", {}, {}, true, true);
    EXPECT_THROW(Await(asPicture, server, studio), DownloadError) << "it isn't even looked at";
    EXPECT_EQ(studio.CountRequests("rain"), 2) << "nor fetched again and again";
    // The refusal as a picture is remembered for the address and would stop the animation too, so
    // it is lifted first.
    app->Get<AsyncResourceLoaderService>().TryAllAgain();
    EXPECT_FALSE(
        Await(app->Get<IAnimationFilesLoaderService>().DownloadAnimationFiles("/rain.zip"), server, studio).isEmpty());
}

// What nobody reads yet comes behind the others, whatever happens to some of it.
TEST_F(MediaLoadersTest, WhatWasNamedComesByItselfInTheOrderInWhichItIsWanted)
{
    auto& files = Files();
    // PathOf gives the place a file will have, before anything has been downloaded.
    const auto gone = files.PathOf("/img/gone.webp"), canal = files.PathOf(Canal), coin = files.PathOf(Coin);
    EXPECT_FALSE(files.IsThere(canal));
    server.Fail({.path = "coin", .kind = "silence", .times = 1});
    files.BringAll({canal, coin}, 0);
    // Three cases are awaited together: a file that comes, one whose first request gets no answer,
    // and one the server doesn't have. The last two mustn't turn the wait into an error.
    Finish(files.AwaitMany({canal, coin, gone}, {}, {}));
    EXPECT_TRUE(files.IsThere(canal));
    EXPECT_LT(loop.RealTime(), 10s) << "nobody waits long for those that don't come";
    EXPECT_FALSE(Finish(Sprites().CreateSpriteFromPath(canal, AssetsGroups::Story)).isNull());
    Finish(Delay(1min));
    EXPECT_TRUE(files.IsThere(coin));
    EXPECT_FALSE(files.IsThere(gone));
    // Missing means that the server doesn't have it; a file that is merely late isn't missing.
    EXPECT_TRUE(files.IsMissing(gone));
    EXPECT_EQ(server.CountRequests("canal_night"), 1);
    EXPECT_THAT(warnings.failures, IsEmpty()) << "nobody is told of what nobody waits for";
}

// Else all that a full device has given up would come again with the next chapter, and push out others.
TEST_F(MediaLoadersTest, WhatWasGivenUpComesAgainOnlyForWhoeverWantsIt)
{
    const QString animation = "/animations/gulls.zip";
    const auto canal = Fetch(Canal),
               gulls = Finish(app->Get<IAnimationFilesLoaderService>().DownloadAnimationFiles(animation));
    SmallDevice device(folder.path(), 100 << 20);
    for (const char* name : {"save", "another"}) {
        // Fills the device and then writes something that is no download, which pushes downloaded
        // files out. After both rounds neither the picture nor the animation is left.
        device.Fill();
        DeviceRoom::Shared().Write(folder.filePath(name), "x");
    }
    device.LetOthersTake(0);
    Finish(Delay(1s));
    EXPECT_FALSE(Files().IsThere(canal) || Files().IsThere(gulls));
    // A chapter that names nothing mustn't bring back what was pushed out, so the two first
    // downloads remain the only ones. Naming both files further down does bring them.
    Files().BringAll({}, 0);
    Finish(Delay(1min));
    EXPECT_EQ(server.CountRequests("canal_night") + server.CountRequests(animation), 2);
    Files().BringAll({canal, gulls}, 0);
    Finish(Delay(10s));
    EXPECT_TRUE(Files().IsThere(canal) && Files().IsThere(gulls));
}

// Else it would come as soon as the menu has made room for a picture of its own.
TEST_F(MediaLoadersTest, AChapterThatWasLeftForWantOfRoomComesNoMore)
{
    auto& story = app->Get<ILoadImageFromWeb>();
    std::vector<QString> chapter;
    for (const char* place : {"canal_night", "last_bridge", "archive_hall", "lamp_workshop", "ballroom_dark"})
        chapter.push_back(story.PathOf(QString("/img/bg/%1.webp").arg(place)));
    chapter.push_back(story.PathOf(Coin));
    // Far too small for five backgrounds and a sound, so the loading stops partway.
    SmallDevice device(folder.path(), 10'000);
    Finish(story.BringAll(chapter, 1, {}, {}));
    Finish(Delay(1s));
    EXPECT_FALSE(story.HasRoom());
    story.BringNoMore();
    // A negative amount gives room back, here 100 MiB. The ballroom may use it, but not the
    // chapter, which has been called off.
    device.LetOthersTake(-(100 << 20));
    Fetch("/img/bg/ballroom.webp");
    EXPECT_TRUE(story.HasRoom());
    Finish(Delay(1min));
    Finish(story.BringAll({}, 0, {}, {}));
    Finish(Delay(1min));
    EXPECT_EQ(server.CountRequests(Coin), 0) << "nor with the next one";
    // Wanted to its full length, the chapter comes after all, down to the sound at its end.
    Finish(story.BringAll(chapter, chapter.size(), {}, {}));
    EXPECT_TRUE(story.IsThere(chapter.back()));
}

// Else it would be fetched again at each start.
TEST_F(MediaLoadersTest, WhatItsPeopleCouldWearStaysLongerThanAnOlderChapter)
{
    auto& story = app->Get<ILoadImageFromWeb>();
    const auto clothes = Fetch("/img/look/lev/ink.webp"), canal = Fetch(Canal);
    const auto size = QFileInfo(canal).size();
    // There is room for two files of the canal's size, so something has to go when the ballroom
    // arrives.
    const SmallDevice device(folder.path(), 2 * size);
    const auto ballroom = story.PathOf("/img/bg/ballroom.webp");
    // The result is dropped, as naming the clothes beside the ballroom is the point. It sets them
    // apart from the canal, which was fetched after them and yet goes first.
    story.PathOf("/img/look/lev/ink.webp");
    Finish(story.BringAll({ballroom}, 1, {}, {}));
    EXPECT_TRUE(story.IsThere(ballroom));
    EXPECT_FALSE(QFile::exists(canal));
    EXPECT_TRUE(QFile::exists(clothes));
}

// Preloading and the stage do.
TEST_F(MediaLoadersTest, APictureThatTwoAskForAtOnceIsInMemoryOnce)
{
    const auto canal = Files().PathOf(Canal);
    Files().BringAll({canal}, 0);
    // Both are started before the first is finished, so neither can find a ready picture in
    // memory; equal cache keys show that they share one.
    const auto one = Sprites().CreateSpriteFromPath(canal, AssetsGroups::Story),
               other = Sprites().CreateSpriteFromPath(canal, AssetsGroups::Story);
    EXPECT_EQ(Finish(one).cacheKey(), Finish(other).cacheKey());
}

// Whoever reads a file waits three seconds for it, each for itself, and only once.
TEST_F(MediaLoadersTest, AFileThatDoesntComeIsAGapUntilItHasCome)
{
    // Gives whether the picture was there and the seconds spent on it, rounded because the loop
    // may take a little time of its own.
    const auto read = [this](const QString& path) {
        const auto before = loop.RealTime();
        const bool isThere = !Finish(Sprites().CreateSpriteFromPath(path, AssetsGroups::Story)).isNull();
        return std::pair(isThere, std::round((loop.RealTime() - before).count()));
    };
    const auto canal = Files().PathOf(Canal), ballroom = Files().PathOf("/img/bg/ballroom.webp");
    server.Fail({.path = "/img/", .kind = "silence", .times = 99});
    EXPECT_EQ(read(canal), std::pair(false, 3.));
    EXPECT_EQ(read(ballroom), std::pair(false, 3.));
    // The wait for this file has been spent already, so the second reader gets the gap at once.
    EXPECT_EQ(read(canal), std::pair(false, 0.));
    EXPECT_FALSE(Files().IsMissing(canal)) << "it is only late";
    server.EndFaults();
    Finish(Delay(1min));
    EXPECT_TRUE(Sprites().IsThere(canal));
    EXPECT_EQ(read(canal), std::pair(true, 0.));

    // One that lies damaged on the device is such a file, too.
    Restart();
    // The bytes are replaced after the restart, so no picture in memory hides the damage. One
    // silent request makes the new copy late, which costs the reader the usual three seconds, and
    // then it comes by itself.
    WriteFile(canal, "damaged");
    server.Fail({.path = "/img/", .kind = "silence", .times = 1});
    EXPECT_EQ(read(canal), std::pair(false, 3.));
    Finish(Delay(1min));
    EXPECT_EQ(read(canal), std::pair(true, 0.));
}

TEST_F(MediaLoadersTest, SinglePicturesComeFromAnyAddress)
{
    auto& textures = app->Get<IAsyncTextureLoaderService>();
    const auto url = server.Url() + "admin" + Canal;
    EXPECT_EQ(Finish(textures.LoadTextureFromUrl(url, {}, {}, true, true)).height(), 1920);
    EXPECT_EQ(Finish(textures.LoadTextureFromAdminPanelUrl(Canal, {}, {}, true, true)).height(), 1920);
    // An address without a picture ends in an empty one here, not in an exception.
    EXPECT_TRUE(Finish(textures.LoadTextureFromUrl(server.Url() + "admin/none", {}, {}, true, false)).isNull());
}

} // namespace
