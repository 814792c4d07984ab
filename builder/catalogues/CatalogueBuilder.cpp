/*
 * Builds catalogues of items such as posters or outfits, publishes them, and tells what players
 * don't have yet. Build downloads the items' files into a folder beside the catalogue's own, adds
 * records, notes and catalogue there, and moves everything into place at the end. Publish and
 * Build lock the same place and begin by settling what an interrupted run left, so both work on a
 * whole catalogue. Numbers from the build order, kept for each bundle, let TellOld and the
 * translations' upkeep judge which of two versions is newer.
 */
#include "builder/catalogues/CatalogueBuilder.h"

#include "builder/JobLog.h"
#include "builder/catalogues/CataloguePublisher.h"
#include "builder/catalogues/KeepTranslations.h"
#include "builder/catalogues/PublishedCatalogue.h"
#include "builder/checks/TranslationChecks.h"
#include "builder/common/DownloadParam.h"
#include "builder/common/EndPublication.h"
#include "builder/common/Explain.h"
#include "builder/common/ReadNotes.h"
#include "builder/common/Strays.h"
#include "builder/common/TakeLock.h"
#include "builder/common/Workplace.h"
#include "builder/files/RegularDownloaderService.h"
#include "builder/manifests/BuildOrder.h"
#include "builder/manifests/Delivery.h"
#include "core/StringUtils.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDirIterator>

#include <filesystem>
#include <set>

