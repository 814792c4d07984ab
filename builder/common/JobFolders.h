#pragma once

#include "builder/common/DownloadParam.h"
#include "content/bundles/BundleManifests.h"

#include <deque>

namespace Code {

// A bundle in the making: a folder of files, and its record for the story's list.
struct JobFolder
{
    AssetBundlesData Record{};
    bool IsWanted = true; // of what the switches leave out only the names are worked out
};

// The language of a chapter's "chapter_localized_texts_en_tl_1".
QString TranslationOf(const AssetBundlesData& bundle);

// The folders of one job. A file's address doesn't name the version: so lists go on to fit what is built again apart
// from them.
class JobFolders
{
public:
    // They stand aside, and empty, until Keep.
    JobFolders(const QString& outputFolder, const DownloadParam& param, BundleHierarchy hierarchy);

    // The same one for the same name. Ask for the rest only the first time.
    JobFolder& Add(const QString& name, ContentType content, BundleType type, bool isWanted = true);
    JobFolder& AddPreload(const JobFolder& plain);

    QString PathOf(const QString& bundleName) const { return _path + ".new/" + bundleName; }
    QString PathOf(const JobFolder& folder) const { return PathOf(folder.Record.BundleName); }
    // Puts those that hold something into their place, and gives their records.
    std::vector<AssetBundlesData> Keep();

    // What the files of a bundle are called in it: "assets/assetbundles/tl/tl_1/backgrounds_tl_1/".
    static QString AddressOf(const AssetBundlesData& bundle);
    // Where its files lie, once they were kept: within the tool's folder, and the whole path.
    static QString FolderOf(const AssetBundlesData& bundle);
    static QString FolderOf(const QString& outputFolder, const AssetBundlesData& bundle);

private:
    DownloadParam _param;
    BundleHierarchy _hierarchy;
    QString _path;
    std::deque<JobFolder> _folders; // nobody's folder moves
};

} // namespace Code
