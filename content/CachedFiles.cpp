/*
 * Brings files of the content server to the device, and lets others name and await them by local
 * path before they have come. What is named but not there stands in `_late` with a function that
 * brings it. Readers wait for it through Await, while a few BringRest loops work through the queue
 * `_next`; both go through Bring, which joins an attempt that is already under way. When the disk
 * refuses a file, its bytes stay in `_unwritten` for as long as memory allows, and its path stays
 * in `_late` to be fetched again.
 */
#include "content/CachedFiles.h"

#include "content/Films.h"
#include "platform/Images.h"
#include "platform/SettledWithin.h"
#include "platform/Sound.h"

#include <QCryptographicHash>
#include <QScopeGuard>

namespace Code {

namespace {

// Throws for what the game can't show or play.
void CheckMedia(const QByteArray& bytes)
{
    try {
        DecodeImage(bytes, [](QSize) { return QSize(1, 1); });
    } catch (const NoRoomError&) {
        // Too little memory says nothing about the bytes, so they aren't tried as a sound.
        throw;
    } catch (const ImageError&) {
        OpenSound(bytes, {});
    }
}

bool ReplaceMedia(const QString& path, const QByteArray& bytes)
{
    // The sizes are compared first, which spares reading the old file when they differ. False
    // means that nothing has changed.
    if (QFile old(path); old.open(QFile::ReadOnly) && old.size() == bytes.size() && old.readAll() == bytes)
        return false;
    // This has to come before writing: a damaged replacement throws here and leaves the old file
    // as it is.
    CheckMedia(bytes);
    DeviceRoom::Shared().WriteDownload(path, bytes);
    return true;
}

} // namespace

QString CachedFiles::LocalName(const QString& src)
{
    const auto hash = QCryptographicHash::hash(src.toUtf8(), QCryptographicHash::Sha1).toHex();
    // "a/b.png" becomes 40 hex digits and ".png". Without a suffix the name ends with the dot.
    return hash + '.' + QFileInfo(src).suffix();
}

void CachedFiles::Construct(
    AsyncResourceLoaderService& loader, FileCacheService& fileCacheService, FileCorrections& corrections)
{
    _corrections = &corrections;
    _loader = &loader;
    _fileCacheService = &fileCacheService;
    _subscriptions += fileCacheService.Cleared.Subscribe([this] { _next.clear(); }); // whoever needs one asks for it
    // A file that was given up is expected again, but marked so that BringAll passes over it.
    // Unpacked archives are left out, as ExpectFile could only fetch a single file to their path.
    _subscriptions += fileCacheService.Forgotten.Subscribe([this](const QString& src, const QString& path) {
        if (!path.endsWith(Unpacked))
            ExpectFile(path, src, true);
    });
}

Task<QString> CachedFiles::Fetch(QString src, std::stop_token stop, bool isWait)
{
    return Fetch(std::move(src), std::move(stop), isWait, true);
}

Task<QString> CachedFiles::Fetch(QString src, std::stop_token stop, bool isWait, bool isTold)
{
    // Another fetch of the same file may be under way. Only after it has ended do the checks below
    // tell whether this one is still needed.
    co_await _fetching.UntilEnded(src, stop);
    if (const auto known = FindKnown(src))
        co_return *known;
    if (const auto path = GetPath(src); _unwritten.contains(path))
        co_return path;
    co_return co_await _fetching.Begin(src, Download(src, stop, isWait, isTold));
}

Task<QString> CachedFiles::Download(QString src, std::stop_token stop, bool isWait, bool isTold)
{
    const auto load = [&] { return _loader->LoadFileAsync(src, stop, isWait, ContentBudget::Media, isTold); };
    auto file = co_await load();
    if (!file.Bytes.isNull() && !BeginsLikeMedia(file.Bytes))
        file = co_await load(); // it may have been spoiled on its way
    const auto& [bytes, mark] = file;
    if (bytes.isNull())
        co_return {};
    const auto path = GetPath(src);
    if (!BeginsLikeMedia(bytes)) {
        Log::Warning("At the server it is no picture and no sound: " + src);
        // This array is empty but not null. So IsThere holds, and Read hands the empty bytes to
        // the decoder instead of opening a file that was never written.
        _unwritten.insert(path, new QByteArray(""), 0); // in this run the game does without it
        ExpectFile(path, src);
        co_return path;
    }
    const auto writing = OnWorker([path, bytes = bytes] { DeviceRoom::Shared().WriteDownload(path, bytes); });
    co_await Settled(writing);
    // Successes and failures both count, since HasRoom decides from them whether the queue goes
    // on.
    _room.Note(bytes.size(), !writing.IsFailed());
    if (writing.IsFailed()) {
        Log::Warning("The device has no room for " + src);
        // The cost is in kilobytes, with a limit of 64 * 1024. A file of more than 64 MB is
        // dropped at once, and its path then counts as not there.
        _unwritten.insert(path, new QByteArray(bytes), bytes.size() / 1024);
        ExpectFile(path, src); // to be fetched again once others have taken its place in memory
    } else {
        Forget(_fileCacheService->AddToStorage(src, path)); // the picture needn't wait for the manifest
        _corrections->Remember(src, path, mark);
        _late.erase(path);
        BringNext();
    }
    co_return path;
}

std::optional<QString> CachedFiles::FindKnown(const QString& src)
{
    const auto path = _fileCacheService->GetOfStorage(src);
    // Each time a known file is looked up, the corrections also get the means to replace it on the
    // device.
    if (path)
        _corrections->LookAfter({src, *path, ContentBudget::Media,
            [path = *path](QByteArray bytes) { return OnWorker([=] { return ReplaceMedia(path, bytes); }); }});
    return path;
}

QString CachedFiles::PathOf(const QString& src)
{
    if (src.trimmed().isEmpty())
        return {};
    if (const auto known = FindKnown(src))
        return *known;
    const auto path = GetPath(src);
    ExpectFile(path, src);
    return path;
}

void CachedFiles::ExpectFile(const QString& path, const QString& src, bool isGivenUp)
{
    // The fetch runs until this object is disposed of, not until some reader stops, since others
    // may be waiting for the same file.
    Expect(path, [this, src]() -> Task<> { co_await Fetch(src, Life(), true, false); }, isGivenUp);
}

void CachedFiles::Expect(const QString& path, std::function<Task<>()> bring, bool isGivenUp)
{
    // An entry that exists stays as it is, with its pause, its running tasks and its marks,
    // however often the file is named.
    _late.try_emplace(path, LateFile{std::move(bring), isGivenUp});
}

bool CachedFiles::FetchAnew(const QString& path)
{
    // Files that were given up move to `_late` first. Such a file isn't damaged, so the next check
    // lets it be fetched again without using up its one attempt.
    _fileCacheService->ForgetGivenUp();
    if (!IsThere(path))
        return true;
    if (QFile::exists(path) && !_fetchedAnew.insert(path).second)
        return false;
    const auto src = _fileCacheService->RemoveFile(path);
    if (!src)
        return false;
    Log::Warning("Damaged, fetched once more: " + *src);
    ExpectFile(path, *src);
    return true;
}

Task<> CachedFiles::Await(QString path, std::stop_token stop)
{
    if (IsThere(path))
        co_return;
    const auto coming = Bring(path);
    co_await Within(WaitFor(path, coming), stop);
    // The patience ran out before the file came. The download goes on, and a later reader may find
    // the file there.
    if (!coming.IsDone())
        throw DownloadError("it hasn't come yet");
    coming.Result();
}

void CachedFiles::Want(const std::vector<QString>& paths)
{
    for (const auto& path : paths)
        if (!IsThere(path))
            Forget(WaitFor(path, Bring(path)));
}

Task<> CachedFiles::WaitFor(const QString& path, Task<> coming)
{
    const auto late = _late.find(path);
    // Once the patience has run out, later readers don't wait again until the file has come.
    if (late == _late.end() || late->second.IsGap)
        return Finished();
    auto& waiting = late->second.Waiting;
    // All readers share one wait, which began with the first: who comes after 2 of the 3 seconds
    // waits only 1 more.
    if (!waiting || waiting->IsDone())
        waiting = BeGapAfterPatience(path, std::move(coming));
    return *waiting;
}

Task<> CachedFiles::BeGapAfterPatience(QString path, Task<> coming)
{
    co_await SettledWithin(Patience, coming);
    // It is looked up anew, because the entry is erased when the file comes during the wait.
    if (const auto late = _late.find(path); late != _late.end())
        late->second.IsGap |= !coming.IsDone();
}

Task<> CachedFiles::Bring(const QString& path)
{
    // A copy, since the entry may be erased while Come runs. The path must be in `_late`, or at()
    // throws; callers check IsThere first.
    const auto known = _late.at(path);
    if (known.Coming && !known.Coming->IsDone())
        return *known.Coming;
    const auto coming = Come(path, known.Bring);
    if (const auto late = _late.find(path); late != _late.end())
        late->second.Coming = coming;
    return coming;
}

Task<> CachedFiles::Come(QString path, std::function<Task<>()> bring)
{
    try {
        co_await bring();
    } catch (const DownloadError& error) {
        if (const auto late = _late.find(path); late != _late.end())
            late->second.IsMissing |= error.IsInVain;
        throw;
    }
    // A file that is only in memory keeps its entry, so that it can be brought again once it has
    // been pushed out.
    if (!_unwritten.contains(path))
        _late.erase(path);
}

void CachedFiles::BringAll(const std::vector<QString>& first, size_t needed)
{
    _corrections->AskFirst(first);
    _next.assign(first.begin(), first.end());
    // A path may now stand in the queue twice. That does no harm: BringRest skips it once the file
    // is there.
    for (const auto& [path, late] : _late)
        if (!late.IsGivenUp)
            _next.push_back(path);
    _needed = needed;
    _room = {};
    BringNext();
}

void CachedFiles::BringNoMore()
{
    _next.clear();
    for (auto& [path, late] : _late)
        late.IsGivenUp = true;
}

void CachedFiles::BringAhead(const std::vector<QString>& paths)
{
    _next.insert(_next.begin(), paths.begin(), paths.end());
    // The count covers just the paths put in front, so these come even when the device has no
    // room.
    _needed = paths.size();
    BringNext();
}

void CachedFiles::BringNext()
{
    // BringRest raises `_bringing` before its first wait; without that this loop wouldn't stop at
    // AtOnce.
    while (_bringing < AtOnce && MayBringNext())
        Forget(BringRest());
}

Task<> CachedFiles::BringRest()
{
    ++_bringing;
    const auto end = qScopeGuard([this] { --_bringing; });
    while (MayBringNext()) {
        const auto path = _next.front();
        _next.pop_front();
        // The count is unsigned, so at 0 nothing may be taken from it.
        _needed -= std::min<size_t>(_needed, 1);
        if (IsThere(path))
            continue;
        // Settled keeps a failed download from ending the loop; the file gets another turn through
        // BringLater.
        co_await Settled(Bring(path));
        if (!IsThere(path))
            Forget(BringLater(path));
    }
}

Task<> CachedFiles::BringLater(QString path)
{
    auto& pause = _late.at(path).Pause;
    // The pauses are 10, 20, 40 seconds and so on. They are kept in the entry, so they begin anew
    // once the file has come and is expected again.
    co_await DelayRealtime(std::exchange(pause, 2 * pause));
    _next.push_back(path);
    BringNext();
}

Task<> CachedFiles::AwaitMany(std::vector<QString> paths, Progress progress, std::stop_token stop)
{
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    std::ranges::sort(paths);
    // Each file counts once, or the share in the progress would be wrong. With 2 of 8 missing it
    // is 0.75.
    paths.erase(std::unique(paths.begin(), paths.end()), paths.end());
    const auto areEnoughThere = [&, all = paths.size(), lastCame = now()]() mutable {
        if (std::erase_if(paths, [this](const QString& path) { return IsThere(path); }) > 0) {
            lastCame = now();
            Report(progress, 1 - float(paths.size()) / float(all));
        }
        // With 10 files missing it waits up to 8 seconds for the next one, with 1 missing only
        // 3.5. Each arrival starts the time anew.
        return paths.empty() || now() - lastCame > Patience + 0.5s * paths.size();
    };
    co_await WaitUntil(areEnoughThere, stop);
    for (const auto& path : paths)
        Log::Warning("It goes on without " + path);
}

} // namespace Code
