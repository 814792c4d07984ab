#pragma once

#include "platform/Event.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/StoryModel.h"

namespace Code {

class BundlesLoader;
class ChaptersModelsStorage;
class IChaptersDtoService;
class ILocalizationManager;
class IMenuAssetBundlesService;
class ISeasonsDtoService;
class ISlotsRenewal;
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
        ILocalizationManager& localization, IMenuAssetBundlesService& bundles, BundlesLoader* lists,
        ISlotsRenewal& slotsRenewal, TranslatedChaptersService& translations);

    // While the player logs in: it is the same for everybody.
    void AskAhead();
    Task<Shared<std::vector<StoryDto>>> FetchStories();
    // With their chapters.
    Task<> LoadStories(Shared<std::vector<StoryDto>> records, ContextProgress progress, std::stop_token stop);
    Task<> LoadSlots(ContextProgress progress);
    // Behind the open menu: with what was read in a story, here and elsewhere.
    Task<> RenewSlots();
    // When the player has changed the language.
    Task<> LoadTextsAnew(std::stop_token stop);
    // Chapters come out while the game is open. Until all has come, what was known stays.
    Task<> LoadNews(std::stop_token stop);
    const Stories& LoadedStories() const;
    // Something that they had to do without has come since.
    bool IsOutdated() const { return _isOutdated; }

private:
    std::map<int, int> CountChapters() const;

    IStoriesDtoService* _storiesDto = nullptr;
    IChaptersDtoService* _chaptersDto = nullptr;
    ISeasonsDtoService* _seasonsDto = nullptr;
    StoriesModelsStorage* _stories = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    ISlotsCache* _slotsService = nullptr;
    ISlotsRenewal* _slotsRenewal = nullptr;
    ILocalizationManager* _localization = nullptr;
    TranslatedChaptersService* _translations = nullptr;
    BundlesLoader* _lists = nullptr; // where the content comes in such
    bool _isOutdated = false;
    Subscription _missing;
};

} // namespace Code
