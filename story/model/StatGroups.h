#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/Models.h"

namespace Code {

class IAssetBundleService;
class IStatGroupsDtoService;
struct OpenStory;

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

// Loads the groups of a story, and tells about those of the one that is being played.
class StatGroupsModelStorage
{
public:
    void Construct(const OpenStory& open, IStatGroupsDtoService& dtoService, IAssetBundleService& assetBundleService);

    Task<std::vector<StatGroupModel>> Load(int storyId, ContentDelivery contentDelivery, std::stop_token stop = {});
    // Only the first group of a type counts.
    bool CheckCharacterStatInGroup(int characterId, StatGroupType groupType) const;
    bool CheckCharacterStatInFriendshipGroup(int characterId) const;
    bool CheckCharacterStatInLoveGroup(int characterId) const;

private:
    const OpenStory* _open = nullptr;
    IStatGroupsDtoService* _dtoService = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
};

} // namespace Code
