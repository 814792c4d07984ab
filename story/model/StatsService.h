#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Task.h"
#include "story/model/StoryModel.h"

namespace Code {

class StoriesModelsStorage;

// The stats of every story of the catalogue, in their display order.
class StatsService : public IInitializable, public IDisposable
{
public:
    void Construct(StoriesModelsStorage& storiesModelsStorage) { _stories = &storiesModelsStorage; }
    void Initialize() override;
    void Dispose() override { _changedData.End(); }

    // Empty for a story without stats.
    Shared<std::vector<StatModel>> GetStats(int storyId) const;
    // Where they come with the story's record, this waits until that has come.
    Task<Shared<std::vector<StatModel>>> LoadStats(int storyId, std::stop_token stop);
    std::optional<StatModel> GetStatModel(int storyId, int characterId) const;

private:
    void OnChangedData();

    StoriesModelsStorage* _stories = nullptr;
    Subscription _changedData;
    std::unordered_map<int, Shared<std::vector<StatModel>>> _stats;
};

} // namespace Code
