#include "builder/manifests/ManifestManager.h"

#include "platform/Log.h"

#include <algorithm>

namespace Code {

namespace {

using Bundles = std::vector<AssetBundlesData>;

AssetBundlesData* Find(Bundles& bundles, const QString& name)
{
    const auto found = std::ranges::find(bundles, name, &AssetBundlesData::BundleName);
    return found == bundles.end() ? nullptr : &*found;
}

void Update(Bundles& bundles, const Bundles& made)
{
    for (auto bundle : made) {
        auto* known = Find(bundles, bundle.BundleName);
        if (!known) {
            Log::Info("Добавлен новый бандл " + bundle.BundleName + '.');
            bundles.push_back(std::move(bundle));
            continue;
        }
        if (known->Url == bundle.Url && Is(bundle.ContentType, ContentType::VideoClip))
            continue; // films are made once
        bundle.LastVersion = std::max(bundle.LastVersion, known->LastVersion + 1);
        Log::Info(QString("Обновлен бандл %1. Старая версия: %2, новая версия: %3")
                      .arg(bundle.BundleName)
                      .arg(known->LastVersion)
                      .arg(bundle.LastVersion));
        *known = std::move(bundle);
    }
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
        else if (known->LastVersion < other.LastVersion)
            *known = other;
}

} // namespace

void ManifestManager::UpdateStoryBundlesManifest(StoryBundlesManifest& manifest,
    const std::vector<AssetBundlesData>& commonBundles, const std::optional<ChapterBundlesData>& chapter)
{
    Update(manifest.CommonBundles, commonBundles);
    if (!chapter)
        return;
    auto& known = ChapterOf(manifest, *chapter);
    known.ChapterId = chapter->ChapterId;
    if (chapter->PreloadSlides != PreloadSlidesAsBefore)
        known.PreloadSlides = chapter->PreloadSlides;
    Update(known.AssetBundles, chapter->AssetBundles);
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
