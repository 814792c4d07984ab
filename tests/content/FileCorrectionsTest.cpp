/*
 * Checks that files already in the cache are replaced when the server gets new versions of them,
 * without making their readers wait. Writer publishes numbered versions into a temporary content
 * folder, which ContentFixture is given to serve. Begin() starts the next run and names the three
 * files, and Read() decodes them and turns each back into its version number. The tests go through
 * these in turn, let time pass with Delay(), and compare versions or count the requests that the
 * server has seen.
 */
#include "content/AsyncResourceLoaderService.h"
#include "content/CachedFiles.h"
#include "content/IAnimationFilesLoaderService.h"
#include "content/IAsyncAudioClipsCreateService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "platform/Images.h"
#include "platform/skeleton/SkeletonReader.h"
#include "tests/content/ContentFixture.h"

#include <QBuffer>

#include <zip.h>

using namespace Code;
using namespace testing;

namespace {

constexpr auto Lake = "/lake.webp", Song = "/song.mp3", Rain = "/rain.zip";

// A writer corrects a picture, a sound and an animation, always under their old names.
struct Writer
{
    // The api and shop folders are only linked, but media is a real folder, since Publish() writes
    // into it.
    Writer()
    {
        for (const char* part : {"api", "shop"})
            QFile::link(QString(SOURCE_FOLDER "/devserver/content/") + part, content.filePath(part));
        QDir().mkpath(content.filePath("media"));
        Publish(0);
    }
    // The version can be told from each file: version 2 gives a picture and a canvas 12 wide and
    // the sound door.mp3. It has to stay within 0 to 3, the indices of Sounds.
    void Publish(int version)
    {
        const auto place = [&](const char* name) { return content.filePath("media") + name; };
        QImage lake(10 + version, 10, QImage::Format_RGB32);
        lake.fill(Qt::blue);
        WriteFile(place(Lake), EncodeWebp(lake));
        const auto sounds = SOURCE_FOLDER "/devserver/content/media/audio/sound/";
        WriteFile(place(Song), ReadFile(sounds + QString(Sounds[version])));
        // ZIP_CREATE would open an existing archive, and adding a name that it already has fails
        // without the flag to overwrite.
        QFile::remove(place(Rain));
        const auto skeleton = QString(R"({"canvas": [%1, 10]})").arg(10 + version).toUtf8();
        const std::map<const char*, QByteArray> files{{"rain.json", skeleton}, {"rain.txt", "\n"}, {"1.png", "\n"}};
        auto* archive = zip_open(place(Rain).toUtf8(), ZIP_CREATE, nullptr);
        // libzip doesn't copy these buffers and reads them only in zip_close(), so the map has to
        // live until then.
        for (const auto& [name, text] : files)
            zip_file_add(archive, name, zip_source_buffer(archive, text.constData(), text.size(), 0), 0);
        zip_close(archive);
    }

