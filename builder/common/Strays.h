#pragma once

#include "builder/catalogues/CatalogueFile.h"
#include "content/bundles/BundleManifests.h"

namespace Code {

// Lists have come from the content network at one time or another, the tool's own ones too. An entry that leads out of
// the tool's folders is nobody's bundle and goes. Both give the names of such.
QStringList DropStrays(StoryBundlesManifest& manifest);
QStringList DropStrays(CatalogueFile& catalogue, const CatalogueGroup& group);

} // namespace Code
