#pragma once

#include "economy/IOpenChapter.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"
#include "story/model/SlideModel.h"
#include "story/model/StoryContent.h"

namespace Code {

class CatalogueLoader;
class ChapterContents;
class ChaptersModelsStorage;
class IAssetBundleService;
class IChaptersModelService;
class ILocalizationManager;
class ISlotsProgress;
struct OpenStory;
struct ReadingPlace;

// Which chapter of the open story its reader is in, and what follows it.
class ReadersChapter : public IOpenChapter
{
public:
    void Construct(OpenStory& open, ChapterContents& contents, CatalogueLoader& catalogue,
        const ChaptersModelsStorage& catalogueChapters, IChaptersModelService& chapters, ISlotsProgress& slotsService,
        IAssetBundleService& bundles, const AppSettingsConfig& settings, const ILocalizationManager& localization);

    // Loads the story's chapters as they are today; everything below goes by them.
    Task<> LoadChapters(std::stop_token token);
    // Finds the chapter in which the reader is, or with `moveOnNextChapter` the one that they read next, and makes it
    // the open one. False when there is nothing to read.
    Task<bool> Find(bool moveOnNextChapter, std::stop_token token);
    StoryContent ContentOfChapter(std::stop_token token) const;
    // Whose points the open chapter's ways ask for, beside its own story's.
    std::set<int> OtherStories() const;
    // Notes which slides the open chapter has: only they tell whether the reader's is there.
    void LearnSlides(const ChapterModel& chapter) const;
    // Fetches the slides of the next chapter. The saves of the open one note them, so that it is recognised later even
    // if the studio has changed its id.
    Task<> LearnFollowing() const;
    bool IsAllRead() const;
    bool IsPublished(const ChapterModel& chapter) const;
    void FindFollowing(const ChapterModel& chapter);
    // Finds out which chapter follows the open one now: the studio may have changed that since it was opened.
    Task<> LookForNext();
    // Asks anew which slides the open chapter has: the studio may have written it anew while its end was on the screen.
    Task<> LookAgain(std::stop_token stop) const;
    // Reads anew what the menu offers. A failure is only logged.
    Task<> LoadNews(std::stop_token token) const;
    Task<int> FindNewId(int contentId, std::stop_token stop) override;

private:
    Task<Shared<Chapters>> GetChapters(std::stop_token token) const;
    void TakeNewId(const ReadingPlace& place);

    OpenStory* _open = nullptr;
    ChapterContents* _contents = nullptr;
    CatalogueLoader* _catalogue = nullptr;
    const ChaptersModelsStorage* _catalogueChapters = nullptr;
    IChaptersModelService* _chapters = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    IAssetBundleService* _bundles = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    const ILocalizationManager* _localization = nullptr;
};

} // namespace Code
