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

// Gives players what was made of a story, and finds out what they don't get or won't find.
class StoryPublication
{
public:
    void Construct(const BuilderSettings& settings, const Workplace& workplace, const ServedStories& stories,
        const StoryLists& lists, const ChangedTables& tables, ISlidesDtoService& slides, BundlesPublisher& publisher,
        const JobLog& log);

    // `failed` are chapters of which the last build has failed in some language, 0 for what all share: these aren't
    // called ready, though an older version of them may be published. Throws when something stays out.
    Task<> Publish(Shared<StoryModel> story, std::set<int> failed, std::stop_token token) const;
    // Tells the writer when a published story has no card in the menu, so that nobody finds it. `help` says how a card
    // is made.
    void TellMissingCard(const StoryModel& story, const QString& help) const;

private:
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
