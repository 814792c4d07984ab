/*
 * Lets callers await the chapters of one story, or of all stories in a map with int keys, in the
 * language and by the content delivery they name.
 */
#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Json.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"

namespace Code {

class IChaptersModelService
{
public:
    virtual ~IChaptersModelService() = default;
    virtual Task<Shared<Chapters>> GetChaptersModels(
        int storyId, QString locale, ContentDelivery seasonsContentDelivery, std::stop_token stop = {}) = 0;
    virtual Task<Shared<OrderedMap<int, Shared<Chapters>>>> GetAllChaptersModels(
        QString locale, ContentDelivery seasonsContentDelivery, std::stop_token stop = {}) = 0;
};

} // namespace Code
