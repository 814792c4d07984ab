#pragma once

#include "content/bundles/BundleManifests.h"
#include "story/model/ChapterModel.h"

namespace Code {

// Finds what is published of a chapter; null when there is nothing. A chapter may have got a new id after a save slot
// had begun it: until it is published again, it lies under the old one.
inline const ChapterBundlesData* FindPublished(const StoryBundlesManifest& manifest, const ChapterModel& chapter)
{
    const auto* published = FindChapter(manifest, chapter.ContentId());
    return published ? published : FindChapter(manifest, chapter.id);
}

} // namespace Code
