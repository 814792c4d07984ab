#pragma once

#include "builder/story/PublishedStory.h"
#include "platform/Task.h"
#include "story/model/StoryModel.h"

namespace Code {

class BundlesPublisher;
class ChangedTables;
class ISlidesDtoService;
class JobLog;
class ServedStories;
class StoryLists;
class Workplace;
struct BuilderSettings;

// The last build of a part of a story: of a chapter, or of what all share (StoryLists::OfAllChapters).
struct FailedBuild
{
    int Part = 0;
    QString Locale{};
    uint32_t When = 0; // by BuildOrder
};

// Gives players what was made of a story, and finds out what they don't get or won't find.
class StoryPublication
{
public:
    void Construct(const BuilderSettings& settings, const Workplace& workplace, const ServedStories& stories,
        const StoryLists& lists, const ChangedTables& tables, ISlidesDtoService& slides, BundlesPublisher& publisher,
        const JobLog& log);

    // What has `failed` isn't called ready, though an older version of it may be published, unless somebody else has
    // built and published it since. Throws when something stays out.
    Task<> Publish(Shared<StoryModel> story, std::vector<FailedBuild> failed, std::stop_token token) const;
    // Tells the writer when a published story has no card in the menu, so that nobody finds it. `help` says how a card
    // is made.
    void TellMissingCard(const StoryModel& story, const QString& help) const;

private:
    std::set<int> FindFailed(const std::vector<FailedBuild>& failed, const StoryBundlesManifest& now) const;
    Task<std::map<int, Flaws>> FindCorrected(PublishedStory known, std::stop_token token) const;
    Chapters FindOldTitles(const PublishedStory& known) const; // chapters that begin with a picture of before
    Task<std::map<QString, Chapters>> FindUnbuilt(PublishedStory known, std::stop_token token) const;
    void TellHidden(const StoryModel& story) const;

    const BuilderSettings* _settings = nullptr;
    const Workplace* _workplace = nullptr;
    const ServedStories* _stories = nullptr;
    const StoryLists* _lists = nullptr;
    const ChangedTables* _tables = nullptr;
    ISlidesDtoService* _slides = nullptr;
    BundlesPublisher* _publisher = nullptr;
    const JobLog* _log = nullptr;
};

} // namespace Code
