/*
 * Unpacks a zip on a worker into a temporary folder beside the target, which takes the target's
 * place after the last entry. Open compares the packed sizes with the size of the archive, then
 * Unpack goes through the entries, checks each name and reads the files block by block. One
 * budget, bytesLeft, is handed on by reference, so that contents, files and folders all draw on
 * the same amount. Fail is for faults of the archive, WriteError for those of the disk.
 */
#include "platform/Archive.h"

#include "platform/ContentBudget.h"
#include "platform/DeviceRoom.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/Zip.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>
#include <QTemporaryFile>

namespace Code {

namespace {

using Zip::Fail;

Zip::Archive Open(const QString& path)
{
    int error = 0;
    Zip::Archive archive(zip_open(QFile::encodeName(path).constData(), ZIP_RDONLY, &error));
    if (!archive)
        Fail(QString("the archive %1 is unreadable (%2)").arg(path, QString::number(error)));
    Zip::CheckFiles(archive.get(), QFileInfo(path).size());
    return archive;
}

QString CheckedName(zip_t* archive, zip_uint64_t index)
{
    const QString name = QString::fromUtf8(zip_get_name(archive, index, 0));
    const bool isWholeFolder = QDir::cleanPath(name) == "."; // some tools list the folder itself, too
    if (!isWholeFolder && !IsInside(name))
        Fail("the archive names a file outside its folder: " + name);
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    zip_file_get_external_attributes(archive, index, 0, &system, &attributes);
    // Zips made on Unix keep the file mode in the upper 16 bits. The mask 0170000 leaves the
    // file's type, and 0120000 is a symbolic link: a mode of 0120777 gives 0120000 and is refused.
    if (system == ZIP_OPSYS_UNIX && (attributes >> 16 & 0170000) == 0120000)
        Fail("the archive has a link: " + name);
    return name;
}

// Whether the disk still takes new files. If it does, a file that can't be unpacked is the archive's fault: it may want
// a folder where it has a file already.
bool TakesFiles(const QString& folder)
{
    QTemporaryFile file(folder + "/XXXXXX");
    // Opening can succeed on a full disk, so a byte is written and flushed as well.
    return file.open() && file.write("1") == 1 && file.flush();
}

void UnpackFile(zip_t* archive, zip_uint64_t index, const QTemporaryDir& folder, const QString& name, qint64& bytesLeft)
{
    const auto path = folder.filePath(name);
    QFile file(path);
    if (!QDir().mkpath(QFileInfo(path).path()) || !file.open(QFile::WriteOnly)) {
        if (TakesFiles(folder.path()))
            Fail("can't unpack " + path);
        throw WriteError(path, file.errorString());
    }
    Zip::ReadFile(archive, index, path, bytesLeft, [&](const char* bytes, qint64 count) {
        if (file.write(bytes, count) != count)
            throw WriteError(path, file.errorString());
    });
    // The last bytes may leave the buffer only on closing, so a full disk may show itself only
    // here.
    file.close();
    if (file.error() != QFile::NoError)
        throw WriteError(path, file.errorString());
}

// Others go for it, like for any download. It comes also where none can: there is no other way to read it.
std::shared_ptr<const void> TakeRoomFor(zip_t* archive, const QString& folder, qint64 most)
{
    qint64 size = 0;
    zip_stat_t about;
    // The sizes are what the archive claims, good enough for an estimate. The sum stops once it
    // reaches `most`, and each size is cut to `most` before the cast, so that a huge claim can't
    // overflow it.
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0) && size < most; ++i)
        if (zip_stat_index(archive, zip_uint64_t(i), 0, &about) == 0)
            size += qint64(std::min(about.size, zip_uint64_t(most)));
    try {
        return DeviceRoom::Shared().TakeRoom(folder, std::min(size, most));
    } catch (const WriteError&) {
        return nullptr;
    }
}

