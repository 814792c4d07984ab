/*
 * Fetches the stat groups of a story and turns them into models. StatGroupsDtoService builds the
 * address and requests the records. StatGroupsModelService picks the source: for Server delivery
 * it awaits the DTO service, otherwise it reads the asset bundles directly, where progress and
 * stop play no part.
 */
#include "story/model/StatGroupsServices.h"

#include "content/IAssetBundleService.h"
#include "story/model/ContentRequests.h"

namespace Code {

void StatGroupsDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
}

Task<Shared<std::vector<StatGroupDto>>> StatGroupsDtoService::GetStatGroupsDto(
    int storyId, Progress progress, std::stop_token stop)
{
    // Story 12 gives the path /StatGroup/12. No locale goes along, as the records hold just
    // numbers.
    const auto url = GetContentUrl(*_appServerService, "/StatGroup/" + QString::number(storyId));
    return LoadContent<std::vector<StatGroupDto>>(*_requestService, url, std::move(progress), stop);
}

void StatGroupsModelService::Construct(IStatGroupsDtoService& dtoService, IAssetBundleService& assetBundleService)
{
    _dtoService = &dtoService;
    _assetBundleService = &assetBundleService;
}

Task<std::vector<StatGroupModel>> StatGroupsModelService::GetStatGroupsModels(
    int storyId, ContentDelivery contentDelivery, Progress progress, std::stop_token stop)
{
    const auto records = contentDelivery == ContentDelivery::Server
                             ? co_await _dtoService->GetStatGroupsDto(storyId, progress, stop)
                             : _assetBundleService->GetStatGroupsDto(storyId);
    // Null records from either source become an empty list, so callers need no null check.
    if (!records)
        co_return {};
    co_return std::vector<StatGroupModel>(records->begin(), records->end());
}

} // namespace Code
