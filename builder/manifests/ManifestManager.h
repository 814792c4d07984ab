#pragma once

#include "content/bundles/BundleManifests.h"

#include <QStringList>

#include <optional>

namespace Code {

// Plain rules for the lists of bundles.
namespace ManifestManager {

// For a job that doesn't write slides.
constexpr int PreloadSlidesAsBefore = -2;

// What a job has made comes into the list: a bundle that is there already gets the next version, what the job didn't
// make stays. Chapters are told apart by their order. Tells what has changed.
QStringList UpdateStoryBundlesManifest(StoryBundlesManifest& manifest,
    const std::vector<AssetBundlesData>& commonBundles, const std::optional<ChapterBundlesData>& chapter);

// For the next job: the newest folders in use.
void UpdateFolderVersions(StoryBundlesManifest& manifest);

// Both lists as one, when somebody else has published meanwhile: of each bundle the newer one counts.
StoryBundlesManifest Merge(StoryBundlesManifest published, const StoryBundlesManifest& mine);

} // namespace ManifestManager

} // namespace Code
