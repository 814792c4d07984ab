#include "content/CachedFiles.h"

#include <QCryptographicHash>
#include <QFileInfo>

namespace Code {

QString CachedFiles::LocalName(const QString& src)
{
    const auto hash = QCryptographicHash::hash(src.toUtf8(), QCryptographicHash::Sha1).toHex();
    return hash + '.' + QFileInfo(src).suffix();
}

void CachedFiles::Construct(AsyncResourceLoaderService& loader, FileCacheService& fileCacheService)
{
    _loader = &loader;
    _fileCacheService = &fileCacheService;
}

Task<QString> CachedFiles::Fetch(QString src, std::stop_token stop, bool isWait)
{
    if (const auto known = _fileCacheService->GetOfStorage(src))
        co_return *known;
    const auto bytes = co_await _loader->LoadResourceFromAdminPanelUrlAsync(src, stop, isWait, true);
    if (bytes.isNull())
        co_return {};
    const auto path = _fileCacheService->GetCacheFolderPath() + '/' + LocalName(src);
    co_await OnWorker([path, bytes] { WriteFile(path, bytes); });
    Forget(_fileCacheService->AddToStorage(src, path), "CachedFiles"); // the picture needn't wait for the manifest
    co_return path;
}

} // namespace Code
