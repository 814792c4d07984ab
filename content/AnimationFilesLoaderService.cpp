#include "content/AnimationFilesLoaderService.h"

#include "platform/Archive.h"

#include <QDir>

namespace Code {

void AnimationFilesLoaderService::Construct(
    AsyncResourceLoaderService& loader, FileCacheService& fileCacheService, CachedFiles& files)
{
    _loader = &loader;
    _fileCacheService = &fileCacheService;
    _files = &files;
}

QString AnimationFilesLoaderService::FolderOf(const QString& src)
{
    if (src.isEmpty())
        return {};
    if (const auto known = _fileCacheService->GetOfStorage(src); known && QDir(*known).exists())
        return *known;
    const auto folder = _fileCacheService->GetCacheFolderPath() + '/' + CachedFiles::LocalName(src) + ".files";
    _files->Expect(folder, [this, src]() -> Task<> { co_await DownloadAnimationFiles(src, _files->Life(), {}); });
    return folder;
}

Task<QString> AnimationFilesLoaderService::DownloadAnimationFiles(QString src, std::stop_token stop, Progress)
{
    co_await _downloads.UntilEnded(src, stop);
    if (const auto known = _fileCacheService->GetOfStorage(src); known && QDir(*known).exists())
        co_return *known;
    co_return co_await _downloads.Begin(src, Fetch(src, stop));
}

Task<QString> AnimationFilesLoaderService::Fetch(QString src, std::stop_token stop)
{
    const auto archive = _fileCacheService->GetCacheFolderPath() + '/' + CachedFiles::LocalName(src);
    const auto folder = archive + ".files";
    for (int& damaged = _damaged[src]; damaged < MostAttempts; ++damaged) {
        const auto bytes = co_await _loader->LoadResourceFromAdminPanelUrlAsync(
            src, stop, true, true, AsyncResourceLoaderService::MostOfLargeFile, false);
        if (bytes.isNull())
            co_return {};
        const auto unpacking = Unpack(bytes, archive, folder);
        co_await Settled(unpacking);
        QFile::remove(archive);
        if (!unpacking.IsFailed()) {
            co_await _fileCacheService->AddToStorage(src, folder);
            co_return folder;
        }
        Log::Error(QString("%1 is damaged").arg(src));
    }
    throw ArchiveError((src + " is damaged at the server").toStdString());
}

Task<> AnimationFilesLoaderService::Unpack(QByteArray bytes, QString archive, QString folder)
{
    co_await OnWorker([archive, bytes] { WriteFile(archive, bytes); });
    co_await UnpackArchive(archive, folder);
}

Task<QString> AnimationFilesLoaderService::FetchAnew(QString folder)
{
    const auto src = _fileCacheService->RemoveFile(folder);
    if (!src)
        co_return {};
    ++_damaged[*src];
    QDir(folder).removeRecursively();
    Log::Warning("Damaged, fetched once more: " + *src);
    co_return co_await DownloadAnimationFiles(*src, {}, {});
}

std::optional<SpineData> AnimationFilesLoaderService::FindFiles(const QString& folder)
{
    if (folder.isEmpty())
        return {};
    const auto missing = [](const char* what) {
        Log::Error(QString("Missing %1!").arg(what));
        return std::nullopt;
    };
    if (!QDir(folder).exists())
        return missing("spine files");
    const auto find = [dir = QDir(folder)](const QString& pattern) {
        std::vector<QString> paths;
        for (const auto& file : dir.entryInfoList({pattern}, QDir::Files)) // whatever the case
            paths.push_back(file.filePath());
        return paths;
    };
    const auto json = find("*.json"), atlas = find("*.txt"), images = find("*.png");
    if (json.empty())
        return missing("json file");
    if (atlas.empty())
        return missing("atlas file");
    if (images.empty())
        return missing("image file");
    return SpineData{json.front(), atlas.front(), images};
}

} // namespace Code
