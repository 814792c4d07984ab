/*
 * Keeps the manifest, which maps each source name to its local path, and a second table with a
 * mark for each source. Initialize reads both on a worker; until it has ended, lookups find
 * nothing and additions are dropped. Changes are made in memory at once and then written out by
 * Write, which merges those that come in quick succession. In each frame, files that the device
 * gave up are taken out of the tables and announced through Forgotten, and clearing the cache is
 * announced through Cleared.
 */
#include "content/FileCacheService.h"

#include "platform/DeviceRoom.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

#include <QDirIterator>
#include <QStandardPaths>

#include <unordered_set>

namespace Code {

Task<> FileCacheService::Initialize()
{
    if (_filesPathStorage)
        co_return;
    // The result is dropped on purpose: files given up before now are sorted out by
    // WithoutMissing, and ForgetGivenUp has to report only later ones.
    DeviceRoom::Shared().GivenUpSince(_knownAsGivenUp);
    auto [files, marks] = co_await OnWorker([folder = GetCacheFolderPath() + '/'] {
        return std::pair(
            WithoutMissing(ReadManifest(folder + MANIFEST_FILE), folder), ReadManifest(folder + MARKS_FILE));
    });
    // Two calls may both have passed the first check. The later one must not replace tables that
    // are already in use.
    if (_filesPathStorage)
        co_return;
    _eachFrame = FrameLoop::Current().Updating.Subscribe([this] { ForgetGivenUp(); });
    _filesPathStorage = std::move(files);
    _marks = std::move(marks);
    if (_filesPathStorage->empty())
        Forget(WriteFiles());
}

FileCacheService::Manifest FileCacheService::ReadManifest(const QString& path)
{
    if (!QFile::exists(path))
        return {};
    try {
        auto manifest = Json::Read<Manifest>(ReadFile(path)).value_or(Manifest());
        // The data folder may have moved since the manifest was written. Whatever stands before
        // the cache folder's name is replaced by the present folder, and the file name stays.
        const auto folder = QFileInfo(path).path() + '/', anyFolder = QString("/%1/").arg(CACHE_FOLDER_NAME);
        for (auto entry = manifest.begin(); entry != manifest.end(); ++entry)
            if (const auto at = entry->second.lastIndexOf(anyFolder); at >= 0)
                entry.value().replace(0, at + anyFolder.size(), folder);
        return manifest;
    } catch (const std::exception& error) {
        Log::Error(QString("The manifest is unreadable and set aside: %1").arg(error.what()));
        const auto aside = path + ".broken";
        // QFile::rename doesn't overwrite, so an older copy has to go first.
        QFile::remove(aside);
        QFile::rename(path, aside);
        return {};
    }
}

// The game may have been ended before it could note what it had given up.
FileCacheService::Manifest FileCacheService::WithoutMissing(const Manifest& files, const QString& folder)
{
    // One listing of the folder replaces a disk access for each entry. Paths outside the folder
    // are kept unchecked.
    const auto names = QDir(folder).entryList(QDir::AllEntries, QDir::Unsorted);
    const std::unordered_set<QString> there(names.begin(), names.end());
    Manifest known;
    for (const auto& [key, path] : files)
        if (!path.startsWith(folder) || there.contains(path.mid(folder.size())))
            known.emplace(key, path);
    return known;
}

std::optional<QString> FileCacheService::GetOfStorage(const QString& key) const
{
    if (!_filesPathStorage) {
        Log::Error("File path storage is null!");
        return {};
    }
    if (key.isEmpty()) {
        Log::Error("Key is null or empty!");
        return {};
    }
    const auto found = _filesPathStorage->find(key);
    return found == _filesPathStorage->end() ? std::nullopt : std::optional(found->second);
}

Task<> FileCacheService::AddToStorage(QString key, QString value)
{
    if (!_filesPathStorage) {
        Log::Error("File path storage is null!");
        co_return;
    }
    // A key that is already there keeps its old path, and nothing is written.
    if (_filesPathStorage->emplace(key, value).second)
        co_await WriteFiles();
}

// Only the tables in memory change here. If the game ends before the next write, WithoutMissing
// drops the entry at the next start.
std::optional<QString> FileCacheService::RemoveFile(const QString& path)
{
    if (!_filesPathStorage)
        return {};
    const auto found = std::ranges::find(*_filesPathStorage, path, [](const auto& entry) { return entry.second; });
    if (found == _filesPathStorage->end())
        return {};
    QFile::remove(path);
    // A copy, as the entry that holds the key is erased next.
    const auto key = found->first;
    _filesPathStorage->erase(found);
    _marks.erase(key);
    return key;
}

void FileCacheService::ForgetGivenUp()
{
    for (const auto& path : DeviceRoom::Shared().GivenUpSince(_knownAsGivenUp))
        if (const auto key = RemoveFile(path))
            Forgotten(*key, path);
}

QByteArray FileCacheService::GetMark(const QString& key) const
{
    const auto found = _marks.find(key);
    return found == _marks.end() ? QByteArray() : found->second.toLatin1();
}

void FileCacheService::SetMark(const QString& key, const QByteArray& mark)
{
    // A real mark removes the NoMarks entry; an empty one removes the key's own mark and sets
    // NoMarks instead. So after each call NoMarks is there exactly if that call's mark was empty.
    _marks.erase(mark.isEmpty() ? key : NoMarks);
    _marks.insert_or_assign(mark.isEmpty() ? NoMarks : key, QString::fromLatin1(mark));
    Forget(Write(_writingMarks, _marks));
}

Task<> FileCacheService::Write(Writing& writing, const Manifest& manifest) const
{
    const int version = ++writing.Version;
    // If three changes come while version 1 is being written, they wait as versions 2, 3 and 4.
    // The first to go on writes the table with all of them and notes 4, and the other two end
    // without writing.
    while (writing.WrittenVersion < version) {
        if (writing.Last && !writing.Last->IsDone()) {
            // Another caller's failed write doesn't throw here. It leaves WrittenVersion as it
            // was, so this caller writes for itself.
            co_await Settled(*writing.Last);
            continue;
        }
        const int written = writing.Version;
        writing.Last = OnWorker(
            [path = PathOf(writing.File), json = Json::Write(manifest)] { DeviceRoom::Shared().Write(path, json); });
        co_await *writing.Last;
        writing.WrittenVersion = written;
    }
}

QString FileCacheService::GetCacheFolderPath() const
{
    const auto path = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + '/' + CACHE_FOLDER_NAME;
    QDir().mkpath(path);
    return path;
}

double FileCacheService::GetCacheSize() const
{
    qint64 bytes = 0;
    for (QDirIterator files(GetCacheFolderPath(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
        files.hasNext();)
        bytes += files.nextFileInfo().size();
    return bytes / double(1 << 20);
}

void FileCacheService::ClearFilesCache()
{
    QDir(GetCacheFolderPath()).removeRecursively();
    // Called only because it creates the folder again, so that later writes find it.
    GetCacheFolderPath();
    if (_filesPathStorage)
        _filesPathStorage->clear();
    _marks.clear();
    // This comes last, so that subscribers who look here find the tables already empty.
    Cleared();
}

} // namespace Code
