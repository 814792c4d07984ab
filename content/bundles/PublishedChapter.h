#pragma once

#include "content/bundles/BundleManifests.h"
#include "story/model/ChapterModel.h"

namespace Code {

// What is published of a chapter, the likeliest first. It may have got a new id after a save slot had begun it: until
// the reader's place is published anew, that lies under the old one, or in a part of it. Who has finished that begins
// the new one.
inline std::vector<const ChapterBundlesData*> FindPublished(
    const StoryBundlesManifest& manifest, const ChapterModel& chapter, bool isFinished)
{
    std::vector published{FindChapter(manifest, chapter.ContentId())};
    const auto* old = chapter.newId != 0 && !isFinished ? FindChapter(manifest, chapter.id) : nullptr;
    published.push_back(old);
    if (!published.front() && old && !old->Slides.IsEmpty())
        for (const auto& other : manifest.ChapterBundles)
            if (!other.Slides.HasAnyOf(old->Slides) &&
                !other.Slides.In(chapter.slides->value_or(std::set<int>())).empty())
                published.push_back(&other);
    std::erase(published, nullptr);
    return published;
}

} // namespace Code
