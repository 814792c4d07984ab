/*
 * Checks that UnpackArchive replaces a folder by an archive's contents, and that it fails with
 * ArchiveError when the archive is at fault and with WriteError when the disk is. Each test packs
 * a.zip into a temporary folder with libzip, in some cases changes its bytes, and unpacks it into
 * the folder "a" beside it.
 */
#include "platform/Archive.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "tests/support/FullDisk.h"

#include <QDir>
#include <QTemporaryDir>
#include <QtEndian>

#include <gmock/gmock.h>

#include <random>

#include <zip.h>

using namespace Code;
using namespace testing;

namespace {

struct ArchiveTest : Test
{
    FrameLoop loop;
    QTemporaryDir folder;
    QString packed = folder.filePath("a.zip"), target = folder.filePath("a");

    // Starts the archive anew on each call, so a test can pack several times in a row.
    void Pack(const std::vector<std::pair<QByteArray, QByteArray>>& files, bool link = false)
    {
        auto* archive = zip_open(packed.toUtf8(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        for (const auto& [name, text] : files) {
            // The 0 tells libzip not to take over the buffer. The bytes are read only in
            // zip_close, so the caller's list has to live until then.
            const auto index =
                zip_file_add(archive, name, zip_source_buffer(archive, text.constData(), text.size(), 0), 0);
            // The upper 16 bits hold the Unix file mode, here a symbolic link with permissions
            // 0777; the entry's text becomes the link's target.
            if (link)
                zip_file_set_external_attributes(archive, index, 0, ZIP_OPSYS_UNIX, 0120777u << 16);
        }
        zip_close(archive);
    }
    // Waits for the thread pool and then steps the loop once, so the returned task is ready and
    // its error is thrown by Result.
    Task<> Unpack()
    {
        auto task = UnpackArchive(packed, target);
        QThreadPool::globalInstance()->waitForDone();
        loop.Step();
        return task;
    }
};

TEST_F(ArchiveTest, ReplacesTheFolderByWhatIsInTheArchive)
{
    QDir().mkpath(target + "/old");
    Pack({{"skeleton.json", "{}"}, {"textures/arm.webp", QByteArray(100'000, 'x')}});
    Unpack().Result();
    EXPECT_EQ(QFileInfo(target + "/textures/arm.webp").size(), 100'000);
    EXPECT_FALSE(QDir(target + "/old").exists());
}

TEST_F(ArchiveTest, RefusesWhatLeadsOutsideAndWhatIsDamaged)
{
    for (const char* name : {"../evil", "/etc/evil", "a/../../evil", "..\\evil"}) {
        // A good entry comes first, so anything unpacked before the refusal would show up in the
        // last check.
        Pack({{"good", "1"}, {name, "2"}});
        EXPECT_THROW(Unpack().Result(), ArchiveError) << name;
    }
    Pack({{"link", "/etc/passwd"}}, true);
    EXPECT_THROW(Unpack().Result(), ArchiveError);

    Pack({{"good", QByteArray("some text that is stored")}});
    QFile file(packed);
    ASSERT_TRUE(file.open(QFile::ReadWrite));
    // The contents begin after a header of 30 bytes and a name of 4, at 34. Byte 40 thus changes
    // the text and leaves the headers readable, but the checksum no longer fits.
    file.seek(40);
    file.write("#");
    file.close();
    EXPECT_THROW(Unpack().Result(), ArchiveError);
    EXPECT_THAT(QDir(folder.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot), ElementsAre("a.zip"))
        << "nothing is left behind";
}

TEST_F(ArchiveTest, AFullDiskIsNoDamage)
{
    Pack({{"skeleton.json", "{}"}});
    {
        const FullDisk disk;
        EXPECT_THROW(Unpack().Result(), WriteError);
    }
    EXPECT_FALSE(QFile::exists(target));
    // One name can't be both a file and a folder, so this is the archive's fault and not the
    // disk's.
    Pack({{"file", "1"}, {"file/below", "2"}});
    EXPECT_THROW(Unpack().Result(), ArchiveError) << "no disk would take that";
}

// A hundred of them would fill the disk.
TEST_F(ArchiveTest, FewBytesDontBecomeMany)
{
    Pack({{"page.png", QByteArray(900'000, '\0')}});
    Unpack().Result();
    // 900,000 zeros are accepted above; 3 << 20 = 3,145,728 are not, nor is a single byte beneath
    // 20 nested folders.
    const std::pair<QByteArray, int> cases[] = {{"page.png", 3 << 20}, {QByteArray("a/").repeated(20) + "page.png", 1}};
    for (const auto& [name, size] : cases) {
        Pack({{name, QByteArray(size, '\0')}});
        EXPECT_THROW(Unpack().Result(), ArchiveError) << name.toStdString();
    }
}

TEST_F(ArchiveTest, NoFileIsUnpackedAgainAndAgain)
{
    QByteArray numbers;
    for (int i = 0; i < 1000; ++i)
        numbers += QByteArray::number(i);
    Pack({{"page.png", numbers}});
    const auto whole = ReadFile(packed);
    // These signatures begin the central directory's entry and the record that ends the archive.
    const auto list = whole.indexOf("PK\1\2"), end = whole.indexOf("PK\5\6");
    constexpr int times = 100;
    auto ending = whole.sliced(end);
    // The counts at 8 and 10 and the directory's size at 12 must match the 100 repeated entries,
    // which all point to the same packed bytes.
    for (const int count : {8, 10})
        qToLittleEndian<quint16>(times, ending.data() + count);
    qToLittleEndian<quint32>(quint32(times * (end - list)), ending.data() + 12);
    WriteFile(packed, whole.first(list) + whole.sliced(list, end - list).repeated(times) + ending);
    EXPECT_THROW(Unpack().Result(), ArchiveError);
}

// Whatever a damaged archive says, it is refused, or unpacked into its own folder.
TEST_F(ArchiveTest, DamagedArchivesDoNoHarm)
{
    Pack({{"lamp.json", QByteArray(3000, '{')}, {"lamp.txt", "page lamp.png"}, {"art/lamp.png", QByteArray(900, 7)}});
    const auto whole = ReadFile(packed);
    // A fixed seed gives the same 500 archives on each run.
    std::mt19937 chance(1);
    int unpacked = 0;
    for (int i = 0; i < 500; ++i) {
        auto damaged = whole;
        for (int changes = 1 + int(chance() % 4); changes > 0; --changes)
            damaged[qsizetype(chance() % damaged.size())] = char(chance());
        if (i % 5 == 0)
            damaged.truncate(qsizetype(chance() % damaged.size()));
        WriteFile(packed, damaged);
        try {
            Unpack().Result();
            ++unpacked;
        } catch (const ArchiveError&) {
        }
        // The folder may also remain from an earlier round, as a refused archive needn't remove
        // it.
        ASSERT_THAT(QDir(folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
            AnyOf(ElementsAre("a.zip"), ElementsAre("a", "a.zip")));
    }
    // Without this, refusing every archive would pass as well.
    EXPECT_GT(unpacked, 0);
}

} // namespace
