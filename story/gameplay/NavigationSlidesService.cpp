#include "story/gameplay/NavigationSlidesService.h"

#include "save/ISlotsService.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/SlideMistakes.h"

#include <algorithm>

namespace Code {

namespace {

int CurrentId(const CostumesSaveData& data)
{
    return data.CurrentCostumeId;
}
int CurrentId(const HairStylesSaveData& data)
{
    return data.CurrentCostumeId;
}
template <class SaveData>
int CurrentId(const SaveData& data)
{
    return data.CurrentId;
}

// `readSaved` is only called when the condition names any items.
template <class ReadSaved>
bool IsWorn(const std::vector<int>& wanted, const ReadSaved& readSaved)
{
    if (wanted.empty())
        return true;
    const auto saved = readSaved();
    return saved && CurrentId(*saved) != 0 && std::ranges::find(wanted, CurrentId(*saved)) != wanted.end();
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
    return IsWorn(condition.Costumes, [&] { return _slots->GetSaveCostumes(_open->Slot(), false); }) &&
           IsWorn(condition.HairStyles, [&] { return _slots->GetSaveHairStyles(_open->Slot(), false); }) &&
           IsWorn(condition.Appearances, [&] { return _slots->GetSaveAppearances(_open->Slot(), false); }) &&
           IsWorn(condition.Accessories, [&] { return _slots->GetSaveAccessories(_open->Slot(), false); }) &&
           IsWorn(condition.Makeup, [&] { return _slots->GetSaveMakeup(_open->Slot(), false); });
}

bool NavigationSlidesService::CheckCharactersEquippedItemsConditions(const SlideConditionModel& condition) const
{
    const int who = condition.FavouriteId;
    if (who == 0)
        return true;
    return IsWorn(condition.FavouriteCostumes, [&] {
        return _slots->GetCharacterSaveCostumes(_open->Slot(), who, false);
    }) && IsWorn(condition.FavouriteHairStyles, [&] {
        return _slots->GetCharacterSaveHairStyles(_open->Slot(), who, false);
    }) && IsWorn(condition.FavouriteAccessories, [&] {
        return _slots->GetCharacterSaveAccessories(_open->Slot(), who, false);
    }) && IsWorn(condition.FavouriteMakeup, [&] { return _slots->GetCharacterSaveMakeup(_open->Slot(), who, false); });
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
