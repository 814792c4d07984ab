#pragma once

#include "story/model/ISeasonsServices.h"

namespace Code {

class IMenuAssetBundlesService;
class IStoriesDtoService;

class SeasonsModelService : public ISeasonsModelsService
{
public:
    void Construct(IStoriesDtoService& dtoService, IMenuAssetBundlesService& menuAssetBundlesService);
    Task<Seasons> GetSeasonsModels(
        int storyId, QString locale, ContentDelivery contentDelivery, std::stop_token stop) override;
    Task<Shared<OrderedMap<int, Seasons>>> GetAllStoriesSeasonsModels(
        QString locale, ContentDelivery contentDelivery, std::stop_token stop) override;

private:
    Seasons BuildSeasons(int storyId, const std::vector<SeasonDto>& records, ContentDelivery contentDelivery) const;

    IStoriesDtoService* _dtoService = nullptr;
    IMenuAssetBundlesService* _menuAssetBundlesService = nullptr;
};

} // namespace Code
