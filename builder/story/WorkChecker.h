#pragma once

#include "builder/story/StoryJob.h"
#include "platform/Task.h"

namespace Code {

class PublishedBundles;

// Reads a job's work as the game will.
class WorkChecker
{
public:
    void Construct(PublishedBundles& published) { _published = &published; }

    // What the switches left out must be in the story's bundles from before. Gives what isn't.
    Task<QStringList> FindMissingFiles(
        const StoryJob& job, const std::vector<AssetBundlesData>& before, QString outputFolder, std::stop_token token);
    // Slides whose texts stand in no table.
    static QStringList FindMissingTexts(const TextFiles& chapterTexts);

private:
    PublishedBundles* _published = nullptr;
};

} // namespace Code
