#include "platform/Files.h"
#include "tests/support/GameTest.h"

#include <QBuffer>

#include <filesystem>

#include <sndfile.hh>
#include <zip.h>

using namespace Code;
using namespace testing;

namespace {

// A few kilobytes each, in place of a file of the sample stories.
QByteArray LongPicture()
{
    QImage picture(60'000, 1, QImage::Format_RGB32);
    picture.fill(Qt::darkBlue);
    QBuffer file;
    picture.save(&file, "png");
    return file.data();
}

QByteArray HalfAnHourOfSilence()
{
    const QTemporaryDir folder;
    const auto path = folder.filePath("silence");
    {
        SndfileHandle file(path.toStdString(), SFM_WRITE, SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 1, 8000);
        const std::vector<int16_t> minute(60 * 8000);
        for (int i = 0; i < 30; ++i)
            file.write(minute.data(), sf_count_t(minute.size()));
    }
    return ReadFile(path);
}

QByteArray ArchiveOfNothing()
{
    const QTemporaryDir folder;
    const auto path = folder.filePath("nothing.zip");
    const QByteArray nothing(200 << 20, '\0');
    auto* archive = zip_open(path.toUtf8(), ZIP_CREATE, nullptr);
    for (const char* name : {"lantern.json", "lantern.txt", "lantern.png"})
        zip_file_add(archive, name, zip_source_buffer(archive, nothing.constData(), nothing.size(), 0), 0);
    zip_close(archive);
    return ReadFile(path);
}

// One file of each kind that the first slides need is missing, damaged, silent, late or far too large. The chapter
// opens, what its slides say is there, and what has arrived isn't fetched again and again.
struct File
{
    const char* kind;
    const char* path; // below devserver/content
    QByteArray (*makeTooLarge)();
    std::vector<const char*> faults;
};

struct BadFilesTest : GameTest, WithParamInterface<File>
{
    // From now on the server has the sample stories with this file.
    void Put(const QString& path, const QByteArray& bytes)
    {
        game.reset();
        content.emplace();
        std::filesystem::copy(SOURCE_FOLDER "/devserver/content", content->path().toStdString(),
            std::filesystem::copy_options::recursive);
        QFile::remove(content->filePath(path));
        WriteFile(content->filePath(path), bytes);
        qputenv("LAMPLIGHT_CONTENT", content->path().toUtf8());
        BeginAnew();
        qunsetenv("LAMPLIGHT_CONTENT");
    }
    // As the server is asked for it: "img/bg/canal_night.webp".
    static QString AddressOf(const File& file) { return QString(file.path).remove("media/"); }
    void Read(const File& file, bool arrives)
    {
        const auto start = loop.RealTime();
        ASSERT_TRUE(Play("tap play\ntap beginChapter\nsee phrase"));
        EXPECT_LT(loop.RealTime() - start, 1min);
        ASSERT_TRUE(
            Play("slide 101002\nwait 20\nsee phrase\nslide 101003\nwait 20\nsee phrase\nslide 101004\nsee phrase"));
        if (arrives)
            EXPECT_LE(game->Server().CountRequests(AddressOf(file)), 2);
    }
    static constexpr auto ToStory = "tap Все истории\ntap Фонарщица\nsee play\n";

    std::optional<QTemporaryDir> content;
};

} // namespace

TEST_P(BadFilesTest, AreAGapAndNothingElse)
{
    const auto& file = GetParam();
    for (const QString fault : file.faults) {
        SCOPED_TRACE(fault.toStdString());
        BeginAnew();
        ASSERT_TRUE(Play(ComeIn + ToStory + "server fault " + AddressOf(file) + ' ' + fault + " times 0"));
        Read(file, fault == "cut");
    }
    SCOPED_TRACE("far too large");
    Put(file.path, file.makeTooLarge());
    ASSERT_TRUE(Play(ComeIn + ToStory));
    Read(file, true);
}

INSTANTIATE_TEST_SUITE_P(Of, BadFilesTest,
    Values(File{"picture", "media/img/bg/canal_night.webp", LongPicture, {"404", "cut"}},
        File{"sound", "media/audio/music/canal.mp3", HalfAnHourOfSilence, {"404", "cut", "silence", "late lasts 40"}},
        File{"animation", "media/animations/lantern.zip", ArchiveOfNothing, {"404", "cut"}}),
    [](const auto& file) { return std::string(file.param.kind); });
