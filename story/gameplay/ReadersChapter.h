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

    // As they are today; everything below goes by them.
    Task<> LoadChapters(std::stop_token token);
    // False when there is nothing to read.
    Task<bool> Find(bool moveOnNextChapter, std::stop_token token);
    StoryContent ContentOfChapter(std::stop_token token) const;
    // Also those that are still to come: these tell only where they lead.
    Slides AllSlides() const;
    // Only the slides of a chapter tell whether the reader's is there.
    void LearnSlides(const ChapterModel& chapter) const;
    // With its slides the saves of the open one name what follows.
    Task<> LearnFollowing() const;
    bool IsAllRead() const;
    bool IsPublished(const ChapterModel& chapter) const;
    void FindFollowing(const ChapterModel& chapter);
    // What the end of the open chapter leads on to: the studio may have changed it since that began.
    Task<> LookForNext();
    // What the menu offers is read anew, as far as that goes.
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
