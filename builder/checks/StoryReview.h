#pragma once

#include "story/model/ChapterModel.h"
#include "story/model/ContentRequests.h"
#include "story/model/StoryModel.h"

namespace Code {

class IChaptersDtoService;
class ISeasonsDtoService;
class ISlidesDtoService;
class IStoriesDtoService;
struct AppSettingsConfig;
struct BuilderSettings;
struct StoryJob;
struct WrittenStory;

// Tells the writer what only shows when all of a story is seen together: points that nobody gets or that nothing gives,
// clothes of nobody, outfits without their pieces, and what the menu's own lists lack.
class StoryReview
{
public:
    void Construct(const BuilderSettings& settings, const AppSettingsConfig& appSettings, IStoriesDtoService& stories,
        IChaptersDtoService& chapters, ISeasonsDtoService& seasons, ISlidesDtoService& slides,
        const IAppServerService& server, IRequestService& requests);

    Task<WrittenStory> Load(Shared<StoryModel> story, Chapters chapters, std::stop_token token) const;
    // To be called when the job has all tables that the chapters share.
    Task<> Read(
        Shared<StoryModel> story, Chapters chapters, WrittenStory written, StoryJob& job, std::stop_token token) const;
    // What players would read in Russian although the story is translated into the language: names of chapters,
    // seasons and the like, which its bundles don't hold.
    Task<> ReadTranslation(
        Shared<StoryModel> story, Chapters chapters, QString locale, StoryJob& job, std::stop_token token) const;

private:
    Task<> CheckMenu(const StoryModel& story, const Chapters& chapters, StoryJob& job, std::stop_token token) const;
    Task<> CheckSeasons(int storyId, StoryJob& job, std::stop_token token) const;
    Task<bool> IsAnyTranslated(Chapters chapters, QString locale, std::stop_token token) const;
    Task<> CheckTables(int storyId, WrittenStory written, StoryJob& job, std::stop_token token) const;

    const BuilderSettings* _settings = nullptr;
    const AppSettingsConfig* _appSettings = nullptr;
    IStoriesDtoService* _stories = nullptr;
    IChaptersDtoService* _chapters = nullptr;
    ISeasonsDtoService* _seasons = nullptr;
    ISlidesDtoService* _slides = nullptr;
    ContentRequests _content;
};

} // namespace Code
