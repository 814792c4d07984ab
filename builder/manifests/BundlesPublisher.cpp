#include "builder/manifests/BundlesPublisher.h"

#include "builder/checks/Proofreader.h"
#include "builder/common/JobFolders.h"
#include "builder/common/SharedFolder.h"
#include "builder/common/Strays.h"
#include "builder/common/TakeLock.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/BuildOrder.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/manifests/PackAssets.h"
#include "builder/manifests/StoryLists.h"
#include "builder/manifests/StorySelection.h"
#include "platform/Files.h"

namespace Code {

namespace {

// Puts a bundle that was made here into the folder that is published, and gives it the entry under which players find
// it: as long as nothing in it changes, that is the one that they `know`, so that nobody fetches it again.
void Publish(AssetBundlesData& bundle, const AssetBundlesData* known, const OwnBundles& own, const Readings& whenMade,
    const Workplace& workplace)
{
    const auto folder = workplace.Published();
    if (known && known->Url == bundle.Url && known->LastVersion == bundle.LastVersion &&
        whenMade.Of(bundle.Url).IsPublished && folder.Has(bundle.Url))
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
    const OwnBundles& own, const Readings& whenMade, const Workplace& workplace)
{
    const auto folder = workplace.Published(), published = workplace.OwnPublished();
    const auto readTexts = [&](const std::vector<AssetBundlesData>& from, const SharedFolder& where) {
        OwnBundles::Files texts;
        for (const auto& bundle : from)
            if (Is(bundle.ContentType, ContentType::Text))
                texts.merge(own.ReadOwnOrPublished(bundle, where));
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
            Publish(bundle, known == before.end() ? nullptr : &*known, own, whenMade, workplace);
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

Task<std::pair<StoryBundlesManifest, StoryLists::Entries>> PackAll(StoryBundlesManifest story,
    StoryBundlesManifest before, OwnBundles own, Readings whenMade, Workplace workplace, std::stop_token token)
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
            packing.push_back(OnWorker([bundles = *lists[i].first, before = lists[i].second, own, whenMade,
                                           workplace] { return PackAll(bundles, before, own, whenMade, workplace); },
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

// What players have, and what the tool had published itself before others did, is left out without a word.
bool IsKnown(const AssetBundlesData& bundle, const Reading& reading, const std::vector<AssetBundlesData>& published,
    const OwnBundles& own, const SharedFolder& folder)
{
    const auto known = std::ranges::find(published, bundle.BundleName, &AssetBundlesData::BundleName);
    const auto source = own.FolderOf(bundle);
    if (reading.IsPublished || source.isEmpty())
        return true;
    const auto assets = ReadAssets(source, JobFolders::AddressOf(bundle).chopped(1));
    return (known != published.end() && Holds(folder.Read(known->Url), assets)) ||
           (reading.Begun == 0 && Holds(folder.Read(bundle.Url), assets));
}

struct Older
{
    QStringList Report{};
    std::set<QString> Known{}; // addresses
};

Older TellOlder(const StoryBundlesManifest& older, const Readings& whenMade, const StoryBundlesManifest& published,
    const OwnBundles& own, const SharedFolder& folder)
{
    Older told;
    const auto tell = [&](const QString& what, const std::vector<AssetBundlesData>& left,
                          const std::vector<AssetBundlesData>& players) {
        bool isKnown = true;
        for (const auto& bundle : left)
            if (IsKnown(bundle, whenMade.Of(bundle.Url), players, own, folder))
                told.Known.insert(bundle.Url);
            else
                isKnown = false;
        if (!isKnown)
            told.Report += what + ", не всё вышло: " + IsOlderBuild;
    };
    tell("Общее", older.CommonBundles, published.CommonBundles);
    for (const auto& chapter : older.ChapterBundles) {
        const auto* known = FindChapter(published, chapter.ChapterId);
        tell(QString("Серия %1").arg(chapter.ChapterOrder), chapter.AssetBundles,
            known ? known->AssetBundles : std::vector<AssetBundlesData>());
    }
    return told;
}

// All addresses in a list.
std::set<QString> UrlsIn(const StoryBundlesManifest& list)
{
    std::set<QString> urls;
    const auto add = [&](const std::vector<AssetBundlesData>& bundles) {
        for (const auto& bundle : bundles)
            urls.insert(bundle.Url);
    };
    add(list.CommonBundles);
    std::ranges::for_each(list.ChapterBundles, add, &ChapterBundlesData::AssetBundles);
    return urls;
}

// What players get that they didn't have.
QStringList FindNew(const StoryBundlesManifest& before, const StoryBundlesManifest& now)
{
    const auto urls = UrlsIn(before);
    const auto isNew = [&](const std::vector<AssetBundlesData>& bundles) {
        return std::ranges::any_of(bundles, [&](const auto& bundle) { return !urls.contains(bundle.Url); });
    };
    QStringList found;
    if (isNew(now.CommonBundles))
        found += "общее";
    for (const auto& chapter : now.ChapterBundles)
        if (isNew(chapter.AssetBundles))
            found += QString("серия %1").arg(chapter.ChapterOrder);
    return found;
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
    const auto now = co_await _order->Next(entry.Url, token);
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
    const OwnBundles all(made, _workplace->OutputFolder());
    auto whenMade = _order->Made(entry.Url);
    auto whenPublished = _order->Published(entry.Url);
    const auto players = _workplace->IsTrial() ? read(_workplace->OwnPublished()) : published;
    if (_workplace->IsTrial()) // all that its own players haven't had yet replaces what is there
        for (const auto& url : UrlsIn(made))
            if (auto& reading = whenMade.Entries[url]; !reading.IsPublished)
                reading.Begun = reading.Oldest = std::numeric_limits<uint32_t>::max();
    const auto older = ManifestManager::TakeOlder(made, whenMade, players, whenPublished);
    const auto tellOlder = [=] { return TellOlder(older, whenMade, players, all, folder); };
    auto leftOut = co_await OnWorker(tellOlder, token);
    auto wanted = ManifestManager::Merge(players, made);
    wanted.StoryId = made.StoryId;
    if (!made.CommonBundles.empty() || players.CommonBundles.empty()) // these are of one kind
        wanted.IsSlicedCharacter = made.IsSlicedCharacter;
    ManifestManager::FollowStory(wanted, orders);
    auto [packed, known] =
        co_await PackAll(wanted, published, OwnBundles(made, _workplace->OutputFolder()), whenMade, *_workplace, token);
    if (!_workplace->IsTrial())
        co_await _lists->TakeEntries(made.StoryId, known, token);

    const auto before = published;
    StorySelection selection(std::move(published), std::move(packed), std::move(hidden), _workplace->HasWindow());
    auto proof = co_await _proofreader->Read(selection.List(), waiting, token);
    while (selection.Correct(proof))
        proof = co_await _proofreader->Read(selection.List(), waiting, token);
    const auto report = selection.Report(), ofHidden = selection.ReportOfHidden(),
               told = report + ofHidden + leftOut.Report;
    if (selection.IsInVain())
        throw std::runtime_error(
            ("Не опубликовано. " + (told.isEmpty() ? "Ни одна серия не собрана" : told.join('\n'))).toStdString());
    const auto write = [list = selection.List(), folder, entry, workplace = *_workplace]() mutable {
        ManifestManager::UpdateFolderVersions(list);
        folder.Write(entry.Url, Json::Write(list));
        AddToAll(entry, workplace);
    };
    co_await OnWorker(write, token);
    if (!_workplace->IsTrial()) {
        const auto urls = UrlsIn(selection.List());
        for (const auto& url : UrlsIn(made)) {
            const auto moved = known.find(url);
            const auto address = moved == known.end() ? url : moved->second.Url;
            if (!urls.contains(address))
                continue;
            auto reading = whenMade.Of(url);
            if (reading.Begun == 0) // a version of the tool that draws no numbers has made it
                reading.Ended = now;
            if (auto& known = whenPublished.Entries[address]; known.Ended < reading.Ended)
                known = reading;
            leftOut.Known.insert(address);
        }
        ManifestManager::FollowList(whenPublished, selection.List());
        co_await _order->NotePublished(entry.Url, whenPublished, token);
        co_await _lists->NotePublished(made.StoryId, leftOut.Known, token);
    }
    for (const auto& [table, flaws] : proof.Untranslated)
        proof.Remarks.Add(table + ": нет перевода, и игроки увидят по-русски " + Describe(flaws));
    co_return {report, ofHidden, leftOut.Report, FindNew(before, selection.List()), proof.Remarks};
}

} // namespace Code
