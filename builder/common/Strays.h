#pragma once

#include "builder/catalogues/CatalogueFile.h"
#include "content/bundles/BundleManifests.h"

namespace Code {

// Remove bundles whose path leads out of the tool's folders, and return their names. Any list may have such: others
// write to the content network, too, and the tool's own lists may have come from there.
QStringList DropStrays(StoryBundlesManifest& manifest);
QStringList DropStrays(CatalogueFile& catalogue, const CatalogueGroup& group);

} // namespace Code
