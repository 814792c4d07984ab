#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"

#include <QString>

#include <boost/describe.hpp>

#include <optional>

namespace Code {

// The files of a skeletal animation.
struct SpineData
{
    QString Json;
    QString Atlas;
    std::vector<QString> Images;
};
BOOST_DESCRIBE_STRUCT(SpineData, (), (Json, Atlas, Images))

// Brings the content's skeletal animations, which are zip archives, to the device.
class IAnimationFilesLoaderService
{
public:
    virtual ~IAnimationFilesLoaderService() = default;
    // The local folder with the unpacked files. Null for an empty path; fails when the download was given up or the
    // archive is damaged.
    virtual Task<QString> DownloadAnimationFiles(QString src, std::stop_token stop = {}, Progress progress = {}) = 0;
    // The same folder, at once: its files may still be on their way.
    virtual QString FolderOf(const QString& src) = 0;
    // Ends when they are there; fails when they don't come in time, or the archive is damaged.
    virtual Task<> Await(QString folder, std::stop_token stop) = 0;
    // For a folder whose files are damaged: where they are once they were fetched again. Null for a folder that didn't
    // come from the server.
    virtual Task<QString> FetchAnew(QString folder) = 0;
    // What is made of its files is kept by this name: after a correction it is another one.
    virtual QString EditionOf(const QString& folder) const { return folder; }
    // Nothing, and a line in the log, when something is missing.
    virtual std::optional<SpineData> LoadAnimationFiles(const QString& folder) const = 0;
};

} // namespace Code
