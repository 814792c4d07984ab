/*
 * Declares the service that builds the season models of one story or of all, from the server's
 * records or from the menu's bundles.
 */
#pragma once

#include "story/model/ISeasonsServices.h"

namespace Code {

class IMenuAssetBundlesService;
class ISeasonsDtoService;

class SeasonsModelService : public ISeasonsModelsService
{
public:
    void Construct(ISeasonsDtoService& dtoService, IMenuAssetBundlesService& menuAssetBundlesService);
    Task<Seasons> GetSeasonsModels(
        int storyId, QString locale, ContentDelivery contentDelivery, std::stop_token stop) override;
    Task<Shared<OrderedMap<int, Seasons>>> GetAllStoriesSeasonsModels(
        QString locale, ContentDelivery contentDelivery, std::stop_token stop) override;

private:
    Seasons BuildSeasons(int storyId, const std::vector<SeasonDto>& records, ContentDelivery contentDelivery) const;

    // Neither service is owned: Construct keeps the addresses of its arguments, so both must
    // outlive this object and its unfinished tasks.
    ISeasonsDtoService* _dtoService = nullptr;
    IMenuAssetBundlesService* _menuAssetBundlesService = nullptr;
};

} // namespace Code
