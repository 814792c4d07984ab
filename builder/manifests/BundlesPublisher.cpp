#include "builder/manifests/BundlesPublisher.h"

#include "builder/catalogues/CatalogueItem.h"
#include "builder/checks/Proofreader.h"
#include "builder/common/JobFolders.h"
#include "builder/common/Strays.h"
#include "builder/common/TakeLock.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/manifests/StorySelection.h"
#include "platform/Bundle.h"
#include "platform/Files.h"

#include <QDirIterator>

namespace Code {

namespace {

// One publishes at a time.
constexpr auto PublishPatience = 10min;

// A file, or a folder of files, under the address that it has in its bundle.
void Pack(const QString& source, const QString& address, const QString& target)
{
    std::map<QString, QByteArray> assets;
    if (QFileInfo(source).isFile())
        assets[address] = ReadFile(source);
    for (QDirIterator files(source, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        const auto path = files.next();
        assets[address + path.mid(source.size())] = ReadFile(path);
    }
    QDir().mkpath(QFileInfo(target).path());
    const auto aside = target + ".new";
    Bundle::Write(aside, assets);
    if (QFile::exists(target)) {
        const bool isSame = ReadFile(target) == ReadFile(aside);
        QFile::remove(aside);
        // An address never changes its content: players who have it wouldn't ask again.
        if (!isSame)
            throw std::runtime_error(
                ("Эта версия уже опубликована с другим содержимым, соберите следующую: " + target).toStdString());
        return;
    }
    if (!QFile::rename(aside, target))
        throw WriteError(target);
}

// What was made here, and what others have published in the content's own catalogue.
void PackAll(const std::vector<AssetBundlesData>& bundles, const Workplace& workplace)
{
    for (const auto& bundle : bundles) {
        const auto target = PathInside(workplace.PublishFolder(), bundle.Url);
        const auto published = PathInside(workplace.OwnPublishFolder(), bundle.Url);
        if (const auto folder = JobFolders::FolderOf(workplace.OutputFolder(), bundle); QDir(folder).exists())
            Pack(folder, JobFolders::AddressOf(bundle).chopped(1), target);
        else if (!QFile::exists(target) && QFile::exists(published)) {
            QDir().mkpath(QFileInfo(target).path());
            WriteFile(target, ReadFile(published));
        }
    }
}

template <class T>
T ReadList(const QString& path)
{
    return QFile::exists(path) ? Json::Read<T>(ReadFile(path)).value_or(T()) : T();
}

void AddToAll(const StoryManifest& entry, const Workplace& workplace)
{
    const auto path = workplace.PublishFolder() + "/AssetBundlesManifest.json";
    auto all = ReadList<AssetBundlesManifest>(path);
    std::erase_if(all.StoryManifestos, [](const StoryManifest& story) { return !IsInside(story.Url); });
    if (std::ranges::find(all.StoryManifestos, entry.StoryId, &StoryManifest::StoryId) != all.StoryManifestos.end())
        return;
    all.IsProd = workplace.Catalogue() == "Prod";
    all.Platform = workplace.Platform();
    all.StoryManifestos.push_back(entry);
    WriteFile(path, Json::Write(all));
}

// What is made here and isn't published yet: its bundles lie on the content network afterwards, and nothing names them.
CatalogueFile PackNew(const CatalogueGroup& group, const CatalogueFile& catalogue, CatalogueFile seen,
    const QString& own, const QString& published)
{
    CatalogueFile made;
    for (const auto& [list, entries] : catalogue)
        for (const auto& [key, entry] : entries) {
            const auto source = PathInside(own, CataloguePath(group, entry.AssetAddress));
            if (seen[list][key].BundleName == entry.BundleName || !QFile::exists(source))
                continue; // others may have made a newer one since
            Pack(source, entry.AssetAddress, PathInside(published, entry.BundleName));
            made[list][key] = entry;
        }
    return made;
}

void Add(const CatalogueFile& made, CatalogueFile& to)
{
    for (const auto& [list, entries] : made)
        for (const auto& [key, entry] : entries)
            to[list].insert_or_assign(key, entry);
}

QString NameOf(const CatalogueGroup& group, const QString& list)
{
    if (group.Folder == MainMenuGroup.Folder)
        return "карточка истории ";
    if (group.Folder == PostersGroup.Folder)
        return "постер ";
    return list == OutfitSetKind.List ? "наряд " : "набор нарядов ";
}

} // namespace

Task<QStringList> BundlesPublisher::Publish(
    StoryBundlesManifest manifest, StoryManifest entry, Chapters chapters, std::stop_token token) const
{
    _workplace->RequirePublishable();
    const auto platform = _workplace->PublishFolder(), listPath = platform + '/' + entry.Url;
    const auto lock = co_await WaitForLock(platform, PublishPatience, token);
    const auto read = [&](const QString& folder) {
        auto list = ReadList<StoryBundlesManifest>(folder + '/' + entry.Url);
        DropStrays(list);
        return list;
    };
    auto published = read(platform);
    auto wanted =
        ManifestManager::Merge(_workplace->IsTrial() ? read(_workplace->OwnPublishFolder()) : published, manifest);
    wanted.StoryId = manifest.StoryId;
    wanted.IsSlicedCharacter = manifest.IsSlicedCharacter;
    std::map<int, int> orders;
    for (const auto& chapter : chapters)
        orders[chapter->id] = chapter->order;
    ManifestManager::FollowStory(wanted, orders);
    const auto pack = [wanted, workplace = *_workplace] {
        PackAll(wanted.CommonBundles, workplace);
        for (const auto& chapter : wanted.ChapterBundles)
            PackAll(chapter.AssetBundles, workplace);
    };
    co_await OnWorker(pack, token);

    StorySelection selection(std::move(published), std::move(wanted));
    while (selection.Correct(co_await _proofreader->Read(selection.List(), token)))
        continue;
    const auto report = selection.Report();
    if (selection.IsInVain())
        throw std::runtime_error(
            ("Не опубликовано. " + (report.isEmpty() ? "Ни одна серия не собрана" : report.join('\n'))).toStdString());
    const auto write = [list = selection.List(), listPath, entry, workplace = *_workplace]() mutable {
        ManifestManager::UpdateFolderVersions(list);
        QDir().mkpath(QFileInfo(listPath).path());
        WriteFile(listPath, Json::Write(list));
        AddToAll(entry, workplace);
    };
    co_await OnWorker(write, token);
    co_return report;
}

Task<QStringList> BundlesPublisher::PublishCatalogue(CatalogueGroup group, std::stop_token token) const
{
    _workplace->RequirePublishable();
    const auto platform = _workplace->PublishFolder(), own = _workplace->OutputFolder() + '/' + group.Folder;
    const auto listPath = platform + '/' + group.Folder + '/' + group.File;
    const auto seenPath = QString("%1/published_%2_%3.json").arg(own, _workplace->Catalogue(), _workplace->Platform());
    const auto ownLock = TakeLock(own);
    const auto lock = co_await WaitForLock(platform, PublishPatience, token);
    if (!QFile::exists(own + '/' + group.File))
        throw std::runtime_error("Публиковать нечего: ничего не собрано");
    auto catalogue = ReadList<CatalogueFile>(own + '/' + group.File);
    DropStrays(catalogue, group);
    // What is tried elsewhere replaces what others try there.
    const auto seen = _workplace->IsTrial() ? CatalogueFile() : ReadList<CatalogueFile>(seenPath);
    const auto pack = [=] { return PackNew(group, catalogue, seen, own, platform + '/' + group.Folder); };
    auto made = co_await OnWorker(pack, token);

    auto all = ReadList<CatalogueFile>(listPath);
    DropStrays(all, group);
    QStringList report;
    for (const auto& list : group.Lists.mid(0, group.Lists.size() - 1)) {
        auto candidate = all;
        Add(made, candidate);
        candidate[list] = made[list];
        for (const auto& [key, flaws] : co_await _proofreader->Read(group, list, std::move(candidate), token)) {
            const bool isThere = all.contains(list) && all.at(list).contains(key);
            report +=
                QString("%1: %2%3: %4")
                    .arg(isThere ? "Остаётся как было" : "Не опубликовано", NameOf(group, list), key, Describe(flaws));
            made[list].erase(key);
            catalogue[list].erase(key); // it isn't seen yet
        }
    }
    const auto write = [=] {
        auto merged = all;
        for (const auto& list : group.Lists)
            merged.try_emplace(list);
        Add(made, merged);
        WriteFile(listPath, Json::Write(merged));
        WriteFile(seenPath, Json::Write(catalogue));
    };
    co_await OnWorker(write, token);
    co_return report;
}

} // namespace Code