void Unpack(const QString& from, const QString& folder)
{
    const auto archive = Open(from);
    qint64 bytesLeft = ContentBudget::Unpacked(QFileInfo(from).size());
    // Held until the function returns, so the room stays taken while files are written.
    const auto room = TakeRoomFor(archive.get(), folder, bytesLeft);
    // It lies beside the target so that the rename below stays within one file system. If anything
    // throws before that, its destructor removes what was unpacked.
    QTemporaryDir beside(folder + ".XXXXXX");
    if (!beside.isValid())
        throw WriteError(folder, beside.errorString());
    constexpr qint64 block = 4096; // what the disk gives to a file or a folder, even an empty one
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive.get(), 0); ++i) {
        const auto name = CheckedName(archive.get(), i);
        const auto levels = name.count('/');
        if (levels > ContentBudget::FolderLevels)
            Fail("the archive's folders lie too deep");
        // Each entry pays for itself and for every folder in its name, even if others have paid
        // for the same folder: “a/b.png” costs 4096 × 2 = 8192 bytes before its contents.
        if ((bytesLeft -= block * (1 + levels)) < 0)
            Fail("the archive has too many files");
        if (name.endsWith('/'))
            QDir(beside.path()).mkpath(name);
        else
            UnpackFile(archive.get(), i, beside, name, bytesLeft);
    }
    // A rename doesn't replace a folder that has files, so the old one has to go first, but not
    // before everything is unpacked.
    QDir(folder).removeRecursively();
    if (!QDir().rename(beside.path(), folder))
        throw WriteError(folder);
    beside.setAutoRemove(false);
}

} // namespace

// libzip could check this by itself, but it would read the beginning of each file, which a small archive can make
// gigabytes.
void Zip::CheckFiles(zip_t* archive, qint64 size)
{
    const auto count = zip_get_num_entries(archive, 0);
    if (count > ContentBudget::FilesInZip)
        Fail("the archive has too many files");
    zip_stat_t about;
    // What is left of the archive's size shrinks with each entry. In an archive of 1000 bytes,
    // entries of 600 and 500 fail at the second, as only 400 are left. So the size never falls
    // below zero, and the cast holds.
    for (zip_int64_t i = 0; i < count; ++i)
        if (zip_stat_index(archive, zip_uint64_t(i), 0, &about) != 0 || about.comp_size > zip_uint64_t(size))
            Fail("the archive's files overlap");
        else
            size -= qint64(about.comp_size);
}

void Zip::ReadFile(zip_t* archive, zip_uint64_t index, const QString& name, qint64& bytesLeft,
    const std::function<void(const char* bytes, qint64 count)>& take)
{
    zip_stat_t about;
    if (zip_stat_index(archive, index, 0, &about) != 0 ||
        (about.comp_method != ZIP_CM_STORE && about.comp_method != ZIP_CM_DEFLATE)) // others take far longer
        Fail("packed in an unknown way: " + name);
    const std::unique_ptr<zip_file_t, Closer> packed(zip_fopen_index(archive, index, 0));
    if (!packed)
        Fail("can't unpack " + name);
    std::array<char, 64 * 1024> buffer;
    // A count of 0 is the end of the file and stops the loop; a negative one is an error.
    while (const auto count = zip_fread(packed.get(), buffer.data(), buffer.size())) {
        if (count < 0)
            Fail("damaged in the archive: " + name);
        // Counts the bytes that really come out, not the size the archive claims, and does so
        // before they are handed on.
        if ((bytesLeft -= count) < 0)
            Fail("the archive is too large");
        take(buffer.data(), count);
    }
}

Task<> UnpackArchive(QString archive, QString folder, std::stop_token stop)
{
    // Both paths move into the job, which may outlast the caller's strings.
    return OnWorker(
        [archive = std::move(archive), folder = std::move(folder)] { Unpack(archive, folder); }, std::move(stop));
}

} // namespace Code
