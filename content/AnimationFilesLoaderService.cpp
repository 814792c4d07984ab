/*
 * Brings animations as archives, unpacks each into a cache folder of its own and hands out the
 * paths of the files inside. A request takes the known folder if there is one; otherwise Fetch
 * loads, unpacks and records it. FolderOf names the folder before it is there and leaves the
 * download to whoever needs it. Replace swaps in a corrected archive, and FetchAnew discards a
 * folder that proved unusable. Both ways of fetching share the count of damaged archives, which
 * limits the attempts for one source.
 */
#include "content/AnimationFilesLoaderService.h"

#include "platform/Archive.h"
#include "platform/skeleton/SkeletonReader.h"

#include <QDir>

namespace Code {

namespace {

// The lists of names are compared first, so an added or missing file counts as a difference even
// when the common ones are equal.
bool AreSameFiles(const QString& one, const QString& other)
{
    const auto names = QDir(one).entryList(QDir::Files);
    return names == QDir(other).entryList(QDir::Files) && std::ranges::all_of(names, [&](const QString& name) {
        return ReadFile(one + '/' + name) == ReadFile(other + '/' + name);
    });
}

} // namespace

void AnimationFilesLoaderService::Construct(AsyncResourceLoaderService& loader, FileCacheService& fileCacheService,
    CachedFiles& files, FileCorrections& corrections)
{
    _corrections = &corrections;
    _loader = &loader;
    _fileCacheService = &fileCacheService;
    _files = &files;
    // The cache reports other files too; the ending tells which folders hold unpacked animations.
    _forgotten = fileCacheService.Forgotten.Subscribe([this](const QString& src, const QString& folder) {
        if (folder.endsWith(CachedFiles::Unpacked))
            Expect(folder, src, true);
    });
}

QString AnimationFilesLoaderService::FolderOf(const QString& src)
{
    if (src.isEmpty())
        return {};
    // Without a known folder the caller gets a path at which nothing may exist yet, and has to
    // await it before reading.
    if (const auto known = FindKnown(src))
        return *known;
    const auto folder = GetFolder(src);
    Expect(folder, src);
    return folder;
}

QString AnimationFilesLoaderService::GetFolder(const QString& src) const
{
    return _fileCacheService->GetCacheFolderPath() + '/' + CachedFiles::LocalName(src) + CachedFiles::Unpacked;
}

void AnimationFilesLoaderService::Expect(const QString& folder, const QString& src, bool isGivenUp)
{
    // The download runs for as long as _files lives, not for as long as the one who asked for the
    // folder first.
    const auto bring = [this, src]() -> Task<> { co_await DownloadAnimationFiles(src, _files->Life(), {}); };
    _files->Expect(folder, bring, isGivenUp);
}

Task<QString> AnimationFilesLoaderService::DownloadAnimationFiles(QString src, std::stop_token stop, Progress)
{
    co_await _downloads.UntilEnded(src, stop);
    // Looked up after the wait, because the download that has just ended may have stored the
    // folder, and a second one would be needless.
    if (const auto known = FindKnown(src))
        co_return *known;
    co_return co_await _downloads.Begin(src, Fetch(src, stop));
}

std::optional<QString> AnimationFilesLoaderService::FindKnown(const QString& src)
{
    const auto folder = _fileCacheService->GetOfStorage(src);
    // An entry whose folder has gone from the disk counts as unknown, so that it is downloaded
    // again.
    if (!folder || !QDir(*folder).exists())
        return {};
    _corrections->LookAfter({src, *folder, ContentBudget::Download,
        [this, folder = *folder](QByteArray bytes) { return Replace(folder, std::move(bytes)); }});
    return folder;
}

Task<QString> AnimationFilesLoaderService::Fetch(QString src, std::stop_token stop)
{
    const auto folder = GetFolder(src);
    // The count outlasts the call: once it has reached MostAttempts, later requests skip the loop
    // and throw at once. The reference stays valid across the waits, as a std::map doesn't move
    // its elements.
    for (int& damaged = _damaged[src]; damaged < MostAttempts; ++damaged) {
        // An archive that came but couldn't be written is used before the network is asked. take()
        // hands over its ownership, hence the unique_ptr.
        const std::unique_ptr<LoadedFile> unwritten(_unwritten.take(src));
        const auto file = unwritten ? *unwritten : co_await Load(src, stop);
        if (file.Bytes.isNull())
            co_return {};
        const auto unpacking = Unpack(file.Bytes, folder);
        co_await Settled(unpacking);
        try {
            // Throws here if the unpacking failed, inside the try, so nothing is recorded for a
            // folder that isn't complete.
            unpacking.Result();
            _corrections->Remember(src, folder, file.Mark);
            Forget(_fileCacheService->AddToStorage(src, folder));
            co_return folder;
        } catch (const WriteError&) { // the next request tries to write it again, and there may be room
            // The cost is in kilobytes: an archive of 3 MiB takes 3072 of the 65536. QCache
            // deletes one that is larger than the whole limit at once, and it is then downloaded
            // again.
            _unwritten.insert(src, new LoadedFile(file), file.Bytes.size() / 1024);
            throw;
        } catch (const ArchiveError& error) {
            Log::Error(QString("%1 is damaged: %2").arg(src, error.what()));
        }
    }
    throw ArchiveError((src + " is damaged at the server").toStdString());
}

Task<LoadedFile> AnimationFilesLoaderService::Load(QString src, std::stop_token stop)
{
    return _loader->LoadFileAsync(src, stop, true, ContentBudget::Download, false);
}

// An archive without an animation in it is refused, and nothing of it stays on the disk.
Task<> AnimationFilesLoaderService::Unpack(QByteArray bytes, QString folder)
{
    const auto archive = folder + ".zip";
    // Removes the archive however the unpacking ends, also after an exception.
    const auto end = qScopeGuard([archive] { QFile::remove(archive); });
    co_await OnWorker([archive, bytes] { WriteFile(archive, bytes); });
    co_await UnpackArchive(archive, folder);
    co_await OnWorker([folder] {
        if (FindFiles(folder))
            return;
        QDir(folder).removeRecursively();
        throw ArchiveError("there is no animation in it");
    });
}

// The old files stay until the new ones have proved readable. The folders change places between two frames, while a
// worker may just be reading: whoever waits for it sees afterwards that EditionOf has changed, and reads again.
Task<bool> AnimationFilesLoaderService::Replace(QString folder, QByteArray bytes) const
{
    const auto newer = folder + ".new", older = folder + ".old";
    const auto end =
        qScopeGuard([=] { RunOnWorker([=] { QDir(newer).removeRecursively(), QDir(older).removeRecursively(); }); });
    DeviceRoom::Shared().Expect(newer, folder);
    co_await Unpack(std::move(bytes), newer);
    const bool isNew = co_await OnWorker([=] {
        // Unpack has thrown already if a file is missing, so there is a value. The skeleton is
        // read just to let it fail here, while the old folder is still untouched.
        const auto files = FindFiles(newer).value();
        ReadSkeleton(ReadFile(files.Json), ReadFile(files.Atlas), {});
        // A folder left over under this name would stand in the way of the rename below.
        QDir(older).removeRecursively();
        return !AreSameFiles(newer, folder);
    });
    if (!isNew)
        co_return false;
    QDir().rename(folder, older);
    // If the new folder can't take the place, the old one goes back, so that the animation isn't
    // lost.
    if (!QDir().rename(newer, folder)) {
        QDir().rename(older, folder);
        throw WriteError(folder);
    }
    co_return true;
}

Task<QString> AnimationFilesLoaderService::FetchAnew(QString folder)
{
    _fileCacheService->ForgetGivenUp();
    if (!_files->IsThere(folder)) {
        co_await _files->Await(folder, Life());
        co_return folder;
    }
    const auto src = _fileCacheService->RemoveFile(folder);
    if (!src)
        co_return {};
    // Has to come before the removal, since exists() adds 1 only while the folder is there. After
    // the first call one download is left; after a second the count is 2 and the request throws.
    _damaged[*src] += QDir(folder).exists();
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
        for (const auto& file : dir.entryInfoList({pattern}, QDir::Files)) // in capital or small letters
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
    // Of several json or atlas files the first one listed is taken, but the images are all passed
    // on.
    return SpineData{json.front(), atlas.front(), images};
}

} // namespace Code
