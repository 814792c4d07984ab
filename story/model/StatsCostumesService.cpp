#include "story/model/StatsCostumesService.h"

#include "platform/Log.h"
#include "save/ISlotsService.h"
#include "server/IAccountService.h"
#include "story/model/ChaptersModelsStorage.h"

#include <algorithm>

namespace Code {

void StatsCostumesService::Construct(
    ISlotsService& slotsService, ChaptersModelsStorage& chapters, IAccountService& account)
{
    _slotsService = &slotsService;
    _chapters = &chapters;
    _account = &account;
}

void StatsCostumesService::Initialize()
{
    _accountChanged = _account->accountIdProperty().Watch([this](const QString&) { _saves.clear(); });
}

Task<std::optional<StatsCostumesDataChapters>> StatsCostumesService::GetStatsDataByStoryId(int storyId)
{
    const auto known = _saves.find(storyId);
    if (known != _saves.end() && known->second->SlotIndex == _slotsService->GetActiveSlotIndex(storyId))
        co_return known->second->GameData->statsCostumes;
    const auto save = co_await _slotsService->LoadUserStoryGameDataAsync(storyId);
    if (!save.Exists() || !save.Value()->GameData)
        co_return std::nullopt;
    _saves[storyId] = save.Value();
    co_return save.Value()->GameData->statsCostumes;
}

Task<bool> StatsCostumesService::IsAlreadyHasStatsForCostume(int storyId, int costumeId)
{
    const auto data = co_await GetStatsDataByStoryId(storyId);
    if (!data || !data->DataByChapters)
        co_return false;
    co_return std::ranges::any_of(*data->DataByChapters, [&](const auto& chapter) {
        return chapter.second && chapter.second->DataByCostumes && chapter.second->DataByCostumes->contains(costumeId);
    });
}

Task<> StatsCostumesService::AddStatsForCostume(
    int storyId, int costumeId, int chapterId, int characterId, int characterPoints)
{
    auto data = (co_await GetStatsDataByStoryId(storyId)).value_or(StatsCostumesDataChapters());
    if (!data.DataByChapters)
        data.DataByChapters.emplace();
    auto& chapter = (*data.DataByChapters)[chapterId];
    if (!chapter)
        chapter.emplace();
    if (!chapter->DataByCostumes)
        chapter->DataByCostumes.emplace();
    auto& granted = (*chapter->DataByCostumes)[costumeId];
    if (std::ranges::find(granted, characterId, &StatsCostumes::CharacterData::Id) != granted.end()) {
        Log::Error(
            QString("StatsCostumesService already Add stats for story=%1 chapterId = %2 costumeId=%3 characterId=%4")
                .arg(storyId)
                .arg(chapterId)
                .arg(costumeId)
                .arg(characterId));
        co_return;
    }
    granted.push_back({characterId, characterPoints});
    co_await _slotsService->SaveStatsDataForStoryAsync(storyId, std::move(data));
}

Task<> StatsCostumesService::SetStatsDataForStory(int storyId, StatsCostumesDataChapters statsCostumesData)
{
    return _slotsService->SaveStatsDataForStoryAsync(storyId, std::move(statsCostumesData));
}

Task<> StatsCostumesService::ClearDataForStory(int storyId, int chapterOrder)
{
    auto data = co_await GetStatsDataByStoryId(storyId);
    if (!data || !data->DataByChapters || !_slotsService->GetStoryProgress(storyId))
        co_return;
    const auto chapters = _chapters->GetStoryChapters(storyId);
    const auto isPlayedAgain = [&](int chapterId) {
        return chapterOrder <= 1 || (chapters && std::ranges::any_of(*chapters, [&](const auto& chapter) {
            return chapter->id == chapterId && chapter->order >= chapterOrder;
        }));
    };
    OrderedMap<int, std::optional<StatsCostumesData>> kept;
    for (const auto& [chapterId, grants] : *data->DataByChapters)
        if (!isPlayedAgain(chapterId))
            kept[chapterId] = grants;
    data->DataByChapters = std::move(kept);
    co_await _slotsService->SaveStatsDataForStoryAsync(storyId, std::move(*data));
}

} // namespace Code
