/*
 * Declares the two steps from a story id to its stat groups: one class requests the records, the
 * other turns them, or those of the asset bundles, into models. Both keep plain pointers that
 * Construct must set before the first request.
 */
#pragma once

#include "story/model/StatGroups.h"

namespace Code {

class IAppServerService;
class IAssetBundleService;
class IRequestService;

class StatGroupsDtoService : public IStatGroupsDtoService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService);
    Task<Shared<std::vector<StatGroupDto>>> GetStatGroupsDto(
        int storyId, Progress progress, std::stop_token stop) override;

private:
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
};

class StatGroupsModelService : public IStatGroupsModelService
{
public:
    // The DTO service is taken by its interface, so another source of records can stand in.
    void Construct(IStatGroupsDtoService& dtoService, IAssetBundleService& assetBundleService);
    Task<std::vector<StatGroupModel>> GetStatGroupsModels(
        int storyId, ContentDelivery contentDelivery, Progress progress, std::stop_token stop) override;

private:
    IStatGroupsDtoService* _dtoService = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
};

} // namespace Code
