#include "builder/catalogues/CataloguePublisher.h"

#include "builder/catalogues/CatalogueItem.h"
#include "builder/checks/Proofreader.h"
#include "builder/common/FindAddresses.h"
#include "builder/common/Strays.h"
#include "builder/common/TakeLock.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/PackAssets.h"
#include "platform/Files.h"

namespace Code {

namespace {

const BundleInfo* Find(const CatalogueFile& catalogue, const QString& list, const QString& key)
{
    const auto entries = catalogue.find(list);
    if (entries == catalogue.end())
        return nullptr;
    const auto entry = entries->second.find(key);
    return entry == entries->second.end() ? nullptr : &entry->second;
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

// Where bundles come from, and where they go.
struct Places
{
    CatalogueGroup Group{};
    QString Own{};
    SharedFolder Published;

    QString SourceOf(const BundleInfo& entry) const
    {
        return PathInside(Own, CataloguePath(Group, entry.AssetAddress));
    }
    QString PathOf(const BundleInfo& entry) const { return Group.Folder + '/' + entry.BundleName; }
    // The pictures, sounds and animations that a record names.
    std::set<QString> AssetsOf(const BundleInfo& record) const { return FindAddresses(ReadFile(SourceOf(record))); }
    const QString& Assets() const { return Group.Lists.back(); }
};

CatalogueFile FindNew(const CatalogueFile& made, const CatalogueFile& seen, const Places& places)
{
    CatalogueFile found;
    for (const auto& [list, entries] : made)
        for (const auto& [key, entry] : entries)
            if (const auto* known = Find(seen, list, key);
                !(known && known->BundleName == entry.BundleName) && QFile::exists(places.SourceOf(entry)))
                found[list][key] = entry;
    return found;
}

// Takes out what was begun before somebody had ended what players have, and returns it.
CatalogueFile TakeOlder(
    CatalogueFile& made, const Readings& whenMade, const CatalogueFile& players, const Readings& whenPublished)
{
    CatalogueFile older, newer;
    for (const auto& [list, entries] : made)
        for (const auto& [key, entry] : entries) {
            const auto* known = Find(players, list, key);
            const bool isOlder =
                known && whenMade.Of(entry.BundleName).Oldest < whenPublished.Of(known->BundleName).Ended;
            (isOlder ? older : newer)[list][key] = entry;
        }
    made = std::move(newer);
    return older;
}

// Pictures, sounds and animations go with the records that name them.
void DropUnnamed(CatalogueFile& made, const Places& places)
{
    std::set<QString> named;
    for (const auto& [list, entries] : made)
        for (const auto& [key, entry] : entries)
            if (list != places.Assets())
                named.merge(places.AssetsOf(entry));
    CatalogueFile kept;
    for (const auto& [list, entries] : made)
        for (const auto& [key, entry] : entries)
            if (list != places.Assets() || named.contains(key))
                kept[list][key] = entry;
    made = std::move(kept);
}

bool IsSame(const BundleInfo& entry, const BundleInfo* known, const Places& places)
{
    return known &&
           Holds(places.Published.Read(places.PathOf(*known)), ReadAssets(places.SourceOf(entry), entry.AssetAddress));
}

// Packs bundles, and returns their entries. No player gets them before the entries are in the published catalogue. What
// is the same there keeps its entry.
CatalogueFile PackAll(const CatalogueFile& made, const CatalogueFile& players, const Places& places)
{
    CatalogueFile packed;
    for (const auto& [list, entries] : made)
        for (const auto& [key, entry] : entries) {
            const auto* known = Find(players, list, key);
            const bool isSame = IsSame(entry, known, places);
            if (!isSame)
                Pack(ReadAssets(places.SourceOf(entry), entry.AssetAddress), places.Published, places.PathOf(entry));
            packed[list][key] = isSame ? *known : entry;
        }
    return packed;
}

// Tells which of the older records differ from what players have, in themselves or in what they name. Only the others
// stay in the list.
QStringList TellOlder(
    CatalogueFile& older, const CatalogueFile& made, const CatalogueFile& players, const Places& places)
{
    const auto isSame = [&](const QString& list, const QString& key) {
        const auto* entry = Find(made, list, key);
        return !entry || IsSame(*entry, Find(players, list, key), places);
    };
    QStringList report;
    CatalogueFile same;
    for (const auto& [list, entries] : older)
        for (const auto& [key, entry] : entries) {
            if (list == places.Assets())
                continue;
            const auto assets = places.AssetsOf(entry);
            if (!isSame(list, key) || !std::ranges::all_of(assets, std::bind_front(isSame, places.Assets()))) {
                report += QString("Остаётся как было: %1%2: %3").arg(NameOf(places.Group, list), key, IsOlderBuild);
                continue;
            }
            same[list][key] = entry;
            for (const auto& asset : assets)
                if (const auto* one = Find(made, places.Assets(), asset))
                    same[places.Assets()][asset] = *one;
        }
    older = std::move(same);
    return report;
}

int CountNew(const CatalogueFile& packed, const CatalogueFile& players, const Places& places)
{
    const auto isNew = [&](const QString& list, const QString& key) {
        const auto *entry = Find(packed, list, key), *known = Find(players, list, key);
        return entry && !(known && known->BundleName == entry->BundleName);
    };
    int count = 0;
    for (const auto& [list, entries] : packed)
        for (const auto& [key, entry] : entries)
            count += list != places.Assets() && (isNew(list, key) || std::ranges::any_of(places.AssetsOf(entry),
                                                                         std::bind_front(isNew, places.Assets())));
    return count;
}

struct Found
{
    CatalogueFile Made{}, Packed{};
    CatalogueFile Known{}; // what players have already
    QStringList Older{};
};

} // namespace

Readings ReadingsFor(const CatalogueFile& catalogue, const Readings& all)
{
    Readings readings{all.Counter};
    for (const auto& [list, entries] : catalogue)
        for (const auto& [key, entry] : entries)
            readings.Entries.insert_or_assign(entry.BundleName, all.Of(entry.BundleName));
    return readings;
}

Task<CataloguePublisher::Outcome> CataloguePublisher::Publish(CatalogueGroup group, std::stop_token token) const
{
    _workplace->RequirePublishable();
    const auto folder = _workplace->Published();
    const Places places{group, _workplace->OutputFolder() + '/' + group.Folder, folder};
    const auto& own = places.Own;
    const auto listPath = ListPathOf(group);
    const auto seenPath = QString("published_%1_%2.json").arg(_workplace->Catalogue(), _workplace->Platform());
    const auto ownLock = TakeLock(own);
    folder.Make();
    const auto lock = co_await WaitForLock(folder.Path(), PublishPatience, token);
    if (!QFile::exists(own + '/' + group.File))
        throw std::runtime_error("Публиковать нечего: ничего не собрано");
    const auto now = co_await _order->Next(listPath, token);
    auto made = ReadList<CatalogueFile>(SharedFolder(own), group.File);
    DropStrays(made, group);
    // `seen` is what this tool has published before. In a trial neither that counts nor what is newer: all that was
    // made here replaces what others have put into that catalogue.
    const bool isTrial = _workplace->IsTrial();
    auto seen = isTrial ? CatalogueFile() : ReadList<CatalogueFile>(SharedFolder(own), seenPath);
    auto all = ReadList<CatalogueFile>(folder, listPath);
    DropStrays(all, group);
    const auto whenMade = _order->Made(listPath);
    auto whenPublished = isTrial ? Readings() : _order->Published(listPath);
    const auto pack = [=] {
        const auto fresh = FindNew(made, seen, places);
        Found found{.Made = fresh};
        found.Known = TakeOlder(found.Made, whenMade, all, whenPublished);
        DropUnnamed(found.Made, places);
        found.Older = TellOlder(found.Known, fresh, all, places);
        found.Packed = PackAll(found.Made, all, places);
        return found;
    };
    auto found = co_await OnWorker(pack, token);

    Outcome outcome{.Older = found.Older};
    for (const auto& list : group.Lists.mid(0, group.Lists.size() - 1)) {
        auto candidate = all;
        Add(found.Packed, candidate);
        candidate[list] = found.Packed[list];
        for (const auto& [key, flaws] : co_await _proofreader->Read(group, list, std::move(candidate), token)) {
            const auto what = Find(all, list, key) ? "Остаётся как было" : "Не опубликовано";
            outcome.LeftOut += QString("%1: %2%3: %4").arg(what, NameOf(group, list), key, Describe(flaws));
            found.Packed[list].erase(key);
        }
    }
    const auto write = [=]() mutable {
        DropUnnamed(found.Packed, places);
        auto merged = all;
        for (const auto& list : group.Lists)
            merged.try_emplace(list);
        Add(found.Packed, merged);
        folder.Write(listPath, Json::Write(merged));
        for (const auto& [list, entries] : found.Packed)
            for (const auto& [key, entry] : entries) {
                const auto& one = found.Made[list][key];
                const auto reading = whenMade.Of(one.BundleName);
                auto& end = whenPublished.Entries[entry.BundleName].Ended;
                end = std::max(end, reading.Begun == 0 ? now : reading.Ended);
                seen[list].insert_or_assign(key, one);
            }
        Add(found.Known, seen); // the next publication tries what was left out again
        WriteFile(own + '/' + seenPath, Json::Write(seen));
        return std::pair(ReadingsFor(merged, whenPublished), CountNew(found.Packed, all, places));
    };
    const auto [readings, fresh] = co_await OnWorker(write, token);
    outcome.New = fresh;
    if (!isTrial)
        co_await _order->NotePublished(listPath, readings, token);
    co_return outcome;
}

} // namespace Code
