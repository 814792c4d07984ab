#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Json.h"
#include "platform/Task.h"
#include "story/model/SeasonModel.h"

namespace Code {

class ISeasonsDtoService
{
public:
    virtual ~ISeasonsDtoService() = default;
    virtual Task<Shared<std::vector<SeasonDto>>> GetSeasonsDto(
        int storyId, QString locale, std::stop_token stop = {}) = 0;
    virtual Task<Shared<OrderedMap<int, std::vector<SeasonDto>>>> GetAllStoriesSeasonsDto(
        QString locale, std::stop_token stop = {}) = 0;
};

using Seasons = std::vector<Shared<ISeasonModel>>;

class ISeasonsModelsService
{
public:
    virtual ~ISeasonsModelsService() = default;
    virtual Task<Seasons> GetSeasonsModels(
        int storyId, QString locale, ContentDelivery contentDelivery, std::stop_token stop = {}) = 0;
    virtual Task<Shared<OrderedMap<int, Seasons>>> GetAllStoriesSeasonsModels(
        QString locale, ContentDelivery contentDelivery, std::stop_token stop = {}) = 0;
};

} // namespace Code
