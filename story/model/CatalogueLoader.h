#pragma once

#include "platform/FrameLoop.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/StoryModel.h"

namespace Code {

class BundleLists;
class ChaptersModelsStorage;
class IChaptersDtoService;
class ILocalizationManager;
class ISeasonsDtoService;
class ISlotsCache;
class IStoriesDtoService;
class StoriesModelsStorage;
class TranslatedChaptersService;

// The second half of the menu's start: all stories, their chapters, and how far the player got in each save slot.
class CatalogueLoader
{
public:
    void Construct(IStoriesDtoService& storiesDto, IChaptersDtoService& chaptersDto, ISeasonsDtoService& seasonsDto,
        StoriesModelsStorage& stories, ChaptersModelsStorage& chapters, ISlotsCache& slotsService,
        ILocalizationManager& localization, BundleLists* lists, TranslatedChaptersService& translations);

    // Requests the lists while the player is still logging in, which saves time: they are the same for everybody.
    void AskAhead();
    Task<Shared<std::vector<StoryDto>>> FetchStories();
    // Loads their chapters, too.
    Task<> LoadStories(Shared<std::vector<StoryDto>> records, ContextProgress progress, std::stop_token stop);
    Task<> LoadSlots(ContextProgress progress);
    // After a story, while the menu is open again already: reads how far the player has got since, on this device and
    // on others.
    Task<> RenewSlots();
    // Loads the stories once more, after a change of the language.
    Task<> LoadTextsAnew(std::stop_token stop);
    // Looks for what has been published since the game was started. The old catalogue stays in use until all of the new
    // one has come.
    Task<> LoadNews(std::stop_token stop);
    // Whether the stories were asked for a moment ago: then there is no news.
    bool IsFresh() const;
    const Stories& LoadedStories() const;

private:
    std::map<int, int> CountChapters() const;

    IStoriesDtoService* _storiesDto = nullptr;
    IChaptersDtoService* _chaptersDto = nullptr;
    ISeasonsDtoService* _seasonsDto = nullptr;
    StoriesModelsStorage* _stories = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    ISlotsCache* _slotsService = nullptr;
    ILocalizationManager* _localization = nullptr;
    TranslatedChaptersService* _translations = nullptr;
    BundleLists* _lists = nullptr; // null in programs without bundles
    Seconds _askedAt{-1h};
};

} // namespace Code
