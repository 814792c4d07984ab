#pragma once

#include "builder/checks/StoryProof.h"
#include "builder/manifests/OwnBundles.h"
#include "builder/story/StoryJob.h"
#include "platform/Task.h"

#include <set>

namespace Code {

class PublishedBundles;

// Reads a job's work as the game will.
class WorkChecker
{
public:
    void Construct(PublishedBundles& published) { _published = &published; }

    // What isn't there, and the switch that would have made it.

    // Each picture and sound that the lists name must lie in one of the job's bundles, or of those from before.
    Task<Flaws> FindMissingFiles(
        const StoryJob& job, const std::vector<AssetBundlesData>& before, OwnBundles own, std::stop_token token);
    // Slides whose texts stand in no table, and where the list isn't that of the slides that they are for.
    static Flaws FindMissingTexts(
        const TextFiles& chapterTexts, const std::set<int>& slides, const DownloadParam& param);

private:
    using Names = std::set<QString>; // counted from the bundle's own folder
    Task<Names> ListBefore(std::vector<AssetBundlesData> before, QString name, OwnBundles own, std::stop_token token);

    PublishedBundles* _published = nullptr;
};

} // namespace Code
