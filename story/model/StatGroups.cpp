#include "story/model/StatGroups.h"

#include <algorithm>

namespace Code {

StatGroupModel::StatGroupModel(const StatGroupDto& dto)
    : GroupType(dto.type == 1 || dto.type == 2 ? StatGroupType(dto.type) : StatGroupType::None),
      CharactersIds(dto.characters)
{
}

Task<> StatGroupsModelStorage::Load(
    int storyId, ContentDelivery contentDelivery, Progress progress, std::stop_token stop)
{
    _statGroups = co_await _modelService->GetStatGroupsModels(storyId, contentDelivery, progress, stop);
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
