/*
 * Turns stat group records into models and answers whether a character is in the friendship or
 * love group of the open story. Load reads the records from the server or the asset bundles and
 * only returns the models. The checks read the groups held by OpenStory, so they see whatever it
 * holds at the moment of the call.
 */
#include "story/model/StatGroups.h"

#include "content/IAssetBundleService.h"
#include "platform/Log.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/IStoriesServices.h"
#include "story/model/OrNothing.h"

#include <algorithm>

namespace Code {

// A type number other than 1 or 2 becomes None: a record with type 5 still yields a model, but
// neither named check finds it.
StatGroupModel::StatGroupModel(const StatGroupDto& dto)
    : GroupType(dto.type == 1 || dto.type == 2 ? StatGroupType(dto.type) : StatGroupType::None),
      CharactersIds(dto.characters)
{
}

void StatGroupsModelStorage::Construct(
    const OpenStory& open, IStatGroupsDtoService& dtoService, IAssetBundleService& assetBundleService)
{
    _open = &open;
    _dtoService = &dtoService;
    _assetBundleService = &assetBundleService;
}

Task<std::vector<StatGroupModel>> StatGroupsModelStorage::Load(
    int storyId, ContentDelivery contentDelivery, std::stop_token stop)
{
    const auto records = contentDelivery == ContentDelivery::Server
                             ? co_await OrNothing(_dtoService->GetStatGroupsDto(storyId, {}, stop))
                             : _assetBundleService->GetStatGroupsDto(storyId);
    if (!records)
        co_return {};
    // Such a group is only logged. It stays in the result, where it matches no character.
    if (std::ranges::any_of(*records, &std::vector<int>::empty, &StatGroupDto::characters))
        Log::Error(QString("Story %1 has a stat group without characters").arg(storyId));
    co_return {records->begin(), records->end()};
}

bool StatGroupsModelStorage::CheckCharacterStatInGroup(int characterId, StatGroupType groupType) const
{
    const auto& groups = _open->StatGroups;
    const auto group = std::ranges::find(groups, groupType, &StatGroupModel::GroupType);
    // A story without a group of this type answers false.
    return group != groups.end() && std::ranges::find(group->CharactersIds, characterId) != group->CharactersIds.end();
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
