#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/Models.h"

namespace Code {

class IAssetBundleService;
class IStatGroupsDtoService;

enum class StatGroupType
{
    None = 0,
    Friendship = 1,
    Love = 2
};

struct StatGroupDto
{
    int type = 0;
    std::vector<int> characters;
};
BOOST_DESCRIBE_STRUCT(StatGroupDto, (), (type, characters))

// Characters whose stats belong together.
struct StatGroupModel
{
    StatGroupModel() = default;
    explicit StatGroupModel(const StatGroupDto& dto);

    StatGroupType GroupType = StatGroupType::None;
    std::vector<int> CharactersIds;
};

// The groups of the story that is being played.
class StatGroupsModelStorage
{
public:
    void Construct(IStatGroupsDtoService& dtoService, IAssetBundleService& assetBundleService);

    Task<> Load(int storyId, ContentDelivery contentDelivery, Progress progress, std::stop_token stop = {});
    void Reset() { _statGroups.clear(); }
    // Exchanges the groups for those of another story.
    void Swap(std::vector<StatGroupModel>& groups) { _statGroups.swap(groups); }

    const std::vector<StatGroupModel>& StatGroups() const { return _statGroups; }
    // Only the first group of a type counts.
    bool CheckCharacterStatInGroup(int characterId, StatGroupType groupType) const;
    bool CheckCharacterStatInFriendshipGroup(int characterId) const;
    bool CheckCharacterStatInLoveGroup(int characterId) const;

private:
    IStatGroupsDtoService* _dtoService = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    std::vector<StatGroupModel> _statGroups;
};

} // namespace Code
