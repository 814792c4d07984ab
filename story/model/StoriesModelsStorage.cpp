/*
 * Fills the catalogue through the model service and keeps two things side by side: the records and
 * the models made from them. SetStoriesModels is the one place that replaces the models, and it
 * raises ChangedData each time. GetWhole later swaps a single story for its complete model, using
 * the kept record to ask for it. Construct must come first, since the requests go through the
 * pointers that it sets.
 */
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
    // Held in a local, so that the warning follows the connection while this fill runs, across the
    // await below.
    const auto onlineModeChanged =
        _network->OnlineModeChanged.Subscribe([this] { _networkWarning->ToggleState(!_network->IsOnlineMode()); });
    const StoriesModelsServiceArgs args{.ContentDelivery = _settings->ContentDelivery,
        .Locale = _localization->CurrentLocaleCode(),
        .NeedToLoadHiddenStories = _settings->ShowHiddenStories};
    const auto result = co_await _modelService->GetStoriesModels(args, storiesDto, progress, token);
    if (!result || result->StoryModels.empty())
        throw std::runtime_error("there are no stories");
    // The records go in before the models, because SetStoriesModels raises ChangedData and a
    // listener may ask for the ids at once.
    _storiesDto = result->StoryModelsDto;
    SetStoriesModels(result->StoryModels);
}

void StoriesModelsStorage::SetStoriesModels(Stories stories)
{
    _storyModels = std::move(stories);
    ChangedData();
}

Task<Shared<StoryModel>> StoriesModelsStorage::GetWhole(Shared<StoryModel> story, std::stop_token token)
{
    // A second owner of the list: a fill that ends during the await may replace _storiesDto, and
    // the iterator below points into this one.
    const auto records = _storiesDto;
    if (_settings->ContentDelivery == ContentDelivery::Server || story->CardConfig || !records)
        co_return story;
    const auto record = std::ranges::find(*records, story->id, &StoryDto::id);
    if (record == records->end())
        co_return story;
    // The argument points at one record but shares ownership of the whole list, so nothing is
    // copied.
    const auto whole = co_await _modelService->GetWhole({records, &*record}, token);
    if (!whole->CardConfig) // it can't be had now
        co_return whole;
    // Copied only after the await, so that a catalogue filled in the meantime isn't overwritten by
    // an older one. A story that another call has completed by then keeps its model.
    auto stories = _storyModels;
    for (auto& one : stories)
        if (one->id == whole->id && !one->CardConfig)
            one = whole;
    SetStoriesModels(std::move(stories));
    co_return whole;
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
