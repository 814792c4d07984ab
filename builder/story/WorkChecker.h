#pragma once

#include "builder/checks/StoryProof.h"
#include "builder/manifests/OwnBundles.h"
#include "builder/story/StoryJob.h"
#include "platform/Task.h"

#include <set>

namespace Code {

class PublishedBundles;

// Looks for what the game would miss in a job's work. With each thing comes the switch that would have made it.
class WorkChecker
{
public:
    void Construct(PublishedBundles& published) { _published = &published; }

    // Each picture and sound that the lists name must lie in one of the job's bundles, or of those from before.
    Task<Flaws> FindMissingFiles(
        const StoryJob& job, const std::vector<AssetBundlesData>& before, OwnBundles own, std::stop_token token);
    // Finds slides whose texts stand in no table, and slides that only the list or only `slides` has: the texts were
    // written for these.
    static Flaws FindMissingTexts(
        const TextFiles& chapterTexts, const std::set<int>& slides, const DownloadParam& param);

private:
    using Names = std::set<QString>; // of files, relative to the bundle's folder
    Task<Names> ListBefore(std::vector<AssetBundlesData> before, QString name, OwnBundles own, std::stop_token token);

    PublishedBundles* _published = nullptr;
};

} // namespace Code
