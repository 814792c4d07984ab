#pragma once

#include "content/AsyncResourceLoaderService.h"
#include "content/FileCacheService.h"
#include "content/Underway.h"
#include "content/WaitInVain.h"
#include "platform/Container.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

#include <QCache>
#include <QFileInfo>

#include <set>

namespace Code {

// Files of the content server that stay on the device once they were fetched.
class CachedFiles : public IDisposable
{
public:
    // Of waiting while none comes: for all that a chapter needs, and for what is to be seen at once.
    static constexpr Seconds Patience = 20s, ShortPatience = 3s;
    // Of those that a chapter needs, of each kind: one connection stays free for the others.
    static constexpr int AtOnce = 5;

    // From the whole path: many folders have a file of the same name.
    static QString LocalName(const QString& src);

    ~CachedFiles() override { Dispose(); }
    void Construct(AsyncResourceLoaderService& loader, FileCacheService& fileCacheService);
    void Dispose() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }

    // The local path; `src` as the content names it. Null for an empty one.
    Task<QString> Fetch(QString src, std::stop_token stop, bool isWait = true);
    // As ILoadImageFromWeb has it: Fetch tells where the files will be that don't come.
    std::shared_ptr<const void> GoOnWithout();

    // What `decode` makes of the file's bytes on a worker. A file that is gone or damaged is fetched once more, once in
    // a run: what the server itself has damaged may be on every slide.
    template <class Decode>
    Task<std::invoke_result_t<Decode, QByteArray>> Read(QString path, Decode decode, std::stop_token stop)
    {
        if (_late.contains(path) && !_unwritten.contains(path))
            co_await FetchLate(path, stop);
        if (const auto* bytes = _unwritten.object(path))
            co_return co_await OnWorker([bytes = *bytes, decode] { return decode(bytes); }, stop);
        const auto read = [&](const QString& from) {
            return OnWorker([from, decode] { return decode(ReadFile(from)); }, stop);
        };
        const auto first = read(path);
        co_await Settled(first);
        if (!first.IsFailed() || stop.stop_requested() || !_fetchedAnew.insert(path).second)
            co_return first.Result();
        const auto src = _fileCacheService->RemoveFile(path);
        if (!src)
            co_return first.Result();
        Log::Warning("Damaged, fetched once more: " + *src);
        const auto again = co_await Fetch(*src, stop);
        co_return co_await read(again);
    }

private:
    struct LateFile
    {
        QString src;
        std::optional<Task<QString>> download;
    };

    Task<QString> FetchFromServer(QString src, std::stop_token stop, bool isWait);
    Task<QString> Download(QString src, std::stop_token stop, bool isWait);
    // False when one has waited long enough. The download goes on.
    static Task<bool> IsDoneWithin(Task<QString> download, Seconds patience, WaitInVain& wait, std::stop_token stop);
    static QString Kind(const QString& path) { return QFileInfo(path).suffix(); }
    WaitInVain& WaitFor(const QString& path) { return _waits[Kind(path)]; }
    void BeginToWait();
    Task<> FetchLate(QString path, std::stop_token stop);
    QString GetPath(const QString& src) const { return _fileCacheService->GetCacheFolderPath() + '/' + LocalName(src); }

    AsyncResourceLoaderService* _loader = nullptr;
    FileCacheService* _fileCacheService = nullptr;
    std::set<QString> _fetchedAnew;
    std::weak_ptr<const void> _goesOnWithout;
    std::map<QString, LateFile> _late; // by path
    // The files for which the disk had no room, by path; in kilobytes.
    QCache<QString, QByteArray> _unwritten{128 * 1024};
    // By kind: there may be music while no picture comes.
    std::map<QString, WaitInVain> _waits;
    std::map<QString, int> _placesTaken;
    Underway _fetching;
    std::stop_source _life;
};

} // namespace Code
