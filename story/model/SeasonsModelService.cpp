/*
 * Gathers the seasons of one story or of all stories from two sources, the server's records and
 * the configs of the menu's asset bundles. Both requests await the records first and then hand
 * them to BuildSeasons, which settles on one source for each story. Construct has to run before
 * either request, since they use its pointers without a check.
 */
#include "story/model/SeasonsModelService.h"

#include "content/IMenuAssetBundlesService.h"
#include "platform/Log.h"
#include "story/model/IStoriesServices.h"
#include "story/model/OrNothing.h"

namespace Code {

void SeasonsModelService::Construct(ISeasonsDtoService& dtoService, IMenuAssetBundlesService& menuAssetBundlesService)
{
    _dtoService = &dtoService;
    _menuAssetBundlesService = &menuAssetBundlesService;
}

Task<Seasons> SeasonsModelService::GetSeasonsModels(
    int storyId, QString locale, ContentDelivery contentDelivery, std::stop_token stop)
{
    const auto records = co_await OrNothing(_dtoService->GetSeasonsDto(storyId, locale, stop));
    // Having no records isn't the end here: BuildSeasons gets an empty list instead, and the
    // bundles may still supply the seasons.
    if (!records)
        Log::Error(QString("There are no seasons of story %1").arg(storyId));
    co_return BuildSeasons(storyId, records ? *records : std::vector<SeasonDto>(), contentDelivery);
}

Task<Shared<OrderedMap<int, Seasons>>> SeasonsModelService::GetAllStoriesSeasonsModels(
    QString locale, ContentDelivery contentDelivery, std::stop_token stop)
{
    const auto records = co_await OrNothing(_dtoService->GetAllStoriesSeasonsDto(locale, stop));
    // Null tells a request without a result from one that brought no stories, which gives an empty
    // map.
    if (!records)
        co_return nullptr;
    if (contentDelivery != ContentDelivery::Server)
        co_await _menuAssetBundlesService->GetKnownConfigs(); // they name the seasons
    auto seasons = std::make_shared<OrderedMap<int, Seasons>>();
    for (const auto& [storyId, storyRecords] : *records)
        (*seasons)[storyId] = BuildSeasons(storyId, storyRecords, contentDelivery);
    co_return seasons;
}

Seasons SeasonsModelService::BuildSeasons(
    int storyId, const std::vector<SeasonDto>& records, ContentDelivery contentDelivery) const
{
    Seasons seasons;
    if (contentDelivery != ContentDelivery::Server)
        for (const auto& season : _menuAssetBundlesService->GetSeasonDataArray(storyId))
            seasons.push_back(season);
    // The sources are never mixed: a single bundled season is enough for all the records of that
    // story to be ignored.
    if (seasons.empty())
        for (const auto& record : records)
            seasons.push_back(std::make_shared<SeasonModel>(record));
    return seasons;
}

} // namespace Code
