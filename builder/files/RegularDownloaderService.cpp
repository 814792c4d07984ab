/*
 * Fetches files from the server, checks them by decoding, and writes them where a job wants them.
 * Download starts several FetchFrom coroutines that take files from one shared list; Fetch then
 * either links a picture or sound made earlier, after IsSame has confirmed it, or loads and
 * converts it on a worker. Animations go their own way through FetchAnimation and are not
 * remembered. A failure of one file is logged and collected, so the others go on, while a stop is
 * passed on.
 */
#include "builder/files/RegularDownloaderService.h"

#include "builder/JobLog.h"
#include "builder/common/Explain.h"
#include "builder/common/SilenceWatch.h"
#include "content/AnimationFilesLoaderService.h"
#include "platform/Archive.h"
#include "platform/Files.h"
#include "platform/Images.h"
#include "platform/OnlyPicture.h"
#include "platform/Sound.h"
#include "platform/skeleton/SkeletonReader.h"
#include "story/stage/animated/SkeletonDataCreator.h"

#include <QBuffer>
#include <QDirIterator>
#include <QScopeGuard>

#include <filesystem>
#include <set>

namespace Code {

namespace {

void WriteInto(const QString& folder, const QString& name, const QByteArray& bytes)
{
    QDir().mkpath(folder);
    WriteFile(folder + '/' + name, bytes);
}

// Pictures and sounds are decoded even when they are stored as they came: otherwise a player would be the first to
// notice a damaged one.

QByteArray EncodePng(const QImage& image)
{
    QBuffer png;
    if (!image.save(&png, "PNG"))
        throw std::runtime_error("the picture can't be written as PNG");
    return png.data();
}

// Bundles hold pictures as WebP, though their names end in ".png".
void WritePicture(const WantedFile& file, const QByteArray& bytes)
{
    if (!ToScreen(OnlyPictureOf(bytes).profile))
        throw FileFlaw(
            "цветовой профиль картинки игра не читает (может быть, он для печати, CMYK), и цвета в ней будут "
            "другими. Сохраните её в sRGB");
    const auto image = DecodeImage(bytes);
    if (file.Kind == FileKind::PngPicture)
        return WriteInto(file.Folder, file.Name, EncodePng(image));
    const bool isTooLarge = file.MaxSize > 0 && std::max(image.width(), image.height()) > file.MaxSize;
    const auto smaller = [&] {
        return image.scaled(file.MaxSize, file.MaxSize, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    };
    // WebP files begin with "RIFF", and decoding has succeeded by now, so such a picture is stored
    // byte for byte unless it must shrink. With MaxSize 1024, one of 2048 by 1000 becomes 1024 by
    // 500 and is encoded anew; MaxSize 0 means no limit.
    const bool isReady = bytes.startsWith("RIFF") && !isTooLarge;
    WriteInto(file.Folder, file.Name, isReady ? bytes : EncodeWebp(isTooLarge ? smaller() : image));
}

void WriteSound(const WantedFile& file, const QByteArray& bytes)
{
    CheckSound(bytes, file.Name);
    WriteInto(file.Folder, file.Name, bytes);
}

// False between different disks, too.
bool Link(const QString& file, const QString& link)
{
    std::error_code error;
    std::filesystem::create_hard_link(file.toStdU16String(), link.toStdU16String(), error);
    return !error;
}

// Some archives have their files in a folder "export": they are moved out of it first.
SpineData FindAnimation(const QString& folder)
{
    QDir dir(folder);
    for (const auto& file : QDir(folder + "/export").entryList(QDir::Files))
        dir.rename("export/" + file, file);
    if (const auto files = AnimationFilesLoaderService::FindFiles(folder))
        return *files;
    for (QDirIterator all(folder, QDir::Dirs | QDir::NoDotAndDotDot, QDirIterator::Subdirectories); all.hasNext();)
        if (const auto inner = all.next(); AnimationFilesLoaderService::FindFiles(inner))
            throw FileFlaw("файлы анимации лежат в архиве в папке «" + dir.relativeFilePath(inner) +
                           "», и игра их не найдёт. Запакуйте их без папки");
    throw FileFlaw("это не анимация: в архиве нужны .json, .txt и .png");
}

// Keeps only the files that the game reads, whatever else was in the archive, and writes a description that names
// them.
void KeepAnimation(const QString& folder, const QString& name)
{
    auto files = FindAnimation(folder);
    for (const auto& path : {files.Json, files.Atlas})
        if (QFileInfo(path).size() > ContentBudget::Media)
            throw FileFlaw("слишком велик для игры: " + path.section('/', -1));
    if (!SkeletonDataCreator::Create(files))
        throw FileFlaw("анимация не читается");
    // The atlas must be read while files.Atlas is still a full path: toName below cuts it to a
    // bare name. Pictures that the atlas doesn't name as pages are dropped from the list, and so
    // deleted with the rest.
    const auto pages = PagesOf(ReadFile(files.Atlas));
    std::erase_if(files.Images, [&](const QString& path) { return !pages.contains(QFileInfo(path).fileName()); });
    std::set<QString> kept;
    const auto toName = [&](QString& path) { kept.insert(path = path.section('/', -1)); };
    toName(files.Json), toName(files.Atlas);
    std::ranges::for_each(files.Images, toName);
    for (const auto& entry : QDir(folder).entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot))
        if (entry.isDir())
            QDir(entry.filePath()).removeRecursively();
        else if (!kept.contains(entry.fileName()))
            QFile::remove(entry.filePath());
    // Written after the clean-up, which would delete it, as its name isn't put into `kept`.
    WriteFile(folder + '/' + name + "_skeletondata.asset", Json::Write(files));
}

} // namespace

Task<std::vector<WantedFile>> RegularDownloaderService::Download(
    std::vector<WantedFile> files, int atOnce, std::stop_token token)
{
    _loader->TryAllAgain(); // somebody may have uploaded them meanwhile
    const auto job = std::make_shared<Job>(std::move(files));
    job->count = int(job->waiting.size());
    _log->Progressed(0, job->count);
    // pop_back in FetchFrom takes from the end, so this keeps the order that was asked for.
    std::ranges::reverse(job->waiting);
    std::vector<Task<>> downloads;
    // At least one, or an atOnce of 0 would return at once with nothing fetched and nothing
    // missing.
    for (int i = 0; i < std::max(1, atOnce); ++i)
        downloads.push_back(FetchFrom(job, token));
    co_await WhenAll(std::move(downloads));
    co_return job->missing;
}

Task<> RegularDownloaderService::FetchFrom(std::shared_ptr<Job> job, std::stop_token token)
{
    while (!job->waiting.empty()) {
        ThrowIfStopped(token);
        // No co_await stands between the check for an empty list and pop_back, so the coroutines
        // sharing the job don't interleave here, as long as they run on one thread.
        const auto file = job->waiting.back();
        job->waiting.pop_back();
        try {
            co_await Fetch(file, token);
            _log->Detail(file.Path());
        } catch (const Cancelled&) {
            // A stop isn't a missing file: it leaves the loop instead of being logged.
            throw;
        } catch (const std::exception& error) {
            _log->Fail(file.Path() + ": " + ExplainFile(error, file.Source));
            job->missing.push_back(file);
        }
        _log->Progressed(++job->done, job->count);
    }
}

Task<LoadedFile> RegularDownloaderService::Load(WantedFile file, std::stop_token token)
{
    const auto awaited = _silence->Await(file.Source);
    const auto most = file.Kind == FileKind::Animation ? ContentBudget::Download : ContentBudget::Media;
    // Asked for once without retries, to recognise a page in the file's place. The patient way below would take it for
    // the login page of a public network, and wait for the file.
    const auto first = co_await _loader->AskForNewer(file.Source, {}, most, token);
    if (first.IsSuccess() && QByteArrayView(first.Body).trimmed().startsWith('<'))
        throw FileFlaw("это страница или рисунок SVG. Сохраните картинку в WebP или PNG, звук в MP3");
    if (first.IsSuccess())
        co_return LoadedFile{first.Body, first.Mark};
    co_return co_await _loader->LoadFileAsync(file.Source, token, true, most, true);
}

Task<bool> RegularDownloaderService::IsSame(WantedFile file, Made made, std::stop_token token) const
{
    // Within one run of AskOnce a version confirmed once counts as current without asking again. A
    // _run of 0 means that no run is active, and then this shortcut is off.
    if (_run != 0 && made.Run == _run)
        co_return true;
    if (made.Mark.isNull())
        co_return false;
    const auto awaited = _silence->Await(file.Source);
    const auto newer = co_await _loader->AskForNewer(file.Source, made.Mark, ContentBudget::Media, token);
    // 304 is HTTP's "Not Modified". Any other answer, failures too, counts as changed, and Fetch
    // loads the file again.
    co_return newer.Code == 304;
}

Task<> RegularDownloaderService::Fetch(WantedFile file, std::stop_token token)
{
    if (file.Kind == FileKind::Animation)
        co_return co_await FetchAnimation(file, token);
    const auto target = file.Folder + '/' + file.Name;
    const std::tuple wish(file.Source, file.Kind, file.MaxSize);
    // Copied before the first co_await, since the run may end, or another begin, while this waits.
    const int run = _run;
    if (const auto made = _made.find(wish); made != _made.end()) {
        // A copy, as other downloads may replace the entry during the co_await.
        const auto before = made->second;
        if (co_await IsSame(file, before, token) && QDir().mkpath(file.Folder) && Link(before.Path, target))
            co_return void(_made[wish].Run = run);
    }
    const auto loaded = co_await Load(file, token);
    const auto path = _kept.filePath(QString::number(++_count));
    const auto make = [=] {
        (file.Kind == FileKind::Sound ? WriteSound : WritePicture)(file, loaded.Bytes);
        // A second name for the same file, made after the job's own: when the job moves or deletes
        // its file, the bytes stay under _kept. Where no link can be made nothing is remembered,
        // and the next wish for this file loads it again.
        return Link(target, path);
    };
    if (co_await OnWorker(make, token))
        _made.insert_or_assign(wish, Made{loaded.Mark, path, run});
}

Task<> RegularDownloaderService::FetchAnimation(WantedFile file, std::stop_token token)
{
    const auto bytes = (co_await Load(file, token)).Bytes;
    const auto target = file.Folder + '/' + file.Name, archive = target + ".zip";
    // Removes the archive and the folder on each way out before the dismissal below, so a failed
    // or stopped animation leaves nothing half unpacked.
    auto spoilt = qScopeGuard([=] { QFile::remove(archive), QDir(target).removeRecursively(); });
    co_await OnWorker([=] { WriteInto(file.Folder, file.Name + ".zip", bytes); }, token);
    co_await UnpackArchive(archive, target, token);
    co_await OnWorker([=] { QFile::remove(archive), KeepAnimation(target, file.Name); }, token);
    spoilt.dismiss();
}

} // namespace Code