    static constexpr std::array Sounds{"bell.mp3", "coin.mp3", "door.mp3", "glass.mp3"};
    QTemporaryDir content;
};

// Writer has to be the first base: its folder must exist and be filled before ContentFixture gets
// the path.
struct FileCorrectionsTest : Writer, ContentFixture
{
    FileCorrectionsTest() : ContentFixture(content.path()) { Begin(); }
    // As in the next run of the game: it names what the content has.
    void Begin()
    {
        Restart();
        // The results are dropped: naming the files is enough to have them checked, as the runs
        // show that count requests without reading anything.
        for (const char* file : {Lake, Song})
            app->Get<CachedFiles>().PathOf(file);
        app->Get<IAnimationFilesLoaderService>().FolderOf(Rain);
    }
    // Which versions are seen and heard now.
    std::vector<int> Read()
    {
        const auto lake = Finish(app->Get<IAsyncSpriteCreateService>().CreateSpriteFromPath(
            app->Get<CachedFiles>().PathOf(Lake), AssetsGroups::Story));
        const auto song =
            Finish(app->Get<IAsyncAudioClipsCreateService>().CreateAudioClipFromUrlAsync(Song, AssetsGroups::Story));
        auto& animations = app->Get<IAnimationFilesLoaderService>();
        const auto rain = animations.LoadAnimationFiles(Finish(animations.DownloadAnimationFiles(Rain)));
        const auto skeleton = ReadSkeleton(ReadFile(rain->Json), ReadFile(rain->Atlas), {});
        // The sound has no number in it, so its samples are compared with those of each source
        // file. If none is equal, the index is 4, which no test expects.
        const auto heard = std::ranges::find_if(Sounds, [&](const char* name) {
            const auto path = QString(SOURCE_FOLDER "/devserver/content/media/audio/sound/") + name;
            return DecodeSound(ReadFile(path), {})->samples == song->samples;
        });
        return {lake.width() - 10, int(heard - Sounds.begin()), int(skeleton->canvas.width()) - 10};
    }
    // A 304 says that the file hasn't changed and brings no content. The count covers all requests
    // so far, so tests compare two counts.
    int CountFetched() const
    {
        return std::ranges::count_if(server.Requests(), [](auto& request) { return request.status != 304; });
    }
};

TEST_F(FileCorrectionsTest, EachArrivesBehindItsReadersWithTheirNextStart)
{
    EXPECT_THAT(Read(), Each(0));
    const auto manifest = [this] {
        return ReadFile(app->Get<FileCacheService>().GetCacheFolderPath() + "/AssetsStorage.json");
    };
    Finish(Delay(1s)); // until it is written
    // Corrections must leave the entries as they are, so the manifest is compared byte for byte
    // after three of them.
    const auto files = manifest();
    for (const int version : {1, 2, 3}) {
        Publish(version);
        Begin();
        EXPECT_THAT(Read(), Each(version - 1)) << "nobody waits for it";
        Finish(Delay(10s));
        EXPECT_THAT(Read(), Each(version)) << "nor keeps what was decoded before";
    }
    EXPECT_EQ(manifest(), files);
    const int before = CountFetched();
    Begin();
    Finish(Delay(10s));
    EXPECT_THAT(Read(), Each(3));
    EXPECT_EQ(CountFetched(), before) << "what hasn't changed doesn't come again";
}

TEST_F(FileCorrectionsTest, TheOldVersionStaysUntilTheNewOneHasComeWhole)
{
    EXPECT_THAT(Read(), Each(0));
    Publish(1);
    for (const char* fault : {"404", "503", "silence", "hangup", "half", "cut", "page", "badjson", "nothing"}) {
        server.Control(QString("fault admin/ %1 times 0").arg(fault));
        Begin();
        Finish(Delay(1min));
        EXPECT_THAT(Read(), Each(0)) << fault;
        server.EndFaults();
    }
    network.isOnline = false;
    Begin();
    Finish(Delay(1min));
    EXPECT_THAT(Read(), Each(0));
    // There is no Begin() after this: the same run has to try again once the network is back.
    network.isOnline = true;
    Finish(Delay(1min));
    EXPECT_THAT(Read(), Each(1));

    // The server sends this half picture completely, so its length gives nothing away and only its
    // content shows that the end is missing. The picture stays at version 1 while the sound and
    // the animation go on to 2.
    Publish(2);
    QByteArray jpeg;
    QBuffer buffer(&jpeg);
    ASSERT_TRUE(QImage(400, 400, QImage::Format_RGB32).save(&buffer, "JPG"));
    WriteFile(content.filePath("media") + Lake, jpeg.left(jpeg.size() / 2)); // the server has no more of it
    Begin();
    Finish(Delay(1min));
    EXPECT_THAT(Read(), ElementsAre(1, 2, 2)) << "its rest would be grey";
}

// Of an older installation nobody knows which version it has.
TEST_F(FileCorrectionsTest, AFileWithoutAMarkIsFetchedOnceMoreUnlessTheServerHasNone)
{
    Read();
    const auto forget = [this] {
        Finish(Delay(1s)); // until they are written
        QFile::remove(app->Get<FileCacheService>().GetCacheFolderPath() + "/AssetsMarks.json");
    };
    const auto countInNextRun = [this] {
        const int before = server.Requests().size();
        Begin();
        Finish(Delay(1min));
        return int(server.Requests().size()) - before;
    };
    forget();
    const int before = CountFetched();
    // Three files are asked for in each run. Without marks the first run fetches them whole, and
    // the second gets three answers of 304, so six requests bring only three files.
    EXPECT_EQ(countInNextRun(), 3);
    EXPECT_EQ(countInNextRun(), 3);
    EXPECT_EQ(CountFetched() - before, 3) << "the second time it only asks";

    forget();
    server.Control("fault admin/ unmarked times 0");
    // One answer without a mark is enough: the two other files aren't asked for, and the next run
    // asks for none.
    EXPECT_EQ(countInNextRun(), 1);
    EXPECT_EQ(countInNextRun(), 0);
}

TEST_F(FileCorrectionsTest, NothingIsAskedWhileSomebodyWaits)
{
    Read();
    Publish(1);
    // This answer has to stay out longer than the 15 seconds below, or nobody would be waiting any
    // more when the requests are counted.
    server.Control("fault coming late times 0 lasts 20");
    Begin();
    const auto waiting =
        app->Get<AsyncResourceLoaderService>().LoadResourceFromAdminPanelUrlAsync("/coming.webp", {}, false, false);
    const int before = server.CountRequests("lake");
    Finish(Delay(15s));
    EXPECT_EQ(server.CountRequests("lake"), before);
    // Only the end of this load matters, not its result, as Publish() never writes a coming.webp.
    Finish(Settled(waiting));
    Finish(Delay(5s));
    EXPECT_EQ(server.CountRequests("lake"), before + 1);
}

} // namespace
