/*
 * Picks the layers of a slide's groups that fit the reader's relations and the clothes that are
 * worn. Groups are chosen first, then the subgroups of those that passed, then the layers of each;
 * all three steps go through ForEachValid and so share its fallback rule. GetValidLayerModels
 * sorts the outcome by Z, and the Collect functions take particle types or image paths from that
 * sorted list.
 */
#include "story/model/LayerSelection.h"

#include "story/gameplay/IRelationController.h"

#include <algorithm>

namespace Code::SlideGroupModelExtensions {

namespace {

const ISlideNode& NodeOf(const SlideGroupModel& group)
{
    return group;
}
// Groups are held by value and layers by pointer; the two overloads let ForEachValid treat them
// alike. The pointer must not be null.
const ISlideNode& NodeOf(const SlideLayerModelPtr& layer)
{
    return *layer;
}

// Those that pass; when none does, those that are marked as the fallback, whatever their own conditions say.
template <class Node, class Add>
void ForEachValid(const std::vector<Node>& nodes, const LayerConditionsContext& context, const Add& add)
{
    // Decided for each list by itself: a group that passed still gets its fallback layers when
    // none of its ordinary ones pass.
    bool isFallback = true;
    for (const auto& node : nodes)
        if (!NodeOf(node).OtherConditionsOff && IsPassed(NodeOf(node), context))
            isFallback = false, add(node);
    if (!isFallback)
        return;
    for (const auto& node : nodes)
        if (NodeOf(node).OtherConditionsOff)
            add(node);
}

// An empty list demands nothing. Otherwise one match is enough: with costumes 3 and 7 wanted,
// wearing 7 passes, while wearing 5 or nothing fails. Demands for accessories or makeup are
// ignored in a story that doesn't support them.
template <class WornItem>
bool AreWorn(const WardrobeConditionModel& condition, const StoryModel& story, const WornItem& wornItem)
{
    const auto isWorn = [&](const std::vector<int>& wanted, WornItemKind kind) {
        if (wanted.empty())
            return true;
        const std::optional<int> worn = wornItem(kind);
        return worn && std::ranges::find(wanted, *worn) != wanted.end();
    };
    return isWorn(condition.Costumes, WornItemKind::Costume) && isWorn(condition.Hairstyles, WornItemKind::HairStyle) &&
           (!story.supportsAccessories || isWorn(condition.Accessories, WornItemKind::Accessory)) &&
           (!story.supportsMakeup || isWorn(condition.Makeups, WornItemKind::Makeup));
}

} // namespace

Layers GetValidLayerModels(const Groups& groups, const LayerConditionsContext& context)
{
    auto layers = SelectGroupsPassingConditions(groups, context);
    // Lowest Z first. This sort isn't stable, so layers with the same Z may come in any order.
    std::ranges::sort(layers, {}, [](const auto& layer) { return layer->Z; });
    return layers;
}

// One entry per valid layer in order of Z, so the same type can occur several times.
std::vector<int> CollectAvailableParticleTypes(const Groups& groups, const LayerConditionsContext& context)
{
    std::vector<int> types;
    for (const auto& layer : GetValidLayerModels(groups, context))
        types.push_back(layer->ParticleType);
    return types;
}

std::vector<OrderedImagePath> CollectAvailableOrderedSprites(
    const Groups& groups, const LayerConditionsContext& context)
{
    std::vector<OrderedImagePath> images;
    for (const auto& layer : GetValidLayerModels(groups, context))
        images.push_back({layer->ResolvedPath, layer->Z});
    return images;
}

Layers SelectGroupsPassingConditions(const Groups& groups, const LayerConditionsContext& context)
{
    auto valid = GetValidGroups(groups, context);
    // The list grows while it is walked, so its first size is fixed as the limit: two passing
    // groups with three passing subgroups make five entries, but the loop ends after two.
    // Subgroups of subgroups are therefore not looked at.
    for (size_t i = 0, topLevel = valid.size(); i < topLevel; ++i)
        std::ranges::copy(GetValidGroups(valid[i]->Subgroups, context), std::back_inserter(valid));
    Layers layers;
    for (const auto* group : valid)
        std::ranges::copy(GetValidLayers(*group, context), std::back_inserter(layers));
    return layers;
}

// The pointers lead into `groups`, which must outlive the result and stay unchanged meanwhile.
std::vector<const SlideGroupModel*> GetValidGroups(const Groups& groups, const LayerConditionsContext& context)
{
    std::vector<const SlideGroupModel*> valid;
    ForEachValid(groups, context, [&](const SlideGroupModel& group) { valid.push_back(&group); });
    return valid;
}

Layers GetValidLayers(const SlideGroupModel& group, const LayerConditionsContext& context)
{
    Layers valid;
    ForEachValid(group.Layers, context, [&](const SlideLayerModelPtr& layer) { valid.push_back(layer); });
    return valid;
}

bool IsPassed(const ISlideNode& node, const LayerConditionsContext& context)
{
    if (!AreConditionsPassed(node.Conditions, context.relations, context.chapterId))
        return false;
    // A clothes condition is checked only when the context can tell what is worn; without that
    // source it doesn't hold the node back.
    if (context.mainCharacter && node.MainWardrobeCondition &&
        !AreMainWardrobeConditionsPassed(*node.MainWardrobeCondition, *context.mainCharacter, context.story))
        return false;
    return !context.nonMainCharacters || !node.FavouriteWardrobeCondition ||
           AreFavouriteWardrobeConditionsPassed(
               *node.FavouriteWardrobeCondition, *context.nonMainCharacters, context.story);
}

bool AreConditionsPassed(
    const std::vector<ConditionModel>& conditions, const IRelationController& relations, int chapterId)
{
    // All must pass, so a node without conditions does. The points are those of the given chapter.
    return std::ranges::all_of(conditions, [&](const ConditionModel& condition) {
        return condition.IsPassCondition(relations.GetRelationsWithCharacter(chapterId, condition.CharId));
    });
}

bool AreMainWardrobeConditionsPassed(
    const WardrobeConditionModel& condition, const IMainCharacterWornItems& worn, const StoryModel& story)
{
    return AreWorn(condition, story,
        [&](WornItemKind kind) { return worn.GetFromSaveOrDefault(kind, story.isCompositeWardrobe); });
}

bool AreFavouriteWardrobeConditionsPassed(
    const WardrobeConditionModel& condition, const INonMainCharactersWornItems& worn, const StoryModel& story)
{
    // A condition that names no character never passes, even if it demands no clothes.
    return condition.FavouriteId && AreWorn(condition, story, [&](WornItemKind kind) {
        return worn.GetFromSaveOrDefault(*condition.FavouriteId, kind);
    });
}

} // namespace Code::SlideGroupModelExtensions
