#include "builder/manifests/BundlesPublisher.h"

#include "builder/JobLog.h"
#include "builder/checks/Proofreader.h"
#include "builder/common/Explain.h"
#include "builder/common/JobFolders.h"
#include "builder/common/Strays.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/Assets.h"
#include "builder/manifests/BuildOrder.h"
#include "builder/manifests/Delivery.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/manifests/StoryLists.h"
#include "builder/manifests/StorySelection.h"
#include "builder/story/ServedStories.h"
#include "platform/Files.h"

namespace Code {

// What the story will have, once that is ready.
struct BundlesPublisher::Merged
{
    Code::Chapters Chapters{};     // as the content server has them
    StoryBundlesManifest Before{}; // what is published
    StoryBundlesManifest Made{};   // what was made here, unless others have built it later
    StoryBundlesManifest Wanted{}; // both as one
    Readings WhenMade{}, WhenPublished{};
    QStringList Older{};              // of the rest: what players don't get
    std::set<QString> HadByPlayers{}; // and addresses of what they have, or had, all the same
};

struct BundlesPublisher::Packed
{
    StoryBundlesManifest List{};
    StoryLists::Entries Renamed{}; // of what was made here, and players find under another address
};

namespace {

using ManifestManager::UrlsIn;

using Bundles = std::vector<AssetBundlesData>;

// What bundles are packed from, and for whom.
struct Packing
{
    OwnBundles Own;
    Readings WhenMade;
    Workplace Place;
    SharedFolder OwnPlayers; // of the content's own catalogue
    std::shared_ptr<Delivery> To;
    std::stop_token Stop;
};

// Packs a bundle that was made here, and returns the entry under which players find it. As long as nothing in it
// changes that is the one that they know, so that nobody fetches it again.
AssetBundlesData PackOwn(AssetBundlesData bundle, const AssetBundlesData* known, const Packing& packing)
{
    const auto& players = packing.To->Players();
    if (known && known->Url == bundle.Url && known->LastVersion == bundle.LastVersion &&
        packing.WhenMade.Of(bundle.Url).IsPublished && players.Has(bundle.Url))
        return bundle;
    const auto assets = ReadAssets(packing.Own.FolderOf(bundle), JobFolders::AddressOf(bundle).chopped(1));
    const auto isAt = [&](const QString& url) { return Holds(players.Read(url, packing.Stop), assets); };
    if (known && isAt(known->Url))
        return *known;
    if (known)
        ManifestManager::MakeNewer(bundle, *known);
    if (players.Has(bundle.Url)) {
        if (isAt(bundle.Url))
            return bundle;
        ThrowIfStopped(packing.Stop); // the tool may be closing
        // Another machine has made this version, too.
        const auto place = bundle.Url.section('/', 0, 1);
        JobFolders::SetVersion(bundle, packing.Place.NextVersion(place, bundle.FolderVersion));
    }
    packing.To->Add(bundle.Url, Bundle::Pack(assets), packing.Stop);
    return bundle;
}

// The same for what others have made: it comes from the content's own catalogue. Nothing when it lies nowhere.
std::optional<AssetBundlesData> TakeOthers(const AssetBundlesData& bundle, const Packing& packing)
{
    if (packing.To->Players().Has(bundle.Url))
        return bundle;
    if (const auto bytes = packing.OwnPlayers.Read(bundle.Url, packing.Stop); !bytes.isNull())
        packing.To->Add(bundle.Url, bytes, packing.Stop);
    else if (!packing.Own.Has(bundle))
        return {};
    return bundle;
}

// Drops what the lists among the bundles don't name any more, unless players have the same lists. `before` is what they
// have.
Bundles FollowLists(Bundles bundles, const Bundles& before, const Packing& packing)
{
    const auto readTexts = [&](const Bundles& from, const SharedFolder& where) {
        OwnBundles::Files texts;
        for (const auto& bundle : from)
            if (Is(bundle.ContentType, ContentType::Text))
                texts.merge(packing.Own.ReadOwnOrPublished(bundle, where));
        return texts;
    };
    if (const auto texts = readTexts(bundles, packing.OwnPlayers);
        bundles.size() != before.size() || texts != readTexts(before, packing.To->Players()))
        ManifestManager::FollowLists(bundles, texts);
    return bundles;
}

// What players have, and what the tool had published itself before others did, is left out without a word.
bool IsKnown(const AssetBundlesData& bundle, const Reading& reading, const std::vector<AssetBundlesData>& published,
    const OwnBundles& own, const SharedFolder& folder, const std::stop_token& stop)
{
    const auto known = std::ranges::find(published, bundle.BundleName, &AssetBundlesData::BundleName);
    const auto source = own.FolderOf(bundle);
    if (reading.IsPublished || source.isEmpty())
        return true;
    const auto assets = ReadAssets(source, JobFolders::AddressOf(bundle).chopped(1));
    return (known != published.end() && Holds(folder.Read(known->Url, stop), assets)) ||
           (reading.Begun == 0 && Holds(folder.Read(bundle.Url, stop), assets));
}

// Returns the report, and the addresses of what players have, or had, all the same.
std::pair<QStringList, std::set<QString>> TellOlder(const StoryBundlesManifest& older, const Readings& whenMade,
    const StoryBundlesManifest& published, const OwnBundles& own, const SharedFolder& folder,
    const std::stop_token& stop)
{
    QStringList report;
    std::set<QString> known;
    const auto tell = [&](const QString& what, const std::vector<AssetBundlesData>& left,
                          const std::vector<AssetBundlesData>& players) {
        bool isKnown = true;
        for (const auto& bundle : left)
            if (IsKnown(bundle, whenMade.Of(bundle.Url), players, own, folder, stop))
                known.insert(bundle.Url);
            else
                isKnown = false;
        if (!isKnown)
            report += what + ", не всё вышло: " + IsOlderBuild;
    };
    tell("Общее", older.CommonBundles, published.CommonBundles);
    for (const auto& chapter : older.ChapterBundles) {
        const auto* players = FindChapter(published, chapter.ChapterId);
        tell(QString("Серия %1").arg(chapter.ChapterOrder), chapter.AssetBundles,
            players ? players->AssetBundles : std::vector<AssetBundlesData>());
    }
    return std::pair(report, known);
}

// Addresses that somebody may go by before the list is written: devices by those of the list before, other stories by
// those of films, which tell what is in them.
std::set<QString> KnownIn(const StoryBundlesManifest& before, const StoryBundlesManifest& list)
{
    auto known = UrlsIn(before);
    for (const auto& bundle : list.CommonBundles)
        if (Is(bundle.ContentType, ContentType::VideoClip))
            known.insert(bundle.Url);
    return known;
}

const QString AllStories = "AssetBundlesManifest.json";

// Null when the story is in that list.
QByteArray AddToAll(const StoryManifest& entry, const SharedFolder& players, bool isProd, const QString& platform)
{
    auto all = players.ReadList<AssetBundlesManifest>(AllStories);
    std::erase_if(all.StoryManifestos, [&](const StoryManifest& story) {
        return !IsInside(story.Url) || (story.StoryId == entry.StoryId && story.Url != entry.Url);
    });
    if (std::ranges::find(all.StoryManifestos, entry.StoryId, &StoryManifest::StoryId) != all.StoryManifestos.end())
        return {};
    all.IsProd = isProd;
    all.Platform = platform;
    all.StoryManifestos.push_back(entry);
    return Json::Write(all);
}

} // namespace

void BundlesPublisher::Construct(const Workplace& workplace, const BuildOrder& order, const StoryLists& lists,
    const ServedStories& stories, const Proofreader& proofreader, const Deliveries& deliveries, const JobLog& log)
{
    _order = &order;
    _workplace = &workplace;
    _lists = &lists;
    _stories = &stories;
    _proofreader = &proofreader;
    _deliveries = &deliveries;
    _log = &log;
}

Task<BundlesPublisher::Packed> BundlesPublisher::Pack(
    Shared<Merged> merged, std::shared_ptr<Delivery> delivery, std::stop_token token) const
{
    auto story = merged->Wanted;
    const auto& before = merged->Before;
    const auto packing = std::make_shared<const Packing>(OwnBundles(merged->Made, _workplace->OutputFolder()),
        merged->WhenMade, *_workplace, _workplace->OwnPublished(), delivery, token);
    std::vector<std::pair<Bundles*, Bundles>> lists{{&story.CommonBundles, before.CommonBundles}};
    for (auto& chapter : story.ChapterBundles) {
        const auto* published = FindChapter(before, chapter.ChapterId);
        lists.emplace_back(&chapter.AssetBundles, published ? published->AssetBundles : Bundles());
    }
    std::vector<Task<Bundles>> following;
    for (const auto& [bundles, known] : lists)
        following.push_back(OnWorker([=, bundles = *bundles] { return FollowLists(bundles, known, *packing); }, token));
    std::vector<std::function<std::optional<AssetBundlesData>()>> packers;
    for (size_t i = 0; i < lists.size(); ++i) {
        co_await Settled(following[i]);
        *lists[i].first = following[i].Result();
        for (const auto& bundle : *lists[i].first)
            packers.push_back([=, known = lists[i].second] {
                if (packing->Own.FolderOf(bundle).isEmpty())
                    return TakeOthers(bundle, *packing);
                const auto before = std::ranges::find(known, bundle.BundleName, &AssetBundlesData::BundleName);
                return std::optional(PackOwn(bundle, before == known.end() ? nullptr : &*before, *packing));
            });
    }
    const auto entries = co_await _deliveries->Pack(delivery, std::move(packers), token);
    Packed packed;
    for (auto next = entries.begin(); const auto& [bundles, known] : lists)
        for (const auto& bundle : std::exchange(*bundles, {}))
            if (const auto& entry = *next++) {
                bundles->push_back(*entry);
                if (entry->Url != bundle.Url)
                    packed.Renamed[bundle.Url] = *entry;
            }
    packed.List = std::move(story);
    co_return packed;
}

Task<BundlesPublisher::Outcome> BundlesPublisher::Publish(StoryManifest entry, std::stop_token token) const
{
    const auto delivery = co_await _deliveries->Begin(entry.Url, Quoted(entry.StoryName), token);
    while (true)
        if (const auto outcome = co_await TryToPublish(entry, delivery, token))
            co_return *outcome;
}

Task<BundlesPublisher::Merged> BundlesPublisher::Merge(
    StoryManifest entry, std::shared_ptr<Delivery> delivery, std::stop_token token) const
{
    const auto read = [&](const SharedFolder& from) {
        auto list = from.ReadList<StoryBundlesManifest>(entry.Url);
        DropStrays(list);
        return list;
    };
    const auto folder = delivery->Players();
    Merged merged{.Before = read(folder)};
    const bool isTrial = _workplace->IsTrial();
    const auto players = isTrial ? read(_workplace->OwnPublished()) : merged.Before;
    merged.Chapters = co_await _stories->LoadAllChapters(entry.StoryId, token);
    std::map<int, int> orders;
    for (const auto& chapter : merged.Chapters)
        orders[chapter->id] = chapter->order;

    auto& made = merged.Made = _lists->ReadOwn(entry.StoryId).List();
    ManifestManager::FollowStory(made, orders);
    const OwnBundles all(made, _workplace->OutputFolder());
    auto& whenMade = merged.WhenMade = _order->Made(entry.Url);
    merged.WhenPublished = _order->Published(entry.Url);
    if (isTrial) // all that its own players haven't had yet replaces what is there
        for (const auto& url : ManifestManager::UrlsIn(made))
            if (auto& reading = whenMade.Entries[url]; !reading.IsPublished)
                reading.Begun = reading.Oldest = std::numeric_limits<uint32_t>::max();
    const auto older = ManifestManager::TakeOlder(made, whenMade, players, merged.WhenPublished);
    const auto tellOlder = [=, whenMade = whenMade] { return TellOlder(older, whenMade, players, all, folder, token); };
    std::tie(merged.Older, merged.HadByPlayers) = co_await OnWorker(tellOlder, token);

    auto& wanted = merged.Wanted = ManifestManager::Merge(players, made);
    wanted.StoryId = entry.StoryId;
    if (!made.CommonBundles.empty() || players.CommonBundles.empty()) // these are of one kind
        wanted.IsSlicedCharacter = made.IsSlicedCharacter;
    ManifestManager::FollowStory(wanted, orders);
    co_return merged;
}

Task<std::optional<BundlesPublisher::Outcome>> BundlesPublisher::TryToPublish(
    StoryManifest entry, std::shared_ptr<Delivery> delivery, std::stop_token token) const
{
    const auto now = co_await _order->NextAfterPublished(entry.Url, token);
    delivery->ReadLists();
    const auto merged = std::make_shared<Merged>(co_await Merge(entry, delivery, token));
    const auto& before = merged->Before;
    const auto packed = co_await Pack(merged, delivery, token);

    _log->Tell("Проверяю, как игроки откроют историю " + Quoted(entry.StoryName));
    std::set<int> hidden;
    Chapters waiting; // new hidden ones: they are published once they lack nothing
    for (const auto& chapter : merged->Chapters)
        if (!chapter->isEnabled) {
            hidden.insert(chapter->id);
            if (!FindChapter(before, chapter->id))
                waiting.push_back(chapter);
        }
    StorySelection selection(before, packed.List, std::move(hidden), _workplace->HasWindow());
    auto proof = co_await _proofreader->Read(selection.List(), waiting, delivery->Folders(), token);
    while (selection.Correct(proof))
        proof = co_await _proofreader->Read(selection.List(), waiting, delivery->Folders(), token);
    const auto report = selection.Report(), ofHidden = selection.ReportOfHidden(),
               told = report + ofHidden + merged->Older;
    if (selection.IsInVain())
        throw std::runtime_error(
            ("Не опубликовано. " + (told.isEmpty() ? "Ни одна серия не собрана" : told.join('\n'))).toStdString());

    auto list = selection.List();
    ManifestManager::UpdateFolderVersions(list);
    const auto urls = ManifestManager::UrlsIn(list);
    auto whenPublished = merged->WhenPublished;
    auto published = merged->HadByPlayers; // of what was made here
    for (const auto& url : ManifestManager::UrlsIn(merged->Made)) {
        const auto renamed = packed.Renamed.find(url);
        const auto address = renamed == packed.Renamed.end() ? url : renamed->second.Url;
        if (!urls.contains(address))
            continue;
        auto reading = merged->WhenMade.Of(url);
        if (reading.Begun == 0) // a version of the tool that draws no numbers has made it
            reading.Ended = now;
        if (auto& known = whenPublished.Entries[address]; known.Ended < reading.Ended)
            known = reading;
        published.insert(address);
    }
    ManifestManager::FollowList(whenPublished, list);
    const bool isTrial = _workplace->IsTrial();
    const auto write = [=, json = Json::Write(list), notes = isTrial ? QByteArray() : Json::Write(whenPublished),
                           isProd = _workplace->Catalogue() == "Prod", platform = _workplace->Platform()] {
        const auto all = AddToAll(entry, delivery->Players(), isProd, platform); // first: it may be damaged
        delivery->Write(entry.Url, json);
        if (!notes.isNull())
            delivery->Write(BuildOrder::NotesOf(entry.Url), notes);
        if (!all.isNull())
            delivery->Write(AllStories, all);
    };
    if (!co_await _deliveries->Finish(delivery, urls, KnownIn(before, list), write, token))
        co_return std::nullopt;
    if (!isTrial) {
        auto renamed = packed.Renamed;
        std::erase_if(renamed, [&](const auto& one) { return !urls.contains(one.second.Url); });
        co_await _lists->TakeEntries(entry.StoryId, renamed, {});
        co_await _lists->NotePublished(entry.StoryId, published, {});
    }
    co_return Outcome{report, ofHidden, merged->Older, before, list, merged->Made, proof.Remarks, proof.Untranslated,
        merged->Chapters};
}

} // namespace Code
