/*
 * Keeps a sorted list of stats for each story that has them, rebuilt from the stories storage
 * whenever it reports a change. Lookups read these lists and don't touch the models.
 */
#include "story/model/StatsService.h"

#include "platform/ScreenBudget.h"
#include "story/model/StoriesModelsStorage.h"

#include <algorithm>

namespace Code {

void StatsService::Initialize()
{
    _changedData = _stories->ChangedData.Subscribe([this] { OnChangedData(); });
}

void StatsService::OnChangedData()
{
    _stats.clear();
    for (const auto& story : _stories->StoriesModels()) {
        if (!story->stats)
            continue;
        // Sorting works on a copy, so the story model keeps its own order. It has to come before
        // KeepFirst, since the order decides which stats are the first.
        auto stats = *story->stats;
        std::ranges::sort(stats, {}, &StatModel::Order);
        ScreenBudget::KeepFirst(stats, ScreenBudget::SideBySide, QString("meters of story %1").arg(story->id));
        // A new list is made each time, so one that a caller still holds doesn't change under it.
        _stats[story->id] = std::make_shared<std::vector<StatModel>>(std::move(stats));
    }
}

Shared<std::vector<StatModel>> StatsService::GetStats(int storyId) const
{
    const auto found = _stats.find(storyId);
    return found == _stats.end() ? nullptr : found->second;
}

Task<Shared<std::vector<StatModel>>> StatsService::LoadStats(int storyId, std::stop_token stop)
{
    const auto story = GetStats(storyId) ? nullptr : _stories->GetStoryModelById(storyId);
    // Skipped when the stats are already there or the story is unknown. The lists are looked up
    // again afterwards, as OnChangedData may have replaced them during the wait.
    if (story)
        co_await _stories->GetWhole(story, stop);
    co_return GetStats(storyId);
}

std::optional<StatModel> StatsService::GetStatModel(int storyId, int characterId) const
{
    const auto stats = GetStats(storyId);
    if (!stats)
        return std::nullopt;
    const auto found = std::ranges::find(*stats, characterId, &StatModel::Character);
    return found == stats->end() ? std::nullopt : std::optional(*found);
}

} // namespace Code
