#pragma once

#include "platform/Json.h"
#include "story/model/Conditions.h"

#include <memory>

namespace Code {

struct SpineSettingsDto
{
    bool is_cycle = false;
    int speed = 0; // percent
};
BOOST_DESCRIBE_STRUCT(SpineSettingsDto, (), (is_cycle, speed))

// A node of a picture that changes with the story: groups of layers, each with its conditions.
struct SlideNodeDto
{
    static constexpr int Layer = 3; // as type; anything else is a group

    int id = 0;
    QString name;
    int type = 0;
    int layer_type = 0; // 0, 1: picture, 2: skeletal animation, others: no file
    std::optional<int> particle_animation;
    std::optional<SpineSettingsDto> spine_data;
    int part_type = 0;
    int order = 0;
    QString image;
    std::optional<int> z;
    std::vector<ConditionDto> conditions;
    std::vector<SlideNodeDto> nodes;
    bool other_conditions_off = false;
    std::optional<WardrobeConditionDto> main_wardrobe_condition;
    std::optional<WardrobeConditionDto> favourite_wardrobe_condition;
};
BOOST_DESCRIBE_STRUCT(SlideNodeDto, (),
    (id, name, type, layer_type, particle_animation, spine_data, part_type, order, image, z, conditions, nodes,
        other_conditions_off, main_wardrobe_condition, favourite_wardrobe_condition))

struct SpineSettingsModel
{
    float GetTimeScale() const;
    bool operator==(const SpineSettingsModel&) const = default;

    bool IsCycle = false;
    int Speed = 0;
};

// What groups and layers have in common.
struct ISlideNode
{
    QString Name;
    std::vector<ConditionModel> Conditions;
    std::optional<WardrobeConditionModel> MainWardrobeCondition;
    std::optional<WardrobeConditionModel> FavouriteWardrobeCondition;
    int Order = 0;
    bool OtherConditionsOff = false; // shown only when no unmarked sibling passes
};

struct SlideLayerModel : ISlideNode
{
    void SetResolved(const QString& path) { ResolvedPath = path; }
    bool IsResolved() const { return !ResolvedPath.trimmed().isEmpty(); }

    int Z = 0;
    int LayerType = 0;
    int PartType = 0;
    int ParticleType = 0;
    QString SourcePath;
    std::optional<SpineSettingsModel> SpineSettings;
    QString ResolvedPath; // where the layer's file can be loaded from
};
// The flat list of a tree's layers and the tree itself hold the same objects.
using SlideLayerModelPtr = std::shared_ptr<SlideLayerModel>;

struct SlideGroupModel : ISlideNode
{
    std::vector<SlideGroupModel> Subgroups;
    std::vector<SlideLayerModelPtr> Layers;
    bool IsSubgroup = false;
};

namespace SlideNodesDtoExtensions {
// One group for each root, in order; every layer is also added to `allLayers`. A root that is itself a layer has no
// group and is left out.
std::vector<SlideGroupModel> BuildFromNodes(
    const std::vector<SlideNodeDto>& roots, std::vector<SlideLayerModelPtr>& allLayers);
OrderedMap<int, std::vector<SlideGroupModel>> BuildFromNodes(
    const OrderedMap<int, std::vector<SlideNodeDto>>& roots, std::vector<SlideLayerModelPtr>& allLayers);
std::optional<SlideGroupModel> BuildSingleRootFromNodes(
    const SlideNodeDto& root, std::vector<SlideLayerModelPtr>& allLayers);
std::vector<ConditionModel> MapConditions(const std::vector<ConditionDto>& dtos);
OrderedMap<int, std::vector<ConditionModel>> BuildConditionModelsFromRootDto(
    const OrderedMap<int, std::vector<ConditionDto>>& root);
// All nodes that name a picture.
std::vector<const SlideNodeDto*> CollectLayers(const std::vector<SlideNodeDto>& roots);
} // namespace SlideNodesDtoExtensions

} // namespace Code
