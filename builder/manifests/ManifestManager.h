#pragma once

#include "content/bundles/BundleManifests.h"

#include <QStringList>

#include <map>
#include <optional>

namespace Code {

// Plain rules for the lists of bundles.
namespace ManifestManager {

// For a job that doesn't write slides.
constexpr int PreloadSlidesAsBefore = -2;

// "TL/TL_1": the folder in which all of a chapter's bundles were made. Empty without any.
QString PlaceOf(const std::vector<AssetBundlesData>& bundles);

// The newest version of that folder that the list names; 0 for none.
uint32_t NewestVersion(const StoryBundlesManifest& manifest, const QString& place);

// What a job has made comes into the list: a bundle that is there already gets the next version, what the job didn't
// make stays, unless the chapter has another number now. Chapters are told apart by their ids. Tells what has changed.
QStringList UpdateStoryBundlesManifest(StoryBundlesManifest& manifest,
    const std::vector<AssetBundlesData>& commonBundles, const std::optional<ChapterBundlesData>& chapter);

// What a job has made, for a chapter or for all, comes from that list into the tool's own, which has nothing else.
void Take(StoryBundlesManifest& own, const StoryBundlesManifest& all, const std::vector<AssetBundlesData>& made,
    std::optional<int> chapterId);

// Chapters that the story no longer has go, the others get their numbers; `orders` has them by id.
void FollowStory(StoryBundlesManifest& manifest, const std::map<int, int>& orders);

// The newest folders in use.
void UpdateFolderVersions(StoryBundlesManifest& manifest);

// Both lists as one, when somebody else has published meanwhile: of each bundle the newer one counts.
StoryBundlesManifest Merge(StoryBundlesManifest published, const StoryBundlesManifest& mine);

} // namespace ManifestManager

} // namespace Code
