#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Json.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"

namespace Code {

class IChaptersDtoService
{
public:
    virtual ~IChaptersDtoService() = default;
    virtual Task<Shared<std::vector<ChapterDto>>> GetChaptersDto(
        int storyId, QString locale, std::stop_token stop = {}) = 0;
    virtual Task<Shared<OrderedMap<int, std::vector<ChapterDto>>>> GetAllStoriesChaptersDto(
        QString locale, std::stop_token stop = {}) = 0;
};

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
