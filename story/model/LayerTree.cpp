/*
 * Turns the delivered nodes of a picture into the groups and layers that the story works with.
 * BuildFromNodes makes groups of the roots through BuildSingleRootFromNodes; from there
 * BuildChildren goes down, sorts siblings and puts the same layer object into its group and into
 * the caller's flat `allLayers`. A path that is resolved through the flat list is therefore known
 * in the tree too. CollectLayers builds nothing: it only finds the delivered nodes that name a
 * picture.
 */
#include "story/model/LayerTree.h"

#include <algorithm>

namespace Code {

// A speed of 150 gives 1.5. The bounds keep an animation from standing still or running backwards:
// 0 and below give 0.1, 1000 and above give 10.
float SpineSettingsModel::GetTimeScale() const
{
    return std::clamp(float(Speed) / 100, 0.1F, 10.F);
}

namespace SlideNodesDtoExtensions {

namespace {

// A condition that names no clothes counts as none, even if it names a person.
std::optional<WardrobeConditionModel> BuildWardrobeCondition(const std::optional<WardrobeConditionDto>& dto)
{
    if (!dto || (dto->costumes.empty() && dto->hairstyles.empty() && dto->makeups.empty() && dto->accessories.empty()))
        return std::nullopt;
    return WardrobeConditionModel(*dto);
}

void FillNode(const SlideNodeDto& dto, ISlideNode& node)
{
    node.Name = dto.name;
    node.Conditions = MapConditions(dto.conditions);
    node.MainWardrobeCondition = BuildWardrobeCondition(dto.main_wardrobe_condition);
    node.FavouriteWardrobeCondition = BuildWardrobeCondition(dto.favourite_wardrobe_condition);
    node.Order = dto.order;
    node.OtherConditionsOff = dto.other_conditions_off;
}

SlideLayerModelPtr BuildLayer(const SlideNodeDto& dto)
{
    const auto layer = std::make_shared<SlideLayerModel>();
    FillNode(dto, *layer);
    layer->Z = dto.z.value_or(0);
    layer->LayerType = dto.layer_type;
    layer->PartType = dto.part_type;
    layer->ParticleType = dto.particle_animation.value_or(0);
    layer->SourcePath = dto.image;
    if (dto.spine_data)
        layer->SpineSettings = SpineSettingsModel{dto.spine_data->is_cycle, dto.spine_data->speed};
    return layer;
}

// Pointers into dto.nodes save copying whole subtrees. They hold only as long as dto lives and its
// list isn't changed.
std::vector<const SlideNodeDto*> ChildrenInOrder(const SlideNodeDto& dto)
{
    std::vector<const SlideNodeDto*> children;
    for (const auto& child : dto.nodes)
        children.push_back(&child);
    // Children with the same number stay in the order in which they are stored: the address decides, as they lie in one
    // array.
    std::ranges::sort(children, {}, [](auto* child) { return std::pair(child->order, child); });
    return children;
}

// The JSON reader limits how deep a tree can be.
void BuildChildren(const SlideNodeDto& dto, SlideGroupModel& group, std::vector<SlideLayerModelPtr>& allLayers)
{
    for (const auto* child : ChildrenInOrder(dto)) {
        SlideGroupModel subgroup;
        // The level below is built before the type is looked at, because layers beneath a layer
        // must reach allLayers too; in that case the subgroup itself is dropped. In allLayers
        // children therefore come before their parent.
        BuildChildren(*child, subgroup, allLayers);
        if (child->type == SlideNodeDto::Layer) {
            // What lies below a layer is loaded with the rest, but isn't part of the picture.
            group.Layers.push_back(allLayers.emplace_back(BuildLayer(*child)));
        } else {
            FillNode(*child, subgroup);
            subgroup.IsSubgroup = true;
            group.Subgroups.push_back(std::move(subgroup));
        }
    }
}

// Takes a node before its children. The type plays no part, so a group that names a picture is
// found as well.
void CollectLayers(const std::vector<SlideNodeDto>& nodes, std::vector<const SlideNodeDto*>& found)
{
    for (const auto& node : nodes) {
        if (!node.image.trimmed().isEmpty())
            found.push_back(&node);
        CollectLayers(node.nodes, found);
    }
}

} // namespace

// A root that is a layer loses its group, but what lies below it, and then the root itself, still
// get into allLayers.
std::optional<SlideGroupModel> BuildSingleRootFromNodes(
    const SlideNodeDto& root, std::vector<SlideLayerModelPtr>& allLayers)
{
    SlideGroupModel group;
    BuildChildren(root, group, allLayers);
    if (root.type == SlideNodeDto::Layer) {
        allLayers.push_back(BuildLayer(root));
        return std::nullopt;
    }
    FillNode(root, group);
    return group;
}

std::vector<SlideGroupModel> BuildFromNodes(
    const std::vector<SlideNodeDto>& roots, std::vector<SlideLayerModelPtr>& allLayers)
{
    std::vector<SlideGroupModel> groups;
    groups.reserve(roots.size());
    for (const auto& root : roots)
        if (auto group = BuildSingleRootFromNodes(root, allLayers))
            groups.push_back(std::move(*group));
    return groups;
}

OrderedMap<int, std::vector<SlideGroupModel>> BuildFromNodes(
    const OrderedMap<int, std::vector<SlideNodeDto>>& roots, std::vector<SlideLayerModelPtr>& allLayers)
{
    OrderedMap<int, std::vector<SlideGroupModel>> groups;
    // An id whose roots are all layers keeps its entry, with an empty list.
    for (const auto& [id, nodes] : roots)
        groups[id] = BuildFromNodes(nodes, allLayers);
    return groups;
}

std::vector<ConditionModel> MapConditions(const std::vector<ConditionDto>& dtos)
{
    return {dtos.begin(), dtos.end()};
}

OrderedMap<int, std::vector<ConditionModel>> BuildConditionModelsFromRootDto(
    const OrderedMap<int, std::vector<ConditionDto>>& root)
{
    OrderedMap<int, std::vector<ConditionModel>> models;
    for (const auto& [id, conditions] : root)
        models[id] = MapConditions(conditions);
    return models;
}

std::vector<const SlideNodeDto*> CollectLayers(const std::vector<SlideNodeDto>& roots)
{
    // The last root comes first, within it the stored order.
    std::vector<const SlideNodeDto*> found;
    // Roots A with child a and B with child b, all naming pictures, give B, b, A, a. The roots are
    // checked here because the helper would take them in stored order.
    for (auto root = roots.rbegin(); root != roots.rend(); ++root) {
        if (!root->image.trimmed().isEmpty())
            found.push_back(&*root);
        CollectLayers(root->nodes, found);
    }
    return found;
}

} // namespace SlideNodesDtoExtensions

} // namespace Code
