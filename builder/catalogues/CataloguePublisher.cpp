/*
 * Merges what was made here into the catalogue that players have. An attempt reads both, picks
 * what it hasn't published yet, sets aside what others have built later, packs the rest and lets
 * the proofreader strike out records with flaws. What remains replaces the players' entries of the
 * same key, and is written together with its reading numbers. Records lead and pictures follow:
 * after records have been set aside or struck out, DropUnnamed removes the pictures that none of
 * the others names. When an attempt doesn't go through, Publish starts again from fresh lists.
 */
#include "builder/catalogues/CataloguePublisher.h"

#include "builder/catalogues/CatalogueItem.h"
#include "builder/checks/Proofreader.h"
#include "builder/common/Explain.h"
#include "builder/common/FindAddresses.h"
#include "builder/common/ReadNotes.h"
#include "builder/common/Strays.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/Assets.h"
#include "builder/manifests/Delivery.h"
#include "platform/Bundle.h"
#include "platform/Files.h"

namespace Code {

namespace {

// Null when the list or the key is missing. The pointer leads into `catalogue`, so it lasts only
// as long as that entry does.
const BundleInfo* Find(const CatalogueFile& catalogue, const QString& list, const QString& key)
{
    const auto entries = catalogue.find(list);
    if (entries == catalogue.end())
        return nullptr;
    const auto entry = entries->second.find(key);
    return entry == entries->second.end() ? nullptr : &entry->second;
}

// Entries in `made` win over those of the same key. A list without entries isn't created in `to`.
void Add(const CatalogueFile& made, CatalogueFile& to)
{
    for (const auto& [list, entries] : made)
        for (const auto& [key, entry] : entries)
            to[list].insert_or_assign(key, entry);
}

QString KindOf(const CatalogueGroup& group, const QString& list)
{
    if (group.Folder == MainMenuGroup.Folder)
        return "карточка истории";
    if (group.Folder == PostersGroup.Folder)
        return "постер";
    return list == OutfitSetKind.List ? "наряд" : "набор нарядов";
}

// «Фонарщица»; empty for what has no name.
QString TitleIn(const Json::Value& record)
{
    // Sets and packs keep their names in members of their own, so each is tried in turn. A blank
    // Russian name counts as none.
    for (const char* names : {"Names", "OutfitNames", "PackNames"})
        for (const auto& name : record[names].Items())
            if (name["Locale"].Text() == u"ru" && !name["Value"].Text().trimmed().isEmpty())
                return Quoted(name["Value"].Text());
    return {};
}

// Where bundles come from, and where they go.
struct Places
{
    CatalogueGroup Group{};
    QString Own{};
    std::shared_ptr<Delivery> To{};
    std::stop_token Stop{};

