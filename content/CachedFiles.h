#pragma once

#include "content/AsyncResourceLoaderService.h"
#include "content/FileCacheService.h"
#include "content/FileCorrections.h"
#include "content/RoomSeen.h"
#include "content/Underway.h"
#include "platform/Container.h"
#include "platform/DeviceRoom.h"
#include "platform/FileBytes.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/IsEnding.h"
#include "platform/Log.h"
#include "platform/Progress.h"

#include <QCache>
#include <QFileInfo>

#include <deque>
#include <set>

namespace Code {

// Files of the content server that stay on the device once they were fetched. The path of each is known before the file
// has come. Whoever reads it there has it fetched at once; all others that were named come sooner or later.
class CachedFiles : public IDisposable
{
public:
    // How long readers wait for a file that hasn't come. They wait only once; then they do without it until it
    // IsThere.
    static constexpr Seconds Patience = 3s;
    // How many files come at once that nobody waits for: one connection stays free for the others.
    static constexpr int AtOnce = 5;

    // The file's name on the device. It is made of the whole path, since many folders have files of the same name.
    static QString LocalName(const QString& src);
    // Where an archive lies once it is unpacked, as its name ends.
    static constexpr auto Unpacked = ".files";

    ~CachedFiles() override { Dispose(); }
    void Construct(
        AsyncResourceLoaderService& loader, FileCacheService& fileCacheService, FileCorrections& corrections);
    void Dispose() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }

    // The local path, once the file is there; `src` as the content names it. Null for an empty one.
    Task<QString> Fetch(QString src, std::stop_token stop, bool isWait = true);

    // The path that Fetch would give, at once: the file itself may come later.
    QString PathOf(const QString& src);
    bool IsThere(const QString& path) const { return !_late.contains(path) || _unwritten.contains(path); }
    // The server has none. It is asked again from time to time: somebody may upload it.
    bool IsMissing(const QString& path) const
    {
        const auto late = _late.find(path);
        return late != _late.end() && late->second.IsMissing;
    }
    // Announces something that is no single file, such as an unpacked archive: `bring` fetches it to `path`. It comes
    // in its turn, like the files. What was given up comes only for whoever wants it.
    void Expect(const QString& path, std::function<Task<>()> bring, bool isGivenUp = false);
    // Fails when it doesn't come in time.
    Task<> Await(QString path, std::stop_token stop);
    // Fetches these files now. The time for which readers wait begins for all of them at once.
    void Want(const std::vector<QString>& paths);

    // From now on everything comes that was named and isn't there yet, the given files first. The player hears nothing
    // of troubles with it. Once the device has no room for another, only the first `needed` still come.
    void BringAll(const std::vector<QString>& first, size_t needed);
    // What hasn't come by now comes only for whoever wants it, like what was given up.
    void BringNoMore();
    bool HasRoom() const { return _room.IsThere(); }
    // Also without room: they are needed soon.
    void BringAhead(const std::vector<QString>& paths);
    bool AreComing() const { return _bringing > 0; }
    // Ends also when none has come for a while: the fewer are missing, the sooner it goes on without them.
    Task<> AwaitMany(std::vector<QString> paths, Progress progress, std::stop_token stop);

    // What `decode` makes of the file on a worker. A file that is gone or damaged is fetched once more, but
    // only once in a run: one that is damaged at the server may be on every slide. When reading fails because the game
    // ends, the file isn't taken for damaged.
    template <class Decode>
    Task<std::invoke_result_t<Decode, FileBytes>> Read(QString path, Decode decode, std::stop_token stop)
    {
        const auto read = [&] {
            const auto* unwritten = _unwritten.object(path);
            return OnWorker(
                [path, decode, bytes = unwritten ? *unwritten : QByteArray()] {
                    if (bytes.isNull())
                        DeviceRoom::Shared().Open(path);
                    return decode(bytes.isNull() ? FileBytes::Of(path) : FileBytes(bytes));
                },
                stop);
        };
        co_await Await(path, stop);
        const auto first = read();
        co_await Settled(first);
        if (!first.IsFailed() || stop.stop_requested() || IsEnding() || !FetchAnew(path))
            co_return first.Result();
        co_await Await(path, stop);
        co_return co_await read();
    }

    // For whoever can't read a file. False when it is damaged and has been fetched once more in this run.
    bool FetchAnew(const QString& path);

private:
    struct LateFile
    {
        std::function<Task<>()> Bring;
        bool IsGivenUp = false; // it was here, or its chapter was left
        std::optional<Task<>> Coming{}, Waiting{};
        bool IsGap = false; // it was waited for long enough
        bool IsMissing = false;
        Seconds Pause = 10s;
    };

    Task<QString> Fetch(QString src, std::stop_token stop, bool isWait, bool isTold);
    Task<QString> Download(QString src, std::stop_token stop, bool isWait, bool isTold);
    // The path of a file that the device has from now or from earlier.
    std::optional<QString> FindKnown(const QString& src);
    void ExpectFile(const QString& path, const QString& src, bool isGivenUp = false);
    Task<> Bring(const QString& path);
    Task<> WaitFor(const QString& path, Task<> coming);
    Task<> BeGapAfterPatience(QString path, Task<> coming);
    Task<> Come(QString path, std::function<Task<>()> bring);
    void BringNext();
    bool MayBringNext() const { return !_next.empty() && (HasRoom() || _needed > 0); }
    Task<> BringRest();
    Task<> BringLater(QString path);
    QString GetPath(const QString& src) const { return _fileCacheService->GetCacheFolderPath() + '/' + LocalName(src); }

    AsyncResourceLoaderService* _loader = nullptr;
    FileCacheService* _fileCacheService = nullptr;
    FileCorrections* _corrections = nullptr;
    std::set<QString> _fetchedAnew;
    std::map<QString, LateFile> _late; // by path
    std::deque<QString> _next;         // of these, by path
    size_t _needed = 0;                // so many of the next ones come also without room
    RoomSeen _room;
    int _bringing = 0;
    // The files for which the disk had no room, by path; in kilobytes.
    QCache<QString, QByteArray> _unwritten{64 * 1024};
    Underway _fetching;
    Subscriptions _subscriptions;
    std::stop_source _life;
};

} // namespace Code
