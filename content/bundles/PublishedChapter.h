#pragma once

#include "content/bundles/BundleManifests.h"
#include "story/model/ChapterModel.h"

namespace Code {

// One that has got a new id since a save slot has begun it lies under the old one until it is published anew. Null when
// it isn't published at all.
inline const ChapterBundlesData* FindPublished(const StoryBundlesManifest& manifest, const ChapterModel& chapter)
{
    const auto* published = FindChapter(manifest, chapter.ContentId());
    return published ? published : FindChapter(manifest, chapter.id);
}

} // namespace Code
