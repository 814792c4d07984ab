#include "content/CachedFiles.h"

#include <QCryptographicHash>
#include <QScopeGuard>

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

std::shared_ptr<const void> CachedFiles::GoOnWithout()
{
    if (const auto kept = _goesOnWithout.lock())
        return kept;
    BeginToWait();
    const std::shared_ptr<const void> kept(this, [this, life = Life()](const void*) {
        if (!life.stop_requested())
            BeginToWait();
    });
    _goesOnWithout = kept;
    return kept;
}

void CachedFiles::BeginToWait()
{
    for (auto& [kind, wait] : _waits)
        wait.SomethingCame();
}

Task<QString> CachedFiles::Fetch(QString src, std::stop_token stop, bool isWait)
{
    co_await _fetching.UntilEnded(src, stop);
    if (const auto known = _fileCacheService->GetOfStorage(src))
        co_return *known;
    if (const auto path = GetPath(src); _unwritten.contains(path))
        co_return path;
    co_return co_await _fetching.Begin(src, FetchFromServer(src, stop, isWait));
}

Task<QString> CachedFiles::FetchFromServer(QString src, std::stop_token stop, bool isWait)
{
    if (src.isEmpty() || _goesOnWithout.expired())
        co_return co_await Download(src, stop, isWait);
    LateFile late{src, {}};
    auto& wait = WaitFor(src);
    auto& taken = _placesTaken[Kind(src)];
    co_await WaitUntil([&] { return taken < AtOnce || wait.Time() >= Patience; }, stop);
    if (wait.Time() < Patience) {
        ++taken;
        const auto leave = qScopeGuard([&taken] { --taken; });
        late.download = Download(src, stop, isWait);
        try {
            if (co_await IsDoneWithin(*late.download, Patience, wait, stop))
                co_return late.download->Result();
            Forget(*late.download);
        } catch (const DownloadError&) {
        }
    }
    const auto path = GetPath(src);
    Log::Warning("It goes on without " + src);
    _late.insert_or_assign(path, late);
    co_return path;
}

Task<QString> CachedFiles::Download(QString src, std::stop_token stop, bool isWait)
{
    const auto bytes = co_await _loader->LoadResourceFromAdminPanelUrlAsync(src, stop, isWait, true);
    if (bytes.isNull())
        co_return {};
    const auto path = GetPath(src);
    const auto writing = OnWorker([path, bytes] { WriteFile(path, bytes); });
    co_await Settled(writing);
    if (writing.IsFailed()) {
        Log::Warning("The device has no room for " + src);
        _unwritten.insert(path, new QByteArray(bytes), bytes.size() / 1024);
        _late.insert_or_assign(path, LateFile{src, {}}); // when others have taken its place
    } else {
        Forget(_fileCacheService->AddToStorage(src, path)); // the picture needn't wait for the manifest
        _late.erase(path);
    }
    WaitFor(src).SomethingCame();
    co_return path;
}

Task<bool> CachedFiles::IsDoneWithin(Task<QString> download, Seconds patience, WaitInVain& wait, std::stop_token stop)
{
    wait.Begin();
    const auto end = qScopeGuard([&wait] { wait.End(); });
    co_await WaitUntil([&] { return download.IsDone() || wait.Time() >= patience; }, stop);
    co_return download.IsDone();
}

Task<> CachedFiles::FetchLate(QString path, std::stop_token stop)
{
    auto& late = _late.at(path);
    if (!late.download || late.download->IsDone()) {
        late.download = Download(late.src, Life(), true);
        Forget(*late.download);
    }
    const auto download = *late.download;
    if (!co_await IsDoneWithin(download, ShortPatience, WaitFor(path), stop))
        throw DownloadError("it hasn't come yet");
    download.Result();
}

} // namespace Code
