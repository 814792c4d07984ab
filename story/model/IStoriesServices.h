#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/StoryModel.h"

namespace Code {

class IStoriesDtoService
{
public:
    virtual ~IStoriesDtoService() = default;
    virtual Task<Shared<std::vector<StoryDto>>> GetStoriesDto(
        Progress progress, QString locale, std::stop_token stop = {}) = 0;
    virtual QString GetUrlPrefix() const = 0;
};

struct StoriesModelsServiceArgs
{
    Code::ContentDelivery ContentDelivery = Code::ContentDelivery::Server;
    QString Locale;
    bool NeedToLoadHiddenStories = false;
    bool NeedToLoadImages = true;
};

struct StoriesModelsServiceResult
{
    Shared<std::vector<StoryDto>> StoryModelsDto; // all records, disabled ones included
    Stories StoryModels;
    std::vector<Shared<StoryCardConfig>> StoryCardConfigs; // with content in bundles
};

class IStoriesModelService
{
public:
    virtual ~IStoriesModelService() = default;
    // Fetches the records itself when none are given. Nothing when there are none, or the token has stopped.
    virtual Task<std::optional<StoriesModelsServiceResult>> GetStoriesModels(StoriesModelsServiceArgs args,
        Shared<std::vector<StoryDto>> storiesDto, ContextProgress progress, std::stop_token token) = 0;
};

} // namespace Code
