#include "story/model/StoriesModelsStorage.h"

#include "core/ILocalizationManager.h"
#include "server/INetworkService.h"
#include "server/INetworkWarningManager.h"

#include <algorithm>

namespace Code {

void StoriesModelsStorage::Construct(const AppSettingsConfig& settings, IStoriesModelService& modelService,
    ILocalizationManager& localization, INetworkService& network, INetworkWarningManager& networkWarning)
{
    _settings = &settings;
    _modelService = &modelService;
    _localization = &localization;
    _network = &network;
    _networkWarning = &networkWarning;
}

Task<> StoriesModelsStorage::FillStoriesModels(
    Shared<std::vector<StoryDto>> storiesDto, ContextProgress progress, std::stop_token token)
{
    const auto onlineModeChanged =
        _network->OnlineModeChanged.Subscribe([this] { _networkWarning->ToggleState(!_network->IsOnlineMode()); });
    const StoriesModelsServiceArgs args{.ContentDelivery = _settings->ContentDelivery,
        .Locale = _localization->CurrentLocaleCode(),
        .NeedToLoadHiddenStories = _settings->ShowHiddenStories};
    const auto result = co_await _modelService->GetStoriesModels(args, storiesDto, progress, token);
    if (!result || result->StoryModels.empty())
        throw std::runtime_error("there are no stories");
    _storiesDto = result->StoryModelsDto;
    _storyCardConfigs = result->StoryCardConfigs;
    SetStoriesModels(result->StoryModels);
}

void StoriesModelsStorage::SetStoriesModels(Stories stories)
{
    _storyModels = std::move(stories);
    ChangedData();
}

Shared<StoryModel> StoriesModelsStorage::GetStoryModelById(int storyId) const
{
    const auto found = std::ranges::find(_storyModels, storyId, [](const auto& story) { return story->id; });
    return found == _storyModels.end() ? nullptr : *found;
}

std::vector<int> StoriesModelsStorage::GetStoriesIdsIncludeClosed() const
{
    std::vector<int> ids;
    if (_storiesDto)
        std::ranges::transform(*_storiesDto, std::back_inserter(ids), &StoryDto::id);
    return ids;
}

} // namespace Code
