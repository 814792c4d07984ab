#pragma once

#include "builder/common/DownloadParam.h"
#include "content/bundles/BundleManifests.h"

#include <deque>

namespace Code {

// A bundle in the making: a folder of files, and its record for the story's list.
struct JobFolder
{
    AssetBundlesData Record{};
    bool IsWanted = true; // false for what the tool's switches leave out: its files get names, but aren't fetched
};

// The language of a chapter's "chapter_localized_texts_en_tl_1".
QString TranslationOf(const AssetBundlesData& bundle);

// The folders of one job. The addresses of the files in them don't contain the version, so lists that name these files
// stay right when the files alone are built again.
class JobFolders
{
public:
    // The job writes into an empty temporary folder. Only Keep moves its work into place.
    JobFolders(const QString& outputFolder, const DownloadParam& param, BundleHierarchy hierarchy);

    // Returns the folder of this name. If there is one already, the other arguments count for nothing.
    JobFolder& Add(const QString& name, ContentType content, BundleType type, bool isWanted = true);
    // Another one of the same kind.
    JobFolder& AddLike(const JobFolder& one, const QString& name, bool isPreload);
    JobFolder& AddPreload(const JobFolder& plain) { return AddLike(plain, plain.Record.BundleName + "_preload", true); }

    QString PathOf(const QString& bundleName) const { return _path + ".new/" + bundleName; }
    QString PathOf(const JobFolder& folder) const { return PathOf(folder.Record.BundleName); }
    // Moves the folders that aren't empty into their place, and returns their records.
    std::vector<AssetBundlesData> Keep();

    // Gives the bundle the address of another version.
    static void SetVersion(AssetBundlesData& bundle, uint32_t version);
    // What the files of a bundle are called in it: "assets/assetbundles/tl/tl_1/backgrounds_tl_1/".
    static QString AddressOf(const AssetBundlesData& bundle);
    // Where a bundle's files lie after Keep: relative to the tool's folder, and as a whole path.
    static QString FolderOf(const AssetBundlesData& bundle);
    static QString FolderOf(const QString& outputFolder, const AssetBundlesData& bundle);

private:
    DownloadParam _param;
    BundleHierarchy _hierarchy;
    QString _path;
    // The minute in which the job began. Of what different machines have made, players get what was made last, as its
    // writers have corrected it until then.
    uint32_t _version;
    std::deque<JobFolder> _folders; // a deque, since others hold references to its elements
};

} // namespace Code
