#include "builder/common/SharedFolder.h"

#include "platform/Files.h"
#include "platform/OpenInside.h"
#include "platform/Task.h"

#include <QCryptographicHash>
#include <QDir>
#include <QScopeGuard>
#include <QUuid>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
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

bool Rename(const QString& from, const QString& to)
{
    return std::rename(QFile::encodeName(from).constData(), QFile::encodeName(to).constData()) == 0;
}

constexpr qint64 SmallPiece = 256 << 10, LargePiece = 4 << 20;

// What is sent to another machine is taken at once, and whoever closes the file waits until all has arrived. So each
// piece is awaited, and is as large as the folder takes in a moment.
bool WriteInPieces(const QString& path, const QByteArray& bytes, const std::stop_token& stop)
{
    using Clock = std::chrono::steady_clock;
    using namespace std::chrono_literals;
    QFile file(path);
    if (!file.open(QFile::WriteOnly | QFile::NewOnly | QFile::Unbuffered))
        return false;
    auto piece = SmallPiece;
    for (qint64 done = 0; done < bytes.size();) {
        ThrowIfStopped(stop);
        const auto begun = Clock::now();
        const auto written = file.write(bytes.constData() + done, std::min(piece, bytes.size() - done));
        if (written <= 0 || fdatasync(file.handle()) != 0)
            return false;
        done += written;
        const auto took = Clock::now() - begun;
        piece = took > 400ms ? std::max(SmallPiece, piece / 2) : took < 150ms ? std::min(piece * 2, LargePiece) : piece;
    }
    return true;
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

QByteArray SharedFolder::Read(const QString& path, const std::stop_token& stop) const
{
    const auto file = Open(path);
    if (!file)
        return {};
    QByteArray bytes("");
    bytes.reserve(file->size());
    for (QByteArray piece; !(piece = file->read(SmallPiece)).isEmpty(); bytes += piece)
        ThrowIfStopped(stop);
    return bytes;
}

QString SharedFolder::EditionOf(const QString& path) const
{
    const auto file = Open(path);
    struct stat about = {};
    if (!file || fstat(file->handle(), &about) != 0)
        return {};
    const auto hash = QCryptographicHash::hash(file->readAll(), QCryptographicHash::Md5).toHex();
    return QString("%1.%2 ").arg(about.st_mtim.tv_sec).arg(about.st_mtim.tv_nsec) + hash;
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

void SharedFolder::Write(const QString& path, const QByteArray& bytes, const std::stop_token& stop) const
{
    const auto folder = MakeFolder(path.section('/', 0, -2));
    // The file is written under a random name, where nobody can have put a link, and then renamed. If there is a link
    // under its final name, the file replaces the link and doesn't follow it.
    const auto aside = NameOf(*folder) + '/' + QUuid::createUuid().toString(QUuid::WithoutBraces);
    auto unfinished = qScopeGuard([&] { QFile::remove(aside); });
    if (!WriteInPieces(aside, bytes, stop) || !Rename(aside, NameOf(*folder) + '/' + path.section('/', -1)))
        throw WriteError(Path() + '/' + path);
    unfinished.dismiss();
}

void SharedFolder::MoveHere(const std::vector<QString>& paths, const SharedFolder& from) const
{
    std::unique_ptr<QFile> source, target;
    for (QString opened; const auto& path : paths) {
        const auto place = path.section('/', 0, -2), name = '/' + path.section('/', -1);
        if (!source || place != opened) { // which takes a slow folder a while
            source = from.MakeFolder(place), target = MakeFolder(place);
            opened = place;
        }
        if (!Rename(NameOf(*source) + name, NameOf(*target) + name))
            throw WriteError(Path() + '/' + path);
    }
}

void SharedFolder::Remove(const QString& path) const
{
    const auto folder = MakeFolder(path.section('/', 0, -2));
    std::error_code error; // follows no links
    std::filesystem::remove_all((NameOf(*folder) + '/' + path.section('/', -1)).toStdU16String(), error);
}

} // namespace Code
