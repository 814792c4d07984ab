#pragma once

#include "platform/Task.h"
#include "story/model/ChapterModel.h"
#include "story/model/StoryModel.h"

#include <set>

namespace Code {

class BundlesPublisher;
class ChangedTables;
class JobLog;
class MenuAssetsDownloader;
class ServedStories;
class StoryLists;
class Workplace;
struct BuilderSettings;
struct StoryBundlesManifest;

// Gives players what was made of a story, and tells the writer what they don't get or won't find.
class StoryPublication
{
public:
    void Construct(const BuilderSettings& settings, const Workplace& workplace, const ServedStories& stories,
        const StoryLists& lists, const ChangedTables& tables, BundlesPublisher& publisher, MenuAssetsDownloader& cards,
        const JobLog& log);

    // `failed` are chapters of which the last build has failed in some language, 0 for what all share: these aren't
    // called ready, though an older version of them may be published.
    Task<> Publish(Shared<StoryModel> story, std::set<int> failed, std::stop_token token) const;
    // Tells the writer when a published story has no card in the menu, so that nobody finds it, or an old one. `help`
    // says how a new card is made.
    Task<> TellOldCard(Shared<StoryModel> story, QString help, std::stop_token token) const;

private:
    Task<> TellChanged(int storyId, StoryBundlesManifest players, std::stop_token token) const;
    void TellAwaited(const Chapters& chapters, const StoryBundlesManifest& published) const;
    void TellHidden(const StoryModel& story, const Chapters& chapters, const std::set<int>& ready) const;

    const BuilderSettings* _settings = nullptr;
    const Workplace* _workplace = nullptr;
    const ServedStories* _stories = nullptr;
    const StoryLists* _lists = nullptr;
    const ChangedTables* _tables = nullptr;
    BundlesPublisher* _publisher = nullptr;
    MenuAssetsDownloader* _cards = nullptr;
    const JobLog* _log = nullptr;
};

} // namespace Code
