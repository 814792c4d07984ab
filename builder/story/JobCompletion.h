#pragma once

#include "builder/manifests/BuildOrder.h"
#include "builder/manifests/OwnBundles.h"
#include "builder/story/StoryJob.h"
#include "platform/Task.h"

namespace Code {

class JobLog;
class PublishedBundles;
class ServedStories;
class StoryLists;
class WorkChecker;
class Workplace;

// Ends a job that has read all its tables and files: completes and checks its work, and enters it into the story's
// list. When something is missing, it tells what, throws, and everything stays as it was.
class JobCompletion
{
public:
    void Construct(const ServedStories& stories, const StoryLists& lists, PublishedBundles& published,
        WorkChecker& checker, const Workplace& workplace, const BuildOrder& order, const JobLog& log);

    Task<> Finish(StoryJob& job, StoryBundlesManifest manifest, std::optional<ChapterBundlesData> chapter,
        std::stop_token token) const;

private:
    Task<> WriteTexts(
        StoryJob& job, const std::vector<AssetBundlesData>& before, OwnBundles own, std::stop_token token) const;
    // The job fails when it would undress players who have an outfit.
    Task<> CheckOutfits(
        StoryJob& job, std::vector<AssetBundlesData> before, OwnBundles own, std::stop_token token) const;

    Readings Date(const StoryJob& job, const std::vector<AssetBundlesData>& records, const ChapterBundlesData* chapter,
        uint32_t ended) const;

    const ServedStories* _stories = nullptr;
    const StoryLists* _lists = nullptr;
    PublishedBundles* _published = nullptr;
    WorkChecker* _checker = nullptr;
    const Workplace* _workplace = nullptr;
    const BuildOrder* _order = nullptr;
    const JobLog* _log = nullptr;
};

} // namespace Code
