#pragma once

#include "builder/catalogues/CatalogueFile.h"
#include "content/bundles/BundleManifests.h"
#include "platform/Task.h"

#include <QString>

namespace Code {

class BundleAddresses;
struct BuilderSettings;

// Packs folders into bundles, and puts them where the content network takes them from: bundles first, lists last, each
// renamed into its place. What others publish meanwhile stays.
class BundlesPublisher
{
public:
    void Construct(BundleAddresses& addresses, const BuilderSettings& settings);

    // All that the list names and this tool has made. A chapter of which something is neither here nor there is left
    // out; gives those.
    Task<QStringList> Publish(StoryBundlesManifest manifest, StoryManifest entry, std::stop_token token);
    // All that this tool has made since it published the catalogue last. Gives the entries that lead elsewhere.
    Task<QStringList> PublishCatalogue(CatalogueGroup group, std::stop_token token);

private:
    QString PlatformFolder() const;

    BundleAddresses* _addresses = nullptr;
    const BuilderSettings* _settings = nullptr;
};

} // namespace Code
