/*
 * Turns a table of files and faults into test cases and plays the same chapter of the game through
 * each of them. A fault is either built into the file on disk before the game begins, by the maker
 * function of that file, or switched on at the running server just before the chapter is opened.
 * The fixture gives a case its own content, and its own bundles where the file is one, and leads
 * the game to them through environment variables. Time and the server's count of requests are
 * checked at the end.
 */
#include "tests/builder/BuilderFixture.h"
#include "tests/support/GameTest.h"

#include <QBuffer>

#include <sndfile.hh>
#include <zip.h>

using namespace Code;
using namespace testing;

namespace {

// Far too large, in a few kilobytes each: what is made of a file of the sample stories.
QByteArray LongPicture(const QByteArray&)
{
    QImage picture(60'000, 1, QImage::Format_RGB32);
    picture.fill(Qt::darkBlue);
    QBuffer file;
    picture.save(&file, "png");
    return file.data();
}

QByteArray HalfAnHourOfSilence(const QByteArray&)
{
    const QTemporaryDir folder;
    const auto path = folder.filePath("silence");
    {
        // 30 minutes of 60 x 8000 samples are 14.4 million in all. The handle closes at the end of
        // this block, so the file is complete before ReadFile() opens it.
        SndfileHandle file(path.toStdString(), SFM_WRITE, SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 1, 8000);
        const std::vector<int16_t> minute(60 * 8000);
        for (int i = 0; i < 30; ++i)
            file.write(minute.data(), sf_count_t(minute.size()));
    }
    return ReadFile(path);
}

QByteArray MillionsOfRecords(const QByteArray&)
{
    return '[' + QByteArray("{},").repeated(1'000'000) + "{}]";
}

// A zip with the same entries in another shape.
QByteArray Repacked(const QByteArray& zip, const std::function<void(QByteArray&)>& change)
{
    const QTemporaryDir folder;
    const auto path = folder.filePath("zip");
    WriteFile(path, zip);
    auto* archive = zip_open(path.toUtf8(), 0, nullptr);
    // libzip keeps only a pointer to the bytes of a replaced entry and reads them in zip_close(),
    // so all entries stay in this vector until then. With FullOfNothing() that is 100 MiB for
    // each.
    std::vector<QByteArray> entries(size_t(zip_get_num_entries(archive, 0)));
    for (size_t i = 0; i < entries.size(); ++i) {
        zip_stat_t about;
        zip_stat_index(archive, i, 0, &about);
        entries[i].resize(qsizetype(about.size));
        auto* entry = zip_fopen_index(archive, i, 0);
        zip_fread(entry, entries[i].data(), about.size);
        zip_fclose(entry);
        change(entries[i]);
        zip_file_replace(
            archive, i, zip_source_buffer(archive, entries[i].constData(), size_t(entries[i].size()), 0), 0);
        zip_set_file_compression(archive, i, ZIP_CM_DEFLATE, 1);
    }
    zip_close(archive);
    return ReadFile(path);
}

QByteArray FullOfNothing(const QByteArray& zip)
{
    return Repacked(zip, [](QByteArray& entry) { entry = QByteArray(100 << 20, '\0'); });
}

// Its picture is said to be 16,380 points wide and high.
QByteArray HugeFilm(const QByteArray& zip)
{
    return Repacked(zip, [](QByteArray& film) {
        // The two bytes behind each marker are overwritten in place with 0x3ffc, which is 16,380,
        // so no length elsewhere in the film has to change. Only the first occurrence of a marker
        // counts.
        for (const QByteArray size : {"\xb0\x82", "\xba\x82"})
            film.replace(film.indexOf(size) + 2, 2, "\x3f\xfc");
    });
}

struct File
{
    const char* kind;
    const char* name; // as the server is asked for it
    const char* path; // where it lies; empty: among the bundles
    QByteArray (*makeTooLarge)(const QByteArray& file);
    std::vector<const char*> faults;
    const char* reading =
        "slide 101002\nwait 20\nsee phrase\nslide 101003\nwait 20\nsee phrase\n"; // where it is needed
};

constexpr auto TooLarge = "too large";

struct Case : File
{
    const char* fault;
};

std::vector<Case> ListCases()
{
    const File files[] = {
        {"picture", "img/bg/canal_night.webp", "media/img/bg/canal_night.webp", LongPicture, {"404", "cut", "header"}},
        {"head", "img/icon/char_12.webp", "media/img/icon/char_12.webp", LongPicture, {"404", "silence"},
            "slide 101061\nsee phrase\nwait 2\ntap topPanel\ntap menu\ntap Гардероб\nsee wear\n"},
        {"sound", "audio/music/canal.mp3", "media/audio/music/canal.mp3", HalfAnHourOfSilence,
            {"404", "cut", "silence", "late lasts 40"}},
        {"animation", "animations/lantern.zip", "media/animations/lantern.zip", FullOfNothing, {"404", "cut"}},
        {"things", "Items/1/", "api/Data/Items/1.json", MillionsOfRecords, {"404", "cut", "silence", "late lasts 15"},
            "slide 101047\nwait 5\nsee phrase\n"},
        {"hairstyles", "Data/Hairstyles/1", "api/Data/Hairstyles/1.json", MillionsOfRecords, {"404", "cut"}},
        {"bundle", "backgrounds_tl_1.bundle", "", FullOfNothing, {"404", "cut", "silence"}},
        {"film", "video_clip_files_1_tl.bundle", "", HugeFilm, {"404", "cut", "silence"},
            "slide 101011\nwait 20\nslide 101012\nsee phrase\n"},
    };
    std::vector<Case> cases;
    for (const auto& file : files) {
        // The picture with its three faults gives four cases, the last being the one that is too
        // large.
        for (const auto* fault : file.faults)
            cases.push_back({file, fault});
        cases.push_back({file, TooLarge});
    }
    return cases;
}

// One file of each kind is missing, damaged, silent, late or far too large. The chapter opens, what its slides say is
// there, and what has arrived isn't fetched again and again.
struct BadFilesTest : GameTest, WithParamInterface<Case>
{
    BadFilesTest()
    {
        if (IsBundled()) {
            // ASSERT_TRUE can't be used in a constructor, hence EXPECT_TRUE. The run must leave
            // its bundles below XDG_DATA_HOME, from where they are copied, so that a case
            // overwrites only its own copy.
            EXPECT_TRUE(Play("bundles 101"));
            std::filesystem::copy(qEnvironmentVariable("XDG_DATA_HOME").toStdString() + "/lamplight/bundles",
                bundles.path().toStdString(), std::filesystem::copy_options::recursive);
            qputenv("LAMPLIGHT_BUNDLES", bundles.path().toUtf8());
        }
        content.OwnMedia();
        qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    }
    ~BadFilesTest() override
    {
        // The environment belongs to the whole process, so a later test would otherwise be led to
        // folders that are gone.
        qunsetenv("LAMPLIGHT_CONTENT");
        qunsetenv("LAMPLIGHT_BUNDLES");
    }
    static bool IsBundled() { return *GetParam().path == '\0'; }
    QString Find() const
    {
        if (!IsBundled())
            return content.Path() + '/' + GetParam().path;
        QDirIterator found(bundles.path(), {GetParam().name}, QDir::Files, QDirIterator::Subdirectories);
        return found.next();
    }

    const OwnContent content;
    const QTemporaryDir bundles;
};

} // namespace

TEST_P(BadFilesTest, AreAGapAndNothingElse)
{
    const auto& file = GetParam();
    const QString fault = file.fault;
    // The file on disk is exchanged before BeginAnew(), while a server fault is set only once the
    // story's page is seen, so the way there stays undisturbed.
    if (fault == TooLarge) {
        const auto path = Find();
        const auto tooLarge = file.makeTooLarge(ReadFile(path));
        ASSERT_TRUE(QFile::remove(path));
        WriteFile(path, tooLarge);
    }
    BeginAnew();
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\nsee play"));
    if (fault != TooLarge)
        game->Server().Control(QString("fault %1 %2 times 0").arg(file.name, fault));
    const auto start = loop.RealTime();
    ASSERT_TRUE(Play("tap play\ntap beginChapter\nsee phrase"));
    EXPECT_LT(loop.RealTime() - start, 1min);
    ASSERT_TRUE(Play(file.reading));
    // More than none shows that the file was asked for at all, without which the case would prove
    // nothing. What arrived too large or cut may be fetched twice at most; for the other faults
    // the number is left open.
    const int fetched = game->Server().CountRequests(file.name);
    EXPECT_GT(fetched, 0);
    if (fault == TooLarge || fault == "cut")
        EXPECT_LE(fetched, 2);
}

// googletest allows only letters, digits and underscores in a name, and each name once. The sound
// that is "late lasts 40" becomes sound_late_lasts_40.
INSTANTIATE_TEST_SUITE_P(Of, BadFilesTest, ValuesIn(ListCases()), [](const auto& one) {
    return QString("%1_%2").arg(one.param.kind, one.param.fault).replace(' ', '_').toStdString();
});
