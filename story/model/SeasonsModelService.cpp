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
    if (!records)
        Log::Error(QString("There are no seasons of story %1").arg(storyId));
    co_return BuildSeasons(storyId, records ? *records : std::vector<SeasonDto>(), contentDelivery);
}

Task<Shared<OrderedMap<int, Seasons>>> SeasonsModelService::GetAllStoriesSeasonsModels(
    QString locale, ContentDelivery contentDelivery, std::stop_token stop)
{
    const auto records = co_await OrNothing(_dtoService->GetAllStoriesSeasonsDto(locale, stop));
    if (!records)
        co_return nullptr;
    std::vector<Shared<StoryCardConfig>> cards; // of stories that are out: they name the seasons
    if (contentDelivery != ContentDelivery::Server)
        cards = (co_await _menuAssetBundlesService->GetStoriesConfigs()).value_or(cards);
    const auto isOut = [&](int storyId) {
        return contentDelivery == ContentDelivery::Server ||
               std::ranges::any_of(cards, [=](const auto& card) { return card && card->Id == storyId; });
    };
    auto seasons = std::make_shared<OrderedMap<int, Seasons>>();
    for (const auto& [storyId, storyRecords] : *records)
        if (isOut(storyId))
            (*seasons)[storyId] = BuildSeasons(storyId, storyRecords, contentDelivery);
    co_return seasons;
}

Seasons SeasonsModelService::BuildSeasons(
    int storyId, const std::vector<SeasonDto>& records, ContentDelivery contentDelivery) const
{
    Seasons seasons;
    if (contentDelivery == ContentDelivery::Server)
        for (const auto& record : records)
            seasons.push_back(std::make_shared<SeasonModel>(record));
    else
        for (const auto& season : _menuAssetBundlesService->GetSeasonDataArray(storyId))
            seasons.push_back(season);
    return seasons;
}

} // namespace Code
