#include "builder/catalogues/CataloguePublisher.h"

#include "builder/catalogues/CatalogueItem.h"
#include "builder/checks/Proofreader.h"
#include "builder/common/Strays.h"
#include "builder/common/TakeLock.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/PackAssets.h"
#include "platform/Files.h"

namespace Code {

namespace {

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

Task<QStringList> CataloguePublisher::Publish(CatalogueGroup group, std::stop_token token) const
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
