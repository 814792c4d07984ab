#include "story/gameplay/NavigationSlidesService.h"

#include "save/ISlotsService.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"

#include <algorithm>

namespace Code {

namespace {

bool HasConditions(const ChildModel& child)
{
    return child.condition || !child.conditions.empty() || !child.twoRelationsConditions.empty() ||
           !child.otherStoriesConditions.empty();
}

} // namespace

void NavigationSlidesService::Construct(
    const OpenStory& open, ISlotsService& slotsService, IRelationController& relations)
{
    _open = &open;
    _slots = &slotsService;
    _relations = &relations;
}

const ChildModel* NavigationSlidesService::CalcNextSlide(const SlideModel& currentSlide) const
{
    const auto& childs = currentSlide.childs;
    auto next = std::ranges::find_if(childs, [&](auto& child) { return HasConditions(child) && IsPassed(child); });
    if (next == childs.end())
        next = std::ranges::find_if_not(childs, HasConditions);
    return next == childs.end() ? nullptr : &*next;
}

bool NavigationSlidesService::IsPassed(const ChildModel& child) const
{
    const auto isPassed = [this](const SlideConditionModel& condition) { return CheckCondition(condition); };
    // A list makes the single condition void.
    const bool areOwnPassed = child.conditions.empty() ? !child.condition || isPassed(*child.condition)
                                                       : std::ranges::all_of(child.conditions, isPassed);
    return areOwnPassed && CheckTwoRelationsConditions(child) && CheckOtherStoriesConditions(child);
}

bool NavigationSlidesService::CheckCondition(const SlideConditionModel& condition) const
{
    return (condition.CharId == 0 || condition.IsPassCondition(GetPoints(condition.CharId))) &&
           CheckMainCharacterEquippedItemsConditions(condition) && CheckCharactersEquippedItemsConditions(condition);
}

bool NavigationSlidesService::CheckMainCharacterEquippedItemsConditions(const SlideConditionModel& condition) const
{
    using enum EquippedItemType;
    return IsWorn(0, Costume, condition.Costumes) && IsWorn(0, HairStyle, condition.HairStyles) &&
           IsWorn(0, Appearance, condition.Appearances) && IsWorn(0, Accessory, condition.Accessories) &&
           IsWorn(0, Makeup, condition.Makeup);
}

bool NavigationSlidesService::CheckCharactersEquippedItemsConditions(const SlideConditionModel& condition) const
{
    using enum EquippedItemType;
    const int who = condition.FavouriteId;
    return who == 0 || (IsWorn(who, Costume, condition.FavouriteCostumes) &&
                           IsWorn(who, HairStyle, condition.FavouriteHairStyles) &&
                           IsWorn(who, Accessory, condition.FavouriteAccessories) &&
                           IsWorn(who, Makeup, condition.FavouriteMakeup));
}

// Nothing is asked about the clothes unless the condition names some.
bool NavigationSlidesService::IsWorn(int characterId, EquippedItemType kind, const std::vector<int>& wanted) const
{
    if (wanted.empty())
        return true;
    const auto clothes = _slots->GetClothes(_open->Slot(), characterId, kind);
    return clothes && clothes->CurrentId != 0 && std::ranges::find(wanted, clothes->CurrentId) != wanted.end();
}

bool NavigationSlidesService::CheckTwoRelationsConditions(const ChildModel& child) const
{
    return std::ranges::all_of(child.twoRelationsConditions, [this](const SlideConditionTwoRelationsModel& condition) {
        return condition.IsPassCondition(GetPoints(condition.CharId), GetPoints(condition.CharIdTwo));
    });
}

bool NavigationSlidesService::CheckOtherStoriesConditions(const ChildModel& child) const
{
    return std::ranges::all_of(child.otherStoriesConditions, [this](const SlideOtherStoryConditionModel& condition) {
        if (condition.CharId == 0)
            return true;
        const bool isOther = condition.StoryId != 0 && condition.StoryId != _open->currentStoryId();
        const int chapter =
            isOther ? _slots->GetLastChapter(_slots->GetActiveSlot(condition.StoryId)) : _open->currentChapterId;
        return condition.IsPassCondition(_relations->GetRelationsWithCharacter(chapter, condition.CharId));
    });
}

int NavigationSlidesService::GetPoints(int characterId) const
{
    return characterId == 0 ? 0 : _relations->GetRelationsWithCharacter(_open->currentChapterId, characterId);
}

} // namespace Code
