/*
 * Goes through a story manifest or a catalogue in place and erases the entries that fail a test of
 * their path and name. Both overloads judge a path by IsPlain, and hand back what they erased
 * instead of failing, so one bad entry doesn't cost the rest of the list.
 */
#include "builder/common/Strays.h"

#include "builder/catalogues/CatalogueItem.h"
#include "builder/common/JobFolders.h"
#include "platform/Files.h"

#include <QDir>

namespace Code {

namespace {

// Whether the tool itself could have written this path: it leads into a folder, without detours such as "..".
bool IsPlain(const QString& path)
{
    // A path with a detour differs from its cleaned form: "a/../b.bundle" becomes "b.bundle". One
    // without a slash, such as "b.bundle", is refused too.
    return IsInside(path) && path.contains('/') && QDir::cleanPath(path) == path;
}

} // namespace

QStringList DropStrays(StoryBundlesManifest& manifest)
{
    QStringList strays;
    const auto drop = [&](std::vector<AssetBundlesData>& bundles) {
        std::erase_if(bundles, [&](const AssetBundlesData& bundle) {
            const bool isStray = !IsPlain(bundle.Url) || !bundle.Url.endsWith(".bundle") ||
                                 !IsPlain(JobFolders::FolderOf(bundle)) || !IsInside(bundle.BundleName);
            if (isStray)
                strays += bundle.BundleName;
            return isStray;
        });
    };
    drop(manifest.CommonBundles);
    for (auto& chapter : manifest.ChapterBundles)
        drop(chapter.AssetBundles);
    return strays;
}

QStringList DropStrays(CatalogueFile& catalogue, const CatalogueGroup& group)
{
    const auto isStray = [&](const BundleInfo& entry) {
        return !IsPlain(CataloguePath(group, entry.AssetAddress)) || !IsInside(entry.BundleName) ||
               !entry.BundleName.endsWith(".bundle");
    };
    QStringList strays;
    for (auto list = catalogue.begin(); list != catalogue.end(); ++list)
        for (auto entry = list.value().begin(); entry != list.value().end();)
            if (isStray(entry.value())) {
                // Read before erase, which leaves the iterator invalid; erase gives the next
                // entry, so only the other branch steps on.
                strays += entry.key();
                entry = list.value().erase(entry);
            } else {
                ++entry;
            }
    return strays;
}

} // namespace Code
