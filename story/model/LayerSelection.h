#pragma once

#include "story/model/LayerTree.h"
#include "story/model/OrderedImagePath.h"
#include "story/model/StoryModel.h"

namespace Code {

class IRelationController;

enum class WornItemKind
{
    Costume,
    HairStyle,
    Accessory,
    Makeup,
    Appearance
};

// The id of what is worn now: as saved in the slot of the open story, else the default. Nothing when there is neither.
class IMainCharacterWornItems
{
public:
    virtual ~IMainCharacterWornItems() = default;
    // Costumes are drawn in layers in stories with a composite wardrobe, as whole pictures in others.
    virtual std::optional<int> GetFromSaveOrDefault(WornItemKind kind, bool isCompositeWardrobe) const = 0;
};
class INonMainCharactersWornItems
{
public:
    virtual ~INonMainCharactersWornItems() = default;
    virtual std::optional<int> GetFromSaveOrDefault(int characterId, WornItemKind kind) const = 0;
};

// What the conditions of a picture's layers look at. Without a wardrobe its conditions count as passed.
struct LayerConditionsContext
{
    const IRelationController& relations;
    const IMainCharacterWornItems* mainCharacter;
    const INonMainCharactersWornItems* nonMainCharacters;
    const StoryModel& story;
    int chapterId; // whose points count
};

// Which layers of a tree apply now. Only two levels of groups take part.
namespace SlideGroupModelExtensions {
using Groups = std::vector<SlideGroupModel>;
using Layers = std::vector<SlideLayerModelPtr>;

// The results of these three are in ascending depth.
Layers GetValidLayerModels(const Groups& groups, const LayerConditionsContext& context);
std::vector<int> CollectAvailableParticleTypes(const Groups& groups, const LayerConditionsContext& context);
std::vector<OrderedImagePath> CollectAvailableOrderedSprites(
    const Groups& groups, const LayerConditionsContext& context);

Layers SelectGroupsPassingConditions(const Groups& groups, const LayerConditionsContext& context);
std::vector<const SlideGroupModel*> GetValidGroups(const Groups& groups, const LayerConditionsContext& context);
Layers GetValidLayers(const SlideGroupModel& group, const LayerConditionsContext& context);

bool IsPassed(const ISlideNode& node, const LayerConditionsContext& context);
bool AreConditionsPassed(
    const std::vector<ConditionModel>& conditions, const IRelationController& relations, int chapterId);
bool AreMainWardrobeConditionsPassed(
    const WardrobeConditionModel& condition, const IMainCharacterWornItems& worn, const StoryModel& story);
bool AreFavouriteWardrobeConditionsPassed(
    const WardrobeConditionModel& condition, const INonMainCharactersWornItems& worn, const StoryModel& story);
} // namespace SlideGroupModelExtensions

} // namespace Code
