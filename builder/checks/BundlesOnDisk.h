#pragma once

#include "builder/common/SharedFolder.h"
#include "content/bundles/BundleDownloads.h"

#include <set>

namespace Code {

// Lists and bundles as players will have them, from the disk.
class BundlesOnDisk : public BundleDownloads
{
public:
    // `lists` are what is about to be published; they count before the folders' files. What several folders have is
    // taken from the first.
    void Open(std::vector<SharedFolder> folders, std::map<QString, QByteArray> lists)
    {
        _folders = std::move(folders);
        _lists = std::move(lists);
    }
    Task<QByteArray> DownloadManifestJson(QString uri, std::stop_token token, DownloadEffort effort = {}) override;
    Task<Shared<Bundle>> DownloadAssetBundle(
        QString uri, QString name, QString version, std::stop_token token, DownloadEffort effort = {}) override;
    bool AreOnDisk() const override { return true; }
    bool IsOpening() const { return _opening > 0; }
    Task<> UntilAllIsOpen(std::stop_token token);
    // The names of bundles that were asked for in vain since the last time.
    std::set<QString> TakeMissing() { return std::exchange(_missing, {}); }

private:
    std::vector<SharedFolder> _folders;
    std::map<QString, QByteArray> _lists;
    std::set<QString> _missing;
    int _opening = 0;
};

} // namespace Code
