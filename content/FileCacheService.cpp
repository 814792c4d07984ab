#include "content/FileCacheService.h"

#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

#include <QDirIterator>
#include <QStandardPaths>

namespace Code {

Task<> FileCacheService::Initialize()
{
    if (_filesPathStorage)
        co_return;
    auto manifest = co_await OnWorker([path = GetManifestPath()] { return ReadManifest(path); });
    if (_filesPathStorage)
        co_return;
    _filesPathStorage = std::move(manifest);
    if (_filesPathStorage->empty())
        Forget(WriteManifest());
}

FileCacheService::Manifest FileCacheService::ReadManifest(const QString& path)
{
    if (!QFile::exists(path))
        return {};
    try {
        return Json::Read<Manifest>(ReadFile(path)).value_or(Manifest());
    } catch (const std::exception& error) {
        Log::Error(QString("The manifest is unreadable and set aside: %1").arg(error.what()));
        const auto aside = path + ".broken";
        QFile::remove(aside);
        QFile::rename(path, aside);
        return {};
    }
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
    if (_filesPathStorage->emplace(key, value).second)
        co_await WriteManifest();
}

std::optional<QString> FileCacheService::RemoveFile(const QString& path)
{
    if (!_filesPathStorage)
        return {};
    const auto found = std::ranges::find(*_filesPathStorage, path, [](const auto& entry) { return entry.second; });
    if (found == _filesPathStorage->end())
        return {};
    QFile::remove(path);
    const auto key = found->first;
    _filesPathStorage->erase(found);
    return key;
}

Task<> FileCacheService::WriteManifest()
{
    const int version = ++_version;
    while (_writtenVersion < version) {
        if (_writing && !_writing->IsDone()) {
            co_await Settled(*_writing);
            continue;
        }
        const int written = _version;
        _writing =
            OnWorker([path = GetManifestPath(), json = Json::Write(*_filesPathStorage)] { WriteFile(path, json); });
        co_await *_writing;
        _writtenVersion = written;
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
    GetCacheFolderPath();
    if (_filesPathStorage)
        _filesPathStorage->clear();
}

} // namespace Code
