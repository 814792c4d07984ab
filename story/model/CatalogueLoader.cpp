/*
 * Loads the catalogue in a fixed order: the stories' records first, then the story models with
 * their chapters, then the save slots. The chapters are filtered with the finished story models,
 * and the slots' cache is given the number of chapters that remain per story, so LoadSlots and
 * RenewSlots count whatever the last LoadStories has left in the storages. Changing the language
 * and looking for news both run the same LoadStories again.
 */
#include "story/model/CatalogueLoader.h"

#include "content/bundles/BundleLists.h"
#include "core/ILocalizationManager.h"
#include "save/ISlotsCache.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/ContentRequests.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/model/TranslatedChaptersService.h"

namespace Code {

void CatalogueLoader::Construct(IStoriesDtoService& storiesDto, IChaptersDtoService& chaptersDto,
    ISeasonsDtoService& seasonsDto, StoriesModelsStorage& stories, ChaptersModelsStorage& chapters,
    ISlotsCache& slotsService, ILocalizationManager& localization, BundleLists* lists,
    TranslatedChaptersService& translations)
{
    _storiesDto = &storiesDto;
    _chaptersDto = &chaptersDto;
    _seasonsDto = &seasonsDto;
    _stories = &stories;
    _chapters = &chapters;
    _slotsService = &slotsService;
    _localization = &localization;
    _lists = lists;
    _translations = &translations;
}

void CatalogueLoader::AskAhead()
{
    // The locale is taken now, not when the lambda runs. Nobody waits for the three answers.
    ContentRequests::AskAhead([this, locale = _localization->CurrentLocaleCode()] {
        Forget(_storiesDto->GetStoriesDto({}, locale));
        Forget(_chaptersDto->GetAllStoriesChaptersDto(locale));
        Forget(_seasonsDto->GetAllStoriesSeasonsDto(locale));
    });
}

Task<Shared<std::vector<StoryDto>>> CatalogueLoader::FetchStories()
{
    // Notes when the request was made, not when its answer came: IsFresh counts from here.
    _askedAt = FrameLoop::Current().RealTime();
    return _storiesDto->GetStoriesDto({}, _localization->CurrentLocaleCode());
}

Task<> CatalogueLoader::LoadStories(
    Shared<std::vector<StoryDto>> records, ContextProgress progress, std::stop_token stop)
{
    _translations->ForgetAll();
    // The ids are collected before the records are moved into FillStoriesModels below.
    std::vector<int> ids;
    if (records)
        std::ranges::transform(*records, std::back_inserter(ids), &StoryDto::id);
    const auto chapters = _chapters->FetchChapters(std::move(ids), stop); // while the stories' pictures come
    co_await _stories->FillStoriesModels(std::move(records), progress, stop);
    // Needs both results: FillWith reads the story models that the line above has just filled.
    _chapters->FillWith(*co_await chapters, _stories->StoriesModels(), {});
}

std::map<int, int> CatalogueLoader::CountChapters() const
{
    std::map<int, int> counts;
    for (const auto& [storyId, chapters] : _chapters->FilteredChapterModels())
        counts[storyId] = int(chapters.size());
    return counts;
}

Task<> CatalogueLoader::LoadSlots(ContextProgress progress)
{
    return _slotsService->CreateCache(CountChapters(), std::move(progress));
}

Task<> CatalogueLoader::RenewSlots()
{
    return _slotsService->RenewCache(CountChapters());
}

Task<> CatalogueLoader::LoadTextsAnew(std::stop_token stop)
{
    // The records are fetched before LoadStories is entered, so that giving up during the request
    // leaves the storages untouched.
    co_await LoadStories(co_await Within(FetchStories(), stop), {}, stop);
}

Task<> CatalogueLoader::LoadNews(std::stop_token stop)
{
    if (_lists)
        co_await Within(_lists->ReadListsAnew(), stop);
    co_await LoadTextsAnew(stop);
}

bool CatalogueLoader::IsFresh() const
{
    // Asked at 100 s, the stories are fresh at 109 s and no longer at 110 s. Before the first
    // request _askedAt lies an hour back, which is never fresh.
    constexpr Seconds fresh = 10s;
    return FrameLoop::Current().RealTime() - _askedAt < fresh;
}

const Stories& CatalogueLoader::LoadedStories() const
{
    return _stories->StoriesModels();
}

} // namespace Code
