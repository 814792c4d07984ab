#include "builder/manifests/ManifestManager.h"

#include <algorithm>

namespace Code {

namespace {

using Bundles = std::vector<AssetBundlesData>;

AssetBundlesData* Find(Bundles& bundles, const QString& name)
{
    const auto found = std::ranges::find(bundles, name, &AssetBundlesData::BundleName);
    return found == bundles.end() ? nullptr : &*found;
}

// `tellAdded` and `tellReplaced` put into words what happens to each.
template <class Added, class Replaced>
QStringList Update(Bundles& bundles, const Bundles& made, const Added& tellAdded, const Replaced& tellReplaced)
{
    QStringList changes;
    for (auto bundle : made) {
        auto* known = Find(bundles, bundle.BundleName);
        if (!known) {
            changes += tellAdded(bundle);
            bundles.push_back(std::move(bundle));
            continue;
        }
        if (known->Url == bundle.Url && Is(bundle.ContentType, ContentType::VideoClip))
            continue; // films are made once
        bundle.LastVersion = std::max(bundle.LastVersion, known->LastVersion + 1);
        changes += tellReplaced(*known, bundle);
        *known = std::move(bundle);
    }
    return changes;
}

QStringList UpdateCommon(StoryBundlesManifest& manifest, const Bundles& made)
{
    const auto tellAdded = [&](const AssetBundlesData& bundle) {
        return QString("Добавлен новый общий бандл %1 в историю %2.").arg(bundle.BundleName).arg(manifest.StoryId);
    };
    const auto tellReplaced = [](const AssetBundlesData& before, const AssetBundlesData& bundle) {
        return QString("Заменен общий бандл %1 на более новую версию. Новая версия: %2. Обновлен url: %3.")
            .arg(bundle.BundleName)
            .arg(bundle.LastVersion)
            .arg(before.Url == bundle.Url ? "False" : "True");
    };
    return Update(manifest.CommonBundles, made, tellAdded, tellReplaced);
}

QStringList UpdateChapter(ChapterBundlesData& chapter, const Bundles& made)
{
    const auto tellAdded = [&](const AssetBundlesData& bundle) {
        return QString("Добавлен новый бандл %1 в главу %2.").arg(bundle.BundleName).arg(chapter.ChapterOrder);
    };
    const auto tellReplaced = [](const AssetBundlesData& before, const AssetBundlesData& bundle) {
        return QString("Обновлен бандл %1. Старая версия: %2, новая версия: %3")
            .arg(bundle.BundleName)
            .arg(before.LastVersion)
            .arg(bundle.LastVersion);
    };
    return Update(chapter.AssetBundles, made, tellAdded, tellReplaced);
}

ChapterBundlesData& ChapterOf(StoryBundlesManifest& manifest, const ChapterBundlesData& chapter)
{
    auto& chapters = manifest.ChapterBundles;
    const auto place = std::ranges::lower_bound(chapters, chapter.ChapterOrder, {}, &ChapterBundlesData::ChapterOrder);
    if (place != chapters.end() && place->ChapterOrder == chapter.ChapterOrder)
        return *place;
    auto added = chapter;
    added.AssetBundles.clear();
    if (added.PreloadSlides == ManifestManager::PreloadSlidesAsBefore)
        added.PreloadSlides = -1;
    return *chapters.insert(place, std::move(added));
}

uint32_t NewestFolder(const Bundles& bundles)
{
    uint32_t newest = 0;
    for (const auto& bundle : bundles)
        newest = std::max(newest, bundle.FolderVersion);
    return newest;
}

void TakeNewer(Bundles& bundles, const Bundles& others)
{
    for (const auto& other : others)
        if (auto* known = Find(bundles, other.BundleName); !known)
            bundles.push_back(other);
        else if (std::pair(known->LastVersion, known->FolderVersion) <
                 std::pair(other.LastVersion, other.FolderVersion))
            *known = other;
}

} // namespace

QStringList ManifestManager::UpdateStoryBundlesManifest(StoryBundlesManifest& manifest,
    const std::vector<AssetBundlesData>& commonBundles, const std::optional<ChapterBundlesData>& chapter)
{
    if (!chapter)
        return UpdateCommon(manifest, commonBundles);
    auto& known = ChapterOf(manifest, *chapter);
    known.ChapterId = chapter->ChapterId;
    if (chapter->PreloadSlides != PreloadSlidesAsBefore)
        known.PreloadSlides = chapter->PreloadSlides;
    return UpdateChapter(known, chapter->AssetBundles);
}

void ManifestManager::UpdateFolderVersions(StoryBundlesManifest& manifest)
{
    manifest.CommonFolderVersion = NewestFolder(manifest.CommonBundles);
    for (auto& chapter : manifest.ChapterBundles)
        chapter.FolderVersion = NewestFolder(chapter.AssetBundles);
}

StoryBundlesManifest ManifestManager::Merge(StoryBundlesManifest published, const StoryBundlesManifest& mine)
{
    TakeNewer(published.CommonBundles, mine.CommonBundles);
    for (const auto& chapter : mine.ChapterBundles) {
        auto& known = ChapterOf(published, chapter);
        if (NewestFolder(known.AssetBundles) <= NewestFolder(chapter.AssetBundles))
            known.PreloadSlides = chapter.PreloadSlides;
        TakeNewer(known.AssetBundles, chapter.AssetBundles);
    }
    UpdateFolderVersions(published);
    return published;
}

} // namespace Code
