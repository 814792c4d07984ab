#include "builder/common/SharedFolder.h"

#include "platform/Files.h"
#include "platform/OpenInside.h"

#include <QDir>
#include <QUuid>

#include <fcntl.h>
#include <sys/stat.h>

#include <filesystem>

namespace Code {

namespace {

// A path that leads to the open file or folder itself, even if somebody has put another one in its place meanwhile.
QString NameOf(const QFile& entry)
{
    return QString("/proc/self/fd/%1").arg(entry.handle());
}

bool LiesIn(const QFile& root, const QFile& entry)
{
    return PlaceOf(entry).startsWith(PlaceOf(root) + '/');
}

std::unique_ptr<QFile> OpenFolder(const QString& path)
{
    const int handle = open(QFile::encodeName(path).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    auto folder = std::make_unique<QFile>();
    if (handle < 0 || !folder->open(handle, QFile::ReadOnly, QFile::AutoCloseHandle))
        throw WriteError(path);
    return folder;
}

} // namespace

std::unique_ptr<QFile> SharedFolder::Open(const QString& path) const
{
    return OpenInside(_path, _part + '/' + path);
}

bool SharedFolder::Has(const QString& path) const
{
    return Open(path) != nullptr;
}

QByteArray SharedFolder::Read(const QString& path) const
{
    const auto file = Open(path);
    return file ? "" + file->readAll() : QByteArray();
}

std::unique_ptr<QFile> SharedFolder::MakeFolder(const QString& path) const
{
    QDir().mkpath(_path);
    const auto root = OpenFolder(_path);
    auto folder = OpenFolder(_path);
    for (const auto& name : (_part + '/' + path).split('/', Qt::SkipEmptyParts)) {
        const auto next = NameOf(*folder) + '/' + name;
        mkdir(QFile::encodeName(next).constData(), 0777);
        folder = OpenFolder(next);
        if (!LiesIn(*root, *folder))
            throw std::runtime_error(
                ("Ссылка ведёт из папки публикации, туда ничего не записано: " + Path() + '/' + path).toStdString());
    }
    return folder;
}

void SharedFolder::Write(const QString& path, const QByteArray& bytes) const
{
    const auto folder = MakeFolder(path.section('/', 0, -2));
    // The file is written under a random name, where nobody can have put a link, and then renamed. If there is a link
    // under its final name, the file replaces the link and doesn't follow it.
    const auto aside = NameOf(*folder) + '/' + QUuid::createUuid().toString(QUuid::WithoutBraces);
    const auto target = NameOf(*folder) + '/' + path.section('/', -1);
    try {
        WriteFile(aside, bytes);
        std::filesystem::rename(aside.toStdU16String(), target.toStdU16String());
    } catch (const std::exception&) {
        QFile::remove(aside);
        throw WriteError(Path() + '/' + path);
    }
}

} // namespace Code
