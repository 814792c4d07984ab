#pragma once

#include "content/bundles/BundleManifests.h"
#include "story/model/ChapterModel.h"

namespace Code {

// What is published of a chapter, the likeliest first. It may have got a new id after a save slot had begun it: until
// the reader's place is published anew, that lies under the old one. Who has finished that begins the new one.
inline std::vector<const ChapterBundlesData*> FindPublished(
    const StoryBundlesManifest& manifest, const ChapterModel& chapter, bool isFinished)
{
    std::vector published{FindChapter(manifest, chapter.ContentId())};
    if (chapter.newId != 0 && !isFinished)
        published.push_back(FindChapter(manifest, chapter.id));
    std::erase(published, nullptr);
    return published;
}

} // namespace Code
