/*
 * Lets callers await the season models of one story, or of all stories in a map with int keys, in
 * the language and by the content delivery they name.
 */
#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Json.h"
#include "platform/Task.h"
#include "story/model/SeasonModel.h"

namespace Code {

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
