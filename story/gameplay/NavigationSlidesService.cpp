/*
 * Picks the edge on which the story goes on from a slide. CalcNextSlide tests the edges in their
 * order, and IsPassed joins three groups of conditions: the edge's own, those that compare two
 * relations, and those on other stories. Points come from the relation controller, clothes from
 * the wardrobe saves, with the default look as fallback. Nothing is cached here, so an answer
 * holds only for the points and clothes of that moment.
 */
#include "story/gameplay/NavigationSlidesService.h"

#include "save/ISlotsProgress.h"
#include "save/WardrobeSaves.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/SlideMistakes.h"

#include <algorithm>

namespace Code {

void NavigationSlidesService::Construct(const OpenStory& open, WardrobeSaves& clothes, const ISlotsProgress& progress,
    IRelationController& relations, const IMainCharacterWornItems* hero, const INonMainCharactersWornItems* others)
{
    _open = &open;
    _clothes = &clothes;
    _progress = &progress;
    _relations = &relations;
    _hero = hero;
    _others = others;
}

// For edges A (condition fails), B (no condition) and C (condition holds) the result is C,
// although B comes earlier; if C failed too, it would be B. The pointer leads into the given
// slide's own list, so it mustn't outlive that slide.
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

// CharId 0 means that no points are asked for; the clothes are checked all the same.
bool NavigationSlidesService::CheckCondition(const SlideConditionModel& condition) const
{
    return (condition.CharId == 0 || condition.IsPassCondition(GetPoints(condition.CharId))) &&
           CheckMainCharacterEquippedItemsConditions(condition) && CheckCharactersEquippedItemsConditions(condition);
}

bool NavigationSlidesService::CheckMainCharacterEquippedItemsConditions(const SlideConditionModel& condition) const
{
    return IsWorn<CostumesSaveData>(condition.Costumes, 0, WornItemKind::Costume) &&
           IsWorn<HairStylesSaveData>(condition.HairStyles, 0, WornItemKind::HairStyle) &&
           IsWorn<AppearancesSaveData>(condition.Appearances, 0, WornItemKind::Appearance) &&
           IsWorn<AccessoriesSaveData>(condition.Accessories, 0, WornItemKind::Accessory) &&
           IsWorn<MakeupSaveData>(condition.Makeup, 0, WornItemKind::Makeup);
}

bool NavigationSlidesService::CheckCharactersEquippedItemsConditions(const SlideConditionModel& condition) const
{
    // Without a character the favourite lists are ignored, even if they are filled.
    const int who = condition.FavouriteId;
    if (who == 0)
        return true;
    return IsWorn<CostumesSaveData>(condition.FavouriteCostumes, who, WornItemKind::Costume) &&
           IsWorn<HairStylesSaveData>(condition.FavouriteHairStyles, who, WornItemKind::HairStyle) &&
           IsWorn<AccessoriesSaveData>(condition.FavouriteAccessories, who, WornItemKind::Accessory) &&
           IsWorn<MakeupSaveData>(condition.FavouriteMakeup, who, WornItemKind::Makeup);
}

// An empty list asks for nothing and passes. Otherwise one match is enough: with 4 and 9 wanted, a
// worn 9 passes. A saved 0 is treated like no save and gives way to the default look; if that is 0
// as well, the condition fails, even if the list holds a 0.
template <class Record>
bool NavigationSlidesService::IsWorn(const std::vector<int>& wanted, int who, WornItemKind kind) const
{
    if (wanted.empty())
        return true;
    const auto saved = _clothes->Get<Record>(_open->Slot(), who);
    int worn = saved ? CurrentItem(*saved) : 0;
    if (worn == 0)
        worn = FindFirstWorn(who, kind);
    return worn != 0 && std::ranges::find(wanted, worn) != wanted.end();
}

int NavigationSlidesService::FindFirstWorn(int who, WornItemKind kind) const
{
    // The source may be null or know no answer; both end as 0, which IsWorn takes for nothing
    // worn.
    std::optional<int> first;
    if (who == 0 && _hero)
        first = _hero->GetFromSaveOrDefault(kind, _open->IsCompositeWardrobe());
    else if (who != 0 && _others)
        first = _others->GetFromSaveOrDefault(who, kind);
    return first.value_or(0);
}

// An edge without such conditions passes, as all_of is true for an empty list. A character id of 0
// counts as 0 points, so the other side is then compared with 0.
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
        // Story 0 or the open story's own id means the running chapter. For another story, the
        // points are read at the last chapter of its active slot, whichever slot is open here.
        const bool isOther = condition.StoryId != 0 && condition.StoryId != _open->currentStoryId();
        const int chapter =
            isOther ? _progress->GetLastChapter(_progress->GetActiveSlot(condition.StoryId)) : _open->currentChapterId;
        return condition.IsPassCondition(_relations->GetRelationsWithCharacter(chapter, condition.CharId));
    });
}

int NavigationSlidesService::GetPoints(int characterId) const
{
    return characterId == 0 ? 0 : _relations->GetRelationsWithCharacter(_open->currentChapterId, characterId);
}

} // namespace Code
