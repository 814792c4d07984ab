#pragma once

#include "content/AsyncResourceLoaderService.h"
#include "content/FileCacheService.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

#include <set>

namespace Code {

// Files of the content server that stay on the device once they were fetched.
class CachedFiles
{
public:
    // From the whole path: many folders have a file of the same name.
    static QString LocalName(const QString& src);

    void Construct(AsyncResourceLoaderService& loader, FileCacheService& fileCacheService);

    // The local path; `src` as the content names it. Null for an empty one.
    Task<QString> Fetch(QString src, std::stop_token stop, bool isWait = true);

    // What `decode` makes of the file's bytes on a worker. A file that is gone or damaged is fetched once more, once in
    // a run: what the server itself has damaged may be on every slide.
    template <class Decode>
    Task<std::invoke_result_t<Decode, QByteArray>> Read(QString path, Decode decode, std::stop_token stop)
    {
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
        Log::Warning("[CachedFiles] Damaged, fetched once more: " + *src);
        const auto again = co_await Fetch(*src, stop);
        co_return co_await read(again);
    }

private:
    AsyncResourceLoaderService* _loader = nullptr;
    FileCacheService* _fileCacheService = nullptr;
    std::set<QString> _fetchedAnew;
};

} // namespace Code
