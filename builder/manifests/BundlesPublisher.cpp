#include "builder/manifests/BundlesPublisher.h"

#include "builder/checks/Proofreader.h"
#include "builder/common/JobFolders.h"
#include "builder/common/SharedFolder.h"
#include "builder/common/Strays.h"
#include "builder/common/TakeLock.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/manifests/PackAssets.h"
#include "builder/manifests/StoryLists.h"
#include "builder/manifests/StorySelection.h"
#include "platform/Files.h"

namespace Code {

namespace {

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

} // namespace Code