namespace Code {

namespace {

constexpr int MostNames = 20; // in a line of the log; there may be hundreds of outfits

// The name of a bundle contains a hash of the present time, so that no device takes an older bundle, which it has
// kept, for the new one.
BundleInfo GetBundleInfo(const QString& address)
{
    const auto now = QDateTime::currentDateTimeUtc().toString(Qt::ISODateWithMs);
    const QString hash = QCryptographicHash::hash((address + now).toUtf8(), QCryptographicHash::Md5).toHex();
    const auto name = address.section('/', -1);
    // The name is cut at its first dot and put in lower case: "Posters/5/Info.v2.json" becomes
    // "info_", the hash and ".bundle".
    return {name, address, (name.section('.', 0, 0) + '_' + hash + ".bundle").toLower(), hash};
}

// Returns whether the catalogue had the item before.
bool AddTo(CatalogueFile& catalogue, Readings& readings, const CatalogueItem& item, const Reading& reading)
{
    const auto add = [&](const QString& list, const QString& key, const QString& address) {
        const auto bundle = GetBundleInfo(address);
        readings.Entries.insert_or_assign(bundle.BundleName, reading);
        // `insert_or_assign` reports true for a new key, so the negation means that an entry was
        // replaced.
        return !catalogue[list].insert_or_assign(key, bundle).second;
    };
    // Files are listed under their own address, which lets items share them. Only the record,
    // listed under the item's id, decides what AddTo returns.
    for (const auto& file : item.Files())
        add("Assets", item.AddressOf(file), item.AddressOf(file));
    const auto& kind = item.Kind();
    return add(kind.List, QString::number(item.Id()),
        CatalogueAddress(kind.Group, UPath::Combine(item.Folder(), item.RecordName())));
}

QString AsideOf(const QString& place)
{
    return place + ".new";
}

// A run writes its files into a temporary folder, the catalogue last. When that is there, all of them are moved into
// place, even if the tool was stopped in between; otherwise they are deleted.
void TakeOver(const QString& place, const QString& catalogue)
{
    const auto aside = AsideOf(place);
    if (QFile::exists(aside + '/' + catalogue)) {
        const auto move = [&](const QString& path) {
            // With the place "out/Menu", the file "out/Menu.new/a/b.png" goes to
            // "out/Menu/a/b.png".
            const auto target = place + path.mid(aside.size());
            QDir().mkpath(QFileInfo(target).path());
            // Unlike QFile::rename, this replaces a file that is already there.
            std::filesystem::rename(path.toStdU16String(), target.toStdU16String());
        };
        // The paths are gathered first, so that the folder isn't changed while it is being walked
        // through.
        QStringList files;
        for (QDirIterator all(aside, QDir::Files, QDirIterator::Subdirectories); all.hasNext();)
            files += all.next();
        // The catalogue goes last. If the tool stops halfway, it is still in the temporary folder,
        // and the next call moves the rest.
        files.removeOne(aside + '/' + catalogue);
        std::ranges::for_each(files, move);
        move(aside + '/' + catalogue);
    }
    QDir(aside).removeRecursively();
}

} // namespace

void CatalogueBuilder::Construct(const Workplace& workplace, const BuildOrder& order,
    RegularDownloaderService& downloader, const Deliveries& deliveries, CataloguePublisher& publisher, JobLog& log)
{
    _deliveries = &deliveries;
    _order = &order;
    _workplace = &workplace;
    _downloader = &downloader;
    _publisher = &publisher;
    _log = &log;
}

QString CatalogueBuilder::PathOf(const CatalogueGroup& group) const
{
    return _workplace->OutputFolder() + '/' + group.Folder;
}

CatalogueFile CatalogueBuilder::ReadOwn(const CatalogueGroup& group) const
{
    auto catalogue = ReadNotes<CatalogueFile>(PathOf(group) + '/' + group.File, *_log);
    DropStrays(catalogue, group);
    // Even before the first build each list of the group exists, if only empty, so that it can be
    // looked up without a check.
    for (const auto& list : group.Lists)
        catalogue.try_emplace(list);
    return catalogue;
}

Task<std::vector<WantedFile>> CatalogueBuilder::Download(
    const std::vector<CatalogueItem>& items, QString aside, std::stop_token token)
{
    std::vector<WantedFile> files;
    std::set<QString> paths; // outfits of one person share pictures
    for (const auto& item : items)
        for (auto file : item.Files()) {
            file.Folder = aside + '/' + file.Folder;
            // The problem is tested first. An item that won't be built thus doesn't claim a shared
            // path, and another item that needs the same file still gets it.
            if (item.Problem.isEmpty() && paths.insert(file.Folder + '/' + file.Name).second)
                files.push_back(std::move(file));
        }
    return _downloader->Download(std::move(files), DownloadParam().SlicedCharacterDownloadSpeed, token);
}

Task<QStringList> CatalogueBuilder::Build(CatalogueGroup group, std::vector<CatalogueItem> items, std::stop_token token)
{
    const auto place = PathOf(group), aside = AsideOf(place);
    // Held until the end, because the temporary folder has a fixed name and two runs would mix
    // their files in it.
    const auto lock = TakeLock(place);
    const auto takeOver = [=] { TakeOver(place, group.File); };
    // Settles an earlier run before the catalogue is read and before new downloads go into the
    // same folder.
    co_await OnWorker(takeOver, token);
    auto catalogue = ReadOwn(group);
    const auto missing = co_await Download(items, aside, token);
    // Drawn after the downloads, so that it marks the end of reading as `Begun` marks its start.
    const auto ended = co_await _order->NextAfterPublished(ListPathOf(group), token);

    const PublishedCatalogue published(_workplace->Published(), group);
    const auto whenPublished = _order->Published(ListPathOf(group));
    // A copy that AddTo extends with each item; `whenPublished` stays as it is for comparison.
    auto whenMade = _order->Made(ListPathOf(group));
    QStringList leftOut, hidden;
    size_t built = 0;
    std::set<QString> files;
    for (auto& item : items) {
        if (item.Name.trimmed().isEmpty())
            item.Name = QString("id %1").arg(item.Id());
        for (const auto& remark : item.Remarks)
            _log->Remark(QString("%1: %2").arg(item.Name, remark));
        auto problem = item.Problem;
        // The loop runs over a copy, as LeaveOut is called on the item meanwhile. Missing files
        // are matched by source, so one that several items share counts for each of them. The
        // first needed file that is missing becomes the problem, and the item's other files are
        // then passed over.
        for (const auto& file : std::vector(item.Files()))
            if (problem.isEmpty() && std::ranges::find(missing, file.Source, &WantedFile::Source) != missing.end()) {
                if (!file.IsSpare)
                    problem = "не хватает " + file.Path();
                else
                    item.LeaveOut(file), _log->Fail(item.Name + ", " + file.Path() + OnlyHiddenNeedIt);
            }
        // Spare items are only listed as not yet visible. With a problem they aren't built either,
        // but they don't enter `leftOut` and so don't make the run a failure.
        if (item.IsSpare)
            hidden += problem.isEmpty() ? item.Name : QString("%1 (%2)").arg(item.Name, problem);
        else if (!problem.isEmpty()) {
            _log->Fail(QString("%1: %2. Остаётся как было").arg(item.Name, problem));
            leftOut += item.Name;
        }
        if (!problem.isEmpty())
            continue;
        const auto kept = KeepTranslations(item, published.Read(item.Kind(), item.Id()));
        for (const auto& [table, texts] : kept)
            if (!_log->HasRemark(table + ": " + NoTranslation)) // else its writer knows
                _log->Fail(QString("%1, %2: перевод пропал, и игроки видят прежний: «%3»")
                        .arg(item.Name, table, texts.join("», «")));
        ++built;
        for (const auto& file : item.Files())
            files.insert(aside + '/' + file.Folder + '/' + file.Name);
        const auto folder = aside + '/' + item.Folder();
        QDir().mkpath(folder);
        WriteFile(folder + '/' + item.RecordName(), item.Record());
        const auto before = whenPublished.Of(published.BundleOf(item.Kind(), item.Id())).Ended;
        const bool isCopied = item.IsCopied || !kept.empty(); // what comes from there is no newer than that
        // The third number is the age of the oldest content. If reading began at 12 and the
        // published bundle ended at 9, an item with copied parts gets 9, and one without gets 12.
        const Reading reading{item.Begun(), ended, isCopied ? std::min(item.Begun(), before) : item.Begun()};
        const bool isReplaced = AddTo(catalogue, whenMade, item, reading);
        _log->Detail(
            QString(isReplaced ? "Заменен %1: %2" : "Добавлен новый %1: %2").arg(item.Kind().Title).arg(item.Id()));
    }
    // Files of items that weren't built are deleted. In place they would change the items' earlier versions, whose
    // files have the same addresses.
    for (const auto& item : items)
        for (const auto& file : item.Files())
            if (const auto path = aside + '/' + file.Folder + '/' + file.Name; !files.contains(path))
                QFileInfo(path).isDir() ? QDir(path).removeRecursively() : QFile::remove(path);
    // The catalogue is written after the notes because its presence tells TakeOver that the run is
    // complete. If nothing was built there is none, and TakeOver discards the temporary folder.
    if (built > 0) {
        WriteFile(aside + '/' + BuildOrder::NotesOf(group.File), Json::Write(ReadingsFor(catalogue, whenMade)));
        WriteFile(aside + '/' + group.File, Json::Write(catalogue));
    }
    co_await OnWorker(takeOver, token);
    if (!hidden.isEmpty())
        _log->Tell("Игроки ещё не видят: " + ListFirst(MostNames, hidden));
    const auto sentence = QString("Собрано %1 из %2").arg(built).arg(items.size());
    // Items left out turn the closing sentence into a failure. Their names are also returned to
    // the caller.
    if (leftOut.isEmpty())
        _log->Close(sentence);
    else
        _log->Fail(sentence + ". Не вошло: " + ListFirst(MostNames, leftOut));
    co_return leftOut;
}

void CatalogueBuilder::TellForgotten(const std::vector<CatalogueItem>& posters) const
{
    // Only tells about such posters; nothing is removed from what players have.
    for (const int id : PublishedCatalogue(_workplace->Published(), PostersGroup).FindForgotten(PosterKind, posters))
        _log->Fail(QString("PosterCarousel: записи постера %1 нет, а игроки видят его и дальше. Чтобы его убрать, "
                           "верните запись с \"Enabled\": false")
                .arg(id));
}

Task<> CatalogueBuilder::TellOld(ICatalogueSource& source, QString help, int own, std::stop_token token) const
{
    // Without a catalogue of its own, a group is passed over. The main menu is still looked at,
    // but then only for the item with the id `own`.
    const bool isMenu = source.Group().Folder == MainMenuGroup.Folder, isMade = IsMade(source.Group());
    if (!isMade && !isMenu)
        co_return;
    const auto loading = source.GetItems(token); // when it can't be had, the job that builds it tells
    // Waits without throwing. A stop is passed on by the next line, while a failed loading ends
    // the method without a word.
    co_await Settled(loading);
    ThrowIfStopped(token);
    if (loading.IsFailed())
        co_return;
    const auto list = ListPathOf(source.Group());
    // Everything is captured by value, so the worker thread uses its own copies and not the
    // builder's members.
    const auto find = [=, items = loading.Result(), place = PathOf(source.Group()),
                          players = PublishedCatalogue(_workplace->Published(), source.Group()),
                          made = ReadOwn(source.Group()), whenMade = _order->Made(list),
                          whenPublished = _order->Published(list)] {
        // As it is now, and not before what players have. Then it was told why it stays out.
        const auto isBuilt = [&](const CatalogueItem& item) {
            const auto& bundles = made.at(item.Kind().List);
            const auto bundle = bundles.find(QString::number(item.Id()));
            // If the oldest content of our bundle is from 8 and players' bundle ended at 10, ours
            // is no answer to the edit, and the item is still told. From 10 on, the record itself
            // is compared.
            if (bundle == bundles.end() || whenMade.Of(bundle->second.BundleName).Oldest <
                                               whenPublished.Of(players.BundleOf(item.Kind(), item.Id())).Ended)
                return false;
            const auto path = place + '/' + item.Folder() + '/' + item.RecordName();
            const auto record = QFile::exists(path) ? Json::Read<Json::Value>(ReadFile(path)) : std::nullopt;
            // A record that is absent or can't be parsed counts as not built.
            return record && !players.IsOther(item, *record);
        };
        QStringList old, missing;
        for (const auto& item : items) {
            const bool isMissing = !isMenu && !item.IsSpare && item.Problem.isEmpty() &&
                                   players.BundleOf(item.Kind(), item.Id()).isEmpty();
            // Disabled items are skipped, and so are those whose change is already built and
            // merely awaits publication.
            if (item.IsEnabled && (isMade || item.Id() == own) && (isMissing || players.IsOld(item)) && !isBuilt(item))
                (isMissing ? missing : old) += Quoted(item.Name);
        }
        return std::pair(old, missing);
    };
    const auto [old, missing] = co_await OnWorker(find, token);
    const auto advice = ". Поможет «" + help + "»";
    if (!old.isEmpty())
        _log->Fail("Игроки ещё не видят правок: " + ListFirst(MostNames, old) +
                   (isMenu ? " (карточка, сезоны или названия серий)" : "") + advice);
    if (!missing.isEmpty())
        _log->Fail("У игроков ещё нет: " + ListFirst(MostNames, missing) + advice);
}

bool CatalogueBuilder::IsMade(const CatalogueGroup& group) const
{
    return QFile::exists(PathOf(group) + '/' + group.File);
}

Task<> CatalogueBuilder::Publish(CatalogueGroup group, std::stop_token token)
{
    const auto delivery = co_await _deliveries->Begin(ListPathOf(group), group.Name, token);
    const auto lock = TakeLock(PathOf(group)); // nobody builds it meanwhile
    const auto takeOver = [place = PathOf(group), file = group.File] { TakeOver(place, file); };
    // An interrupted build is completed or dropped first, so that no half-moved catalogue is
    // published.
    co_await OnWorker(takeOver, token);
    // Read here only to tell of stray addresses; the publisher isn't given this copy.
    auto own = ReadNotes<CatalogueFile>(PathOf(group) + '/' + group.File, *_log);
    for (const auto& stray : DropStrays(own, group))
        _log->Fail(stray + ": адрес ведёт из папки сборщика, не опубликовано");
    const auto [leftOut, older, fresh] = co_await _publisher->Publish(group, delivery, token);
    for (const auto& what : leftOut + older)
        _log->Fail(what);
    if (!fresh.isEmpty())
        _log->Tell("Новое и изменённое: " + ListFirst(MostNames, fresh));
    // Both `leftOut` and `older` were told as failures, but only `leftOut` bears on how the
    // publication ends.
    EndPublication(group.Name, !fresh.isEmpty(), leftOut.isEmpty(), *_workplace, *_log);
}

} // namespace Code
