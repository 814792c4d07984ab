#include "platform/Archive.h"

#include "platform/FrameLoop.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>

#include <zip.h>

namespace Code {

namespace {

constexpr int MostFiles = 10'000;
constexpr qint64 MostBytes = 1 << 30;

[[noreturn]] void Fail(const QString& why)
{
    throw ArchiveError(why.toStdString());
}

struct Closer
{
    void operator()(zip_t* archive) const { zip_discard(archive); }
    void operator()(zip_file_t* file) const { zip_fclose(file); }
};
using Archive = std::unique_ptr<zip_t, Closer>;

Archive Open(const QString& path)
{
    int error = 0;
    Archive archive(zip_open(QFile::encodeName(path).constData(), ZIP_RDONLY | ZIP_CHECKCONS, &error));
    if (!archive)
        Fail(QString("the archive %1 is unreadable (%2)").arg(path).arg(error));
    if (zip_get_num_entries(archive.get(), 0) > MostFiles)
        Fail("the archive has too many files");
    return archive;
}

QString CheckedName(zip_t* archive, zip_uint64_t index)
{
    const QString name = QString::fromUtf8(zip_get_name(archive, index, 0));
    const QString clean = QDir::cleanPath(name);
    if (name.isEmpty() || name.startsWith('/') || name.contains('\\') || clean == ".." || clean.startsWith("../"))
        Fail("the archive names a file outside its folder: " + name);
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    zip_file_get_external_attributes(archive, index, 0, &system, &attributes);
    if (system == ZIP_OPSYS_UNIX && (attributes >> 16 & 0170000) == 0120000)
        Fail("the archive has a link: " + name);
    return name;
}

// Counts what comes out, whatever the archive announces.
void UnpackFile(zip_t* archive, zip_uint64_t index, const QString& path, qint64& bytesLeft)
{
    const std::unique_ptr<zip_file_t, Closer> packed(zip_fopen_index(archive, index, 0));
    QFile file(path);
    if (!packed || !QDir().mkpath(QFileInfo(path).path()) || !file.open(QFile::WriteOnly))
        Fail("can't unpack " + path);
    std::array<char, 64 * 1024> buffer;
    while (const auto count = zip_fread(packed.get(), buffer.data(), buffer.size())) {
        if (count < 0)
            Fail("damaged in the archive: " + path);
        if ((bytesLeft -= count) < 0)
            Fail("the archive is too large");
        if (file.write(buffer.data(), count) != count)
            Fail("can't write " + path);
    }
    file.close();
    if (file.error() != QFile::NoError)
        Fail("can't write " + path);
}

void Unpack(const QString& from, const QString& folder)
{
    const auto archive = Open(from);
    QTemporaryDir beside(folder + ".XXXXXX");
    if (!beside.isValid())
        Fail("can't write beside " + folder);
    qint64 bytesLeft = MostBytes;
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive.get(), 0); ++i) {
        const auto name = CheckedName(archive.get(), i);
        if (name.endsWith('/'))
            QDir(beside.path()).mkpath(name);
        else
            UnpackFile(archive.get(), i, beside.filePath(name), bytesLeft);
    }
    QDir(folder).removeRecursively();
    if (!QDir().rename(beside.path(), folder))
        Fail("can't write " + folder);
    beside.setAutoRemove(false);
}

} // namespace

Task<> UnpackArchive(QString archive, QString folder, std::stop_token stop)
{
    return OnWorker(
        [archive = std::move(archive), folder = std::move(folder)] { Unpack(archive, folder); }, std::move(stop));
}

} // namespace Code