    QString SourceOf(const BundleInfo& entry) const
    {
        // Goes by the address, not by the bundle's name: in the group MainMenu,
        // "Assets/AssetBundles/MainMenu/A/b" is looked for as "A/b" inside Own.
        return PathInside(Own, CataloguePath(Group, entry.AssetAddress));
    }
    QString PathOf(const BundleInfo& entry) const { return Group.Folder + '/' + entry.BundleName; }
    std::set<QString> PathsOf(const CatalogueFile& catalogue) const
    {
        std::set<QString> paths;
        for (const auto& [list, entries] : catalogue)
            for (const auto& [key, entry] : entries)
                paths.insert(PathOf(entry));
        return paths;
    }
    // Compares the contents of the published bundle, so two builds with different names can still
    // be the same for players.
    bool HavePlayers(const BundleInfo& entry, const Code::Assets& assets) const
    {
        return Holds(To->Players().Read(PathOf(entry), Stop), assets);
    }
    // The pictures, sounds and animations that a record names.
    std::set<QString> AssetsOf(const BundleInfo& record) const { return FindAddresses(ReadFile(SourceOf(record))); }
    const QString& Assets() const { return Group.Lists.back(); }
    QString TitleOf(const BundleInfo& record) const
    {
        return TitleIn(Json::Read<Json::Value>(ReadFile(SourceOf(record))).value_or(Json::Value()));
    }
    // "«Фонарщица», карточка истории 1"
    QString NameOf(const BundleInfo& record, const QString& list, const QString& id) const
    {
        const auto title = TitleOf(record);
        return (title.isEmpty() ? QString() : title + ", ") + KindOf(Group, list) + ' ' + id;
    }
};

// An entry is new when `seen` lacks its key or has another bundle name for it. One whose source is
// no longer on the disk is passed over, since it couldn't be packed.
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
            // With 5 as the oldest reading here and players' version ended at 7, the entry is
            // older, as it may lack what changed in between. With 7 and 7 it stays. What players
            // don't have at all is never older.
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
    // The names are gathered from all records before a picture is judged, since several records
    // may share one. The records are read from the tool's own folder, so their sources must still
    // be there.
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
    return known && places.HavePlayers(*known, ReadAssets(places.SourceOf(entry), entry.AssetAddress));
}

// Packs a bundle, and returns its entry. What is the same for players keeps theirs.
BundleInfo Pack(const BundleInfo& entry, const std::optional<BundleInfo>& known, const Places& places)
{
    // There are three outcomes. The same contents under players' entry keep that entry, so nothing
    // new is packed. A path that players don't have yet is packed and added. A path that they do
    // have is used again only if its contents match.
    const auto assets = ReadAssets(places.SourceOf(entry), entry.AssetAddress);
    if (known && places.HavePlayers(*known, assets))
        return *known;
    const auto path = places.PathOf(entry);
    if (!places.To->Players().Has(path))
        places.To->Add(path, Bundle::Pack(assets), places.Stop);
    else if (!places.HavePlayers(entry, assets)) // players who have it wouldn't ask again
        throw std::runtime_error(
            ("Эта версия уже опубликована с другим содержимым, соберите следующую: " + path).toStdString());
    return entry;
}

// Of what others have built later.
struct Older
{
    QStringList Report{};   // what differs from what players have, in itself or in what it names
    CatalogueFile Others{}; // the rest
};

Older TellOlder(
    const CatalogueFile& older, const CatalogueFile& made, const CatalogueFile& players, const Places& places)
{
    // What isn't in `made` can't differ, so it counts as the same. What is there but unknown to
    // players counts as different.
    const auto isSame = [&](const QString& list, const QString& key) {
        const auto* entry = Find(made, list, key);
        return !entry || IsSame(*entry, Find(players, list, key), places);
    };
    Older told;
    for (const auto& [list, entries] : older)
        for (const auto& [key, entry] : entries) {
            // Pictures are judged through the records that name them; on their own they would give
            // a report without a title.
            if (list == places.Assets())
                continue;
            const auto assets = places.AssetsOf(entry);
            if (!isSame(list, key) || !std::ranges::all_of(assets, std::bind_front(isSame, places.Assets()))) {
                told.Report += "Остаётся как было: " + places.NameOf(entry, list, key) + ": " + IsOlderBuild;
                continue;
            }
            told.Others[list][key] = entry;
            // The named pictures go along with their record, so that both are remembered as dealt
            // with.
            for (const auto& asset : assets)
                if (const auto* one = Find(made, places.Assets(), asset))
                    told.Others[places.Assets()][asset] = *one;
        }
    return told;
}

// The records that players get, or whose pictures.
QStringList TellNew(const CatalogueFile& packed, const CatalogueFile& players, const Places& places)
{
    // Compares bundle names, which is enough after Pack: it has given unchanged contents the
    // players' entry, name included.
    const auto isNew = [&](const QString& list, const QString& key) {
        const auto *entry = Find(packed, list, key), *known = Find(players, list, key);
        return entry && !(known && known->BundleName == entry->BundleName);
    };
    QStringList told;
    for (const auto& [list, entries] : packed)
        for (const auto& [key, entry] : entries)
            if (list != places.Assets() && (isNew(list, key) || std::ranges::any_of(places.AssetsOf(entry),
                                                                    std::bind_front(isNew, places.Assets()))))
                told += places.TitleOf(entry).isEmpty() ? places.NameOf(entry, list, key) : places.TitleOf(entry);
    return told;
}

} // namespace

// Notes on bundles that have left the catalogue are dropped here, while the counter is carried
// over.
Readings ReadingsFor(const CatalogueFile& catalogue, const Readings& all)
{
    Readings readings{all.Counter};
    for (const auto& [list, entries] : catalogue)
        for (const auto& [key, entry] : entries)
            readings.Entries.insert_or_assign(entry.BundleName, all.Of(entry.BundleName));
    return readings;
}

Task<CataloguePublisher::Outcome> CataloguePublisher::Publish(
    CatalogueGroup group, std::shared_ptr<Delivery> delivery, std::stop_token token) const
{
    // Ends with an outcome or an exception; an empty result means another attempt.
    while (true)
        if (const auto outcome = co_await TryToPublish(group, delivery, token))
            co_return *outcome;
}

