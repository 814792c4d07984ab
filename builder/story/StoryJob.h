#pragma once

#include "builder/common/AssetAddressableStorage.h"

#include <map>
#include <set>

namespace Code {

using TextFiles = std::map<QString, QByteArray>; // by file name

// What a job has made so far.
struct StoryJob
{
    StoryJob(const QString& outputFolder, const DownloadParam& param, BundleHierarchy hierarchy)
        : Param(param), Folders(outputFolder, param, hierarchy)
    {
    }
    StoryJob(const StoryJob&) = delete;

    // Tells when the content names no picture where it should.
    void Require(const QString& source, const QString& whose)
    {
        if (source.isEmpty())
            Remarks += "Отсутствует url для " + whose;
    }

    const DownloadParam Param;
    JobFolders Folders;
    AssetAddressableStorage Files{};
    std::map<JobFolder*, TextFiles> Texts{}; // what is written; the rest of such a bundle stays as it was
    std::set<int> Slides{};                  // that the new texts are for, when their list stays as it was
    bool IsUntranslated = false;             // all its texts are Russian, though another language was asked for
    std::vector<AssetBundlesData> Ready{};   // made once for all versions
    QStringList Missing{};
    QStringList Remarks{}; // on the content; they hold nothing up
};

} // namespace Code
