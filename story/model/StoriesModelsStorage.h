#pragma once

#include "platform/Event.h"
#include "story/model/IStoriesServices.h"

namespace Code {

class ILocalizationManager;
class INetworkService;
class INetworkWarningManager;

// The catalogue, for the whole run.
class StoriesModelsStorage
{
public:
    void Construct(const AppSettingsConfig& settings, IStoriesModelService& modelService,
        ILocalizationManager& localization, INetworkService& network, INetworkWarningManager& networkWarning);

    // Fetches the records itself when none are given. A fill that fails leaves the old catalogue as it is.
    Task<> FillStoriesModels(Shared<std::vector<StoryDto>> storiesDto, ContextProgress progress, std::stop_token token);

    // After a fill, and whenever the stories are set.
    Event<> ChangedData;

    const Stories& StoriesModels() const { return _storyModels; }
    void SetStoriesModels(Stories stories);
    Shared<StoryModel> GetStoryModelById(int storyId) const;
    // With the pictures, sounds and points that bundles name only when somebody opens the story.
    Task<Shared<StoryModel>> GetWhole(Shared<StoryModel> story, std::stop_token token);
    // In record order, disabled stories too.
    std::vector<int> GetStoriesIdsIncludeClosed() const;

private:
    const AppSettingsConfig* _settings = nullptr;
    IStoriesModelService* _modelService = nullptr;
    ILocalizationManager* _localization = nullptr;
    INetworkService* _network = nullptr;
    INetworkWarningManager* _networkWarning = nullptr;

    Shared<std::vector<StoryDto>> _storiesDto;
    Stories _storyModels;
};

} // namespace Code