Task<std::optional<CataloguePublisher::Outcome>> CataloguePublisher::TryToPublish(
    CatalogueGroup group, std::shared_ptr<Delivery> delivery, std::stop_token token) const
{
    const auto listPath = ListPathOf(group), own = _workplace->OutputFolder() + '/' + group.Folder;
    const Places places{group, own, delivery, token};
    // The name holds the catalogue and the platform, so what was published to one doesn't count as
    // published to another.
    const auto seenPath = QString("published_%1_%2.json").arg(_workplace->Catalogue(), _workplace->Platform());
    if (!QFile::exists(own + '/' + group.File))
        throw std::runtime_error("Публиковать нечего: ничего не собрано");
    const auto now = co_await _order->NextAfterPublished(listPath, token);
    // Read again in each attempt: a second one has to build on what somebody else has just
    // published, not on the lists that the first one saw.
    delivery->ReadLists();
    auto made = ReadNotes<CatalogueFile>(own + '/' + group.File, *_log);
    DropStrays(made, group);
    // `seen` is what this tool has published before. In a trial neither that counts nor what is newer: all that was
    // made here replaces what others have put into that catalogue.
    const bool isTrial = _workplace->IsTrial();
    auto seen = isTrial ? CatalogueFile() : ReadNotes<CatalogueFile>(own + '/' + seenPath, *_log);
    const auto folder = delivery->Players();
    auto players = folder.ReadList<CatalogueFile>(listPath);
    DropStrays(players, group);
    const auto whenMade = _order->Made(listPath);
    auto whenPublished = isTrial ? Readings() : _order->Published(listPath);
    // The lambda works on copies, as it runs on a worker. TellOlder gets `fresh`, not `newer`: a
    // record that is set aside may name pictures that aren't in `newer` any more.
    const auto sort = [=] {
        const auto fresh = FindNew(made, seen, places);
        auto newer = fresh;
        const auto older = TakeOlder(newer, whenMade, players, whenPublished);
        // Has to follow TakeOlder, so that pictures named only by the records taken out there go
        // too.
        DropUnnamed(newer, places);
        return std::pair(newer, TellOlder(older, fresh, players, places));
    };
    const auto [newer, older] = co_await OnWorker(sort, token);

    std::vector<std::function<BundleInfo()>> packers;
    for (const auto& [list, entries] : newer)
        for (const auto& [key, entry] : entries) {
            const auto* known = Find(players, list, key);
            // `known` points into `players`, so the packer takes a copy of the entry instead of
            // the pointer.
            packers.push_back(
                [=, known = known ? std::optional(*known) : std::nullopt] { return Pack(entry, known, places); });
        }
    const auto results = co_await _deliveries->Pack(delivery, std::move(packers), token);
    CatalogueFile packed;
    // Relies on the results having the order of the packers, and on `newer` being walked as it was
    // when they were made. With two records and one picture, the third result is the picture's.
    for (auto next = results.begin(); const auto& [list, entries] : newer)
        for (const auto& [key, entry] : entries)
            packed[list][key] = *next++;

    if (!packed.empty())
        _log->Tell("Проверяю, как игроки увидят " + group.Name);
    Outcome outcome{.Older = older.Report};
    // Leaves out the last list, that of pictures: of the three lists of outfits, the sets and then
    // the packs are read.
    for (const auto& list : group.Lists.mid(0, group.Lists.size() - 1)) {
        auto candidate = players;
        Add(packed, candidate);
        // The list being read holds only what is new, so players' other records aren't checked
        // again. The other lists stay complete, for what these records refer to. A set struck out
        // in the first round is no longer in `packed`, so the packs are then read against the
        // players' version of it, if there is one.
        candidate[list] = packed[list];
        for (const auto& [key, flaws] :
            co_await _proofreader->Read(group, list, std::move(candidate), delivery->Folders(), token))
        {
            const auto what = Find(players, list, key) ? "Остаётся как было" : "Не опубликовано";
            outcome.LeftOut +=
                QString("%1: %2: %3").arg(what, places.NameOf(newer.at(list).at(key), list, key), Describe(flaws));
            // Once out of `packed`, the record reaches neither the merged catalogue nor `seen`,
            // and players keep the entry they had.
            packed[list].erase(key);
        }
    }
    // Runs after the proofreading, because the pictures of struck-out records must go as well. It
    // changes its own copy of `packed` and hands that back.
    const auto drop = [=]() mutable {
        DropUnnamed(packed, places);
        return std::pair(packed, TellNew(packed, players, places));
    };
    std::tie(packed, outcome.New) = co_await OnWorker(drop, token);

    auto merged = players;
    // Add creates no empty lists, so this makes sure that the written catalogue has each list of
    // the group.
    for (const auto& list : group.Lists)
        merged.try_emplace(list);
    Add(packed, merged);
    for (const auto& [list, entries] : packed)
        for (const auto& [key, entry] : entries) {
            // `one` is the entry made here, `entry` the one that players get; their bundle names
            // differ when Pack kept the players' entry. The reading is therefore looked up by the
            // first name and noted under the second.
            const auto& one = newer.at(list).at(key);
            const auto reading = whenMade.Of(one.BundleName);
            auto& end = whenPublished.Entries[entry.BundleName].Ended;
            // The number never goes back: 9 stays 9 when this reading ended at 7. A reading
            // without a beginning counts as ended at `now`.
            end = std::max(end, reading.Begun == 0 ? now : reading.Ended);
            // Remembers the name made here. With the players' name, FindNew would take an
            // unchanged entry for a new one each time.
            seen[list].insert_or_assign(key, one);
        }
    Add(older.Others, seen); // the next publication tries what was left out again
    // In a trial `notes` is null, and no notes are written. The tool's own memory comes last: if
    // writing the catalogue or its notes throws, the entries aren't remembered as published.
    const auto write = [=, json = Json::Write(merged),
                           notes = isTrial ? QByteArray() : Json::Write(ReadingsFor(merged, whenPublished))] {
        delivery->Write(listPath, json);
        if (!notes.isNull())
            delivery->Write(BuildOrder::NotesOf(listPath), notes);
        WriteFile(own + '/' + seenPath, Json::Write(seen));
    };
    if (!co_await _deliveries->Finish(delivery, places.PathsOf(merged), places.PathsOf(players), write, token))
        co_return std::nullopt;
    co_return outcome;
}

} // namespace Code
