#include "builder/manifests/BundlesPublisher.h"

#include "builder/catalogues/CatalogueItem.h"
#include "builder/checks/Proofreader.h"
#include "builder/common/JobFolders.h"
#include "builder/common/SharedFolder.h"
#include "builder/common/Strays.h"
#include "builder/common/TakeLock.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/manifests/StoryLists.h"
#include "builder/manifests/StorySelection.h"
#include "platform/Bundle.h"
#include "platform/ContentBudget.h"
#include "platform/Files.h"

#include <QDirIterator>

namespace Code {

namespace {

// How long a publication waits for another copy of the tool: only one publishes at a time.
constexpr auto PublishPatience = 10min;

using Assets = std::map<QString, QByteArray>; // by address

// What the bundle that is made of `source`, a file or a folder, has under the given address.
Assets ReadAssets(const QString& source, const QString& address)
{
    Assets assets;
    auto bytesLeft = ContentBudget::Download;
    const auto add = [&](const QString& path) {
        if ((bytesLeft -= QFileInfo(path).size()) < 0)
            throw std::runtime_error(
                ("Больше 640 МБ, и игроки этого не откроют. Уменьшите файлы: " + source).toStdString());
        assets[address + path.mid(source.size())] = ReadFile(path);
    };
    if (QFileInfo(source).isFile())
        add(source);
    for (QDirIterator files(source, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
        add(files.next());
    return assets;
}

// Another machine may have packed the same assets into other bytes.
bool Holds(const QByteArray& bundle, const Assets& assets)
{
    if (bundle.isNull())
        return false;
    try {
        const auto known = Bundle::Open(bundle);
        return known->GetAllAssetNames().size() == assets.size() && std::ranges::all_of(assets, [&](const auto& asset) {
            return !known->Find(asset.first).isNull() && known->Read(asset.first) == asset.second;
        });
    } catch (const std::exception&) { // damaged
        return false;
    }
}

void Pack(const Assets& assets, const SharedFolder& folder, const QString& target)
{
    const auto published = folder.Read(target);
    if (published.isNull())
        return folder.Write(target, Bundle::Pack(assets));
    // An address never changes its content: players who have it wouldn't ask again.
    if (!Holds(published, assets))
        throw std::runtime_error(
            ("Эта версия уже опубликована с другим содержимым, соберите следующую: " + target).toStdString());
}

// Puts a bundle that was made here into the folder that is published, and gives it the entry under which players find
// it: as long as nothing in it changes, that is the one that they `know`, so that nobody fetches it again.
void Publish(AssetBundlesData& bundle, const AssetBundlesData* known, const OwnBundles& own, const Workplace& workplace)
{
    const auto folder = workplace.Published();
    if (known && known->Url == bundle.Url && known->LastVersion == bundle.LastVersion && folder.Has(bundle.Url))
        return;
    const auto assets = ReadAssets(own.FolderOf(bundle), JobFolders::AddressOf(bundle).chopped(1));
    if (known && Holds(folder.Read(known->Url), assets))
        return void(bundle = *known);
    if (known)
        ManifestManager::MakeNewer(bundle, *known);
    if (folder.Has(bundle.Url) && !Holds(folder.Read(bundle.Url), assets)) // another machine has made this version, too
        JobFolders::SetVersion(bundle, workplace.NextVersion(bundle.Url.section('/', 0, 1), bundle.FolderVersion));
    Pack(assets, folder, bundle.Url);
}

struct Packed
{
    std::vector<AssetBundlesData> Bundles{};
    StoryLists::Entries Known{}; // of what was made here, and players find under another address
};

// Puts all bundles of a list into the folder that is published: those made here are packed, others come from the
// content's own catalogue. Others' bundles that lie nowhere are removed from the list. `before` is the list that
// players have.
Packed PackAll(std::vector<AssetBundlesData> bundles, const std::vector<AssetBundlesData>& before,
    const OwnBundles& own, const Workplace& workplace)
{
    const auto folder = workplace.Published(), published = workplace.OwnPublished();
    const auto readTexts = [&](const std::vector<AssetBundlesData>& from, const SharedFolder& where) {
        OwnBundles::Files texts;
        for (const auto& bundle : from)
            if (Is(bundle.ContentType, ContentType::Text))
                texts.merge(own.Read(bundle, where));
        return texts;
    };
    if (const auto texts = readTexts(bundles, published);
        bundles.size() != before.size() || texts != readTexts(before, folder))
        ManifestManager::FollowLists(bundles, texts);
    Packed packed;
    for (auto& bundle : bundles) {
        if (!own.FolderOf(bundle).isEmpty()) {
            const auto url = bundle.Url;
            const auto known = std::ranges::find(before, bundle.BundleName, &AssetBundlesData::BundleName);
            Publish(bundle, known == before.end() ? nullptr : &*known, own, workplace);
            if (bundle.Url != url)
                packed.Known[url] = bundle;
        } else if (!folder.Has(bundle.Url)) {
            const auto bytes = published.Read(bundle.Url);
            if (!bytes.isNull())
                folder.Write(bundle.Url, bytes);
            else if (!own.Has(bundle))
                continue;
        }
        packed.Bundles.push_back(bundle);
    }
    return packed;
}

Task<std::pair<StoryBundlesManifest, StoryLists::Entries>> PackAll(
    StoryBundlesManifest story, StoryBundlesManifest before, OwnBundles own, Workplace workplace, std::stop_token token)
{
    constexpr size_t atOnce = 4; // each takes a bundle's memory three times
    using Bundles = std::vector<AssetBundlesData>;
    std::vector<std::pair<Bundles*, Bundles>> lists{{&story.CommonBundles, before.CommonBundles}};
    for (auto& chapter : story.ChapterBundles) {
        const auto* published = FindChapter(before, chapter.ChapterId);
        lists.emplace_back(&chapter.AssetBundles, published ? published->AssetBundles : Bundles());
    }
    StoryLists::Entries known;
    for (size_t first = 0; first < lists.size(); first += atOnce) {
        const auto last = std::min(first + atOnce, lists.size());
        std::vector<Task<Packed>> packing;
        for (size_t i = first; i < last; ++i)
            packing.push_back(OnWorker([bundles = *lists[i].first, before = lists[i].second, own,
                                           workplace] { return PackAll(bundles, before, own, workplace); },
                token));
        for (const auto& task : packing) // also after a failure: nobody writes any more when this ends
            co_await Settled(task);
        for (size_t i = first; i < last; ++i) {
            const auto packed = packing[i - first].Result();
            *lists[i].first = packed.Bundles;
            known.insert(packed.Known.begin(), packed.Known.end());
        }
    }
    co_return std::pair(std::move(story), std::move(known));
}

template <class T>
T ReadList(const SharedFolder& folder, const QString& path)
{
    const auto json = folder.Read(path);
    return json.isNull() ? T() : Json::Read<T>(json).value_or(T());
}

void AddToAll(const StoryManifest& entry, const Workplace& workplace)
{
    const auto folder = workplace.Published();
    const QString path = "AssetBundlesManifest.json";
    auto all = ReadList<AssetBundlesManifest>(folder, path);
    std::erase_if(all.StoryManifestos, [&](const StoryManifest& story) {
        return !IsInside(story.Url) || (story.StoryId == entry.StoryId && story.Url != entry.Url);
    });
    if (std::ranges::find(all.StoryManifestos, entry.StoryId, &StoryManifest::StoryId) != all.StoryManifestos.end())
        return;
    all.IsProd = workplace.Catalogue() == "Prod";
    all.Platform = workplace.Platform();
    all.StoryManifestos.push_back(entry);
    folder.Write(path, Json::Write(all));
}

// Packs what was made here and isn't published yet, and returns its entries. No player gets these bundles before the
// entries are added to `all`, the published catalogue. What is the same there keeps its entry.
CatalogueFile PackNew(const CatalogueGroup& group, const CatalogueFile& catalogue, CatalogueFile seen,
    CatalogueFile all, const QString& own, const SharedFolder& published)
{
    CatalogueFile made;
    for (const auto& [list, entries] : catalogue)
        for (const auto& [key, entry] : entries) {
            const auto source = PathInside(own, CataloguePath(group, entry.AssetAddress));
            if (seen[list][key].BundleName == entry.BundleName || !QFile::exists(source))
                continue; // published before, or not made here. Others may have published a newer one since
            const auto assets = ReadAssets(source, entry.AssetAddress);
            const auto known = all[list][key];
            const bool isSame =
                !known.BundleName.isEmpty() && Holds(published.Read(group.Folder + '/' + known.BundleName), assets);
            if (!isSame)
                Pack(assets, published, group.Folder + '/' + entry.BundleName);
            made[list][key] = isSame ? known : entry;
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

Task<BundlesPublisher::Outcome> BundlesPublisher::Publish(
    StoryBundlesManifest made, StoryManifest entry, Chapters chapters, std::stop_token token) const
{
    _workplace->RequirePublishable();
    const auto folder = _workplace->Published();
    folder.Make();
    const auto lock = co_await WaitForLock(folder.Path(), PublishPatience, token);
    const auto read = [&](const SharedFolder& from) {
        auto list = ReadList<StoryBundlesManifest>(from, entry.Url);
        DropStrays(list);
        return list;
    };
    auto published = read(folder);
    std::map<int, int> orders;
    std::set<int> hidden;
    Chapters waiting; // new hidden ones: they are published once they lack nothing
    for (const auto& chapter : chapters) {
        orders[chapter->id] = chapter->order;
        if (chapter->isEnabled)
            continue;
        hidden.insert(chapter->id);
        if (!FindChapter(published, chapter->id))
            waiting.push_back(chapter);
    }
    ManifestManager::FollowStory(made, orders);
    auto wanted = ManifestManager::Merge(_workplace->IsTrial() ? read(_workplace->OwnPublished()) : published, made);
    wanted.StoryId = made.StoryId;
    wanted.IsSlicedCharacter = made.IsSlicedCharacter;
    ManifestManager::FollowStory(wanted, orders);
    auto [packed, known] =
        co_await PackAll(wanted, published, OwnBundles(made, _workplace->OutputFolder()), *_workplace, token);
    if (!_workplace->IsTrial())
        co_await _lists->TakeEntries(made.StoryId, std::move(known), token);

    StorySelection selection(std::move(published), std::move(packed), std::move(hidden), _workplace->HasWindow());
    auto proof = co_await _proofreader->Read(selection.List(), waiting, token);
    while (selection.Correct(proof))
        proof = co_await _proofreader->Read(selection.List(), waiting, token);
    const auto report = selection.Report(), ofHidden = selection.ReportOfHidden(), all = report + ofHidden;
    if (selection.IsInVain())
        throw std::runtime_error(
            ("Не опубликовано. " + (all.isEmpty() ? "Ни одна серия не собрана" : all.join('\n'))).toStdString());
    const auto write = [list = selection.List(), folder, entry, workplace = *_workplace]() mutable {
        ManifestManager::UpdateFolderVersions(list);
        folder.Write(entry.Url, Json::Write(list));
        AddToAll(entry, workplace);
    };
    co_await OnWorker(write, token);
    for (const auto& [table, flaws] : proof.Untranslated)
        proof.Remarks.Add(table + ": нет перевода, и игроки увидят по-русски " + Describe(flaws));
    co_return {report, ofHidden, proof.Remarks};
}

Task<QStringList> BundlesPublisher::PublishCatalogue(CatalogueGroup group, std::stop_token token) const
{
    _workplace->RequirePublishable();
    const auto folder = _workplace->Published();
    const auto own = _workplace->OutputFolder() + '/' + group.Folder, listPath = group.Folder + '/' + group.File;
    const auto seenPath = QString("published_%1_%2.json").arg(_workplace->Catalogue(), _workplace->Platform());
    const auto ownLock = TakeLock(own);
    folder.Make();
    const auto lock = co_await WaitForLock(folder.Path(), PublishPatience, token);
    if (!QFile::exists(own + '/' + group.File))
        throw std::runtime_error("Публиковать нечего: ничего не собрано");
    auto catalogue = ReadList<CatalogueFile>(SharedFolder(own), group.File);
    DropStrays(catalogue, group);
    // `seen` is what this tool has published before. In a trial it doesn't count: all that was made here replaces what
    // others have put into that catalogue.
    const auto seen = _workplace->IsTrial() ? CatalogueFile() : ReadList<CatalogueFile>(SharedFolder(own), seenPath);
    auto all = ReadList<CatalogueFile>(folder, listPath);
    DropStrays(all, group);
    const auto pack = [=] { return PackNew(group, catalogue, seen, all, own, folder); };
    auto made = co_await OnWorker(pack, token);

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
            catalogue[list].erase(key); // the next publication tries it again
        }
    }
    const auto write = [=] {
        auto merged = all;
        for (const auto& list : group.Lists)
            merged.try_emplace(list);
        Add(made, merged);
        folder.Write(listPath, Json::Write(merged));
        WriteFile(own + '/' + seenPath, Json::Write(catalogue));
    };
    co_await OnWorker(write, token);
    co_return report;
}

} // namespace Code
