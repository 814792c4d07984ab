#include "story/model/StatGroups.h"

#include "content/IAssetBundleService.h"
#include "platform/Log.h"
#include "story/model/IStoriesServices.h"
#include "story/model/OrNothing.h"

#include <algorithm>

namespace Code {

StatGroupModel::StatGroupModel(const StatGroupDto& dto)
    : GroupType(dto.type == 1 || dto.type == 2 ? StatGroupType(dto.type) : StatGroupType::None),
      CharactersIds(dto.characters)
{
}

void StatGroupsModelStorage::Construct(IStatGroupsDtoService& dtoService, IAssetBundleService& assetBundleService)
{
    _dtoService = &dtoService;
    _assetBundleService = &assetBundleService;
}

Task<> StatGroupsModelStorage::Load(
    int storyId, ContentDelivery contentDelivery, Progress progress, std::stop_token stop)
{
    const auto records = contentDelivery == ContentDelivery::Server
                             ? co_await OrNothing(_dtoService->GetStatGroupsDto(storyId, progress, stop))
                             : _assetBundleService->GetStatGroupsDto(storyId);
    Reset();
    if (!records)
        co_return;
    if (std::ranges::any_of(*records, &std::vector<int>::empty, &StatGroupDto::characters))
        Log::Error(QString("Story %1 has a stat group without characters").arg(storyId));
    _statGroups = {records->begin(), records->end()};
}

bool StatGroupsModelStorage::CheckCharacterStatInGroup(int characterId, StatGroupType groupType) const
{
    const auto group = std::ranges::find(_statGroups, groupType, &StatGroupModel::GroupType);
    return group != _statGroups.end() &&
           std::ranges::find(group->CharactersIds, characterId) != group->CharactersIds.end();
}

bool StatGroupsModelStorage::CheckCharacterStatInFriendshipGroup(int characterId) const
{
    return CheckCharacterStatInGroup(characterId, StatGroupType::Friendship);
}

bool StatGroupsModelStorage::CheckCharacterStatInLoveGroup(int characterId) const
{
    return CheckCharacterStatInGroup(characterId, StatGroupType::Love);
}

} // namespace Code
