#pragma once

#include "story/model/LayerSelection.h"
#include "story/model/SlideModel.h"

namespace Code {

struct OpenStory;
class IRelationController;
class ISlotsProgress;
class WardrobeSaves;

// Chooses the slide that follows.
class NavigationSlidesService
{
public:
    void Construct(const OpenStory& open, WardrobeSaves& clothes, const ISlotsProgress& progress,
        IRelationController& relations, const IMainCharacterWornItems* hero, const INonMainCharactersWornItems* others);

    // The first edge whose conditions hold, else the first without any; null when the slide leads nowhere.
    const ChildModel* CalcNextSlide(const SlideModel& currentSlide) const;

private:
    bool IsPassed(const ChildModel& child) const;
    bool CheckCondition(const SlideConditionModel& condition) const;
    bool CheckMainCharacterEquippedItemsConditions(const SlideConditionModel& condition) const;
    bool CheckCharactersEquippedItemsConditions(const SlideConditionModel& condition) const;
    // Whether somebody wears one of these; `who` is 0 for the hero. What is saved counts, even if the wardrobe doesn't
    // have it any more.
    template <class Record>
    bool IsWorn(const std::vector<int>& wanted, int who, WornItemKind kind) const;
    // What somebody wears as long as nobody has dressed them, 0 for nothing.
    int FindFirstWorn(int who, WornItemKind kind) const;
    bool CheckTwoRelationsConditions(const ChildModel& child) const;
    bool CheckOtherStoriesConditions(const ChildModel& child) const;
    int GetPoints(int characterId) const;

    const OpenStory* _open = nullptr;
    WardrobeSaves* _clothes = nullptr;
    const ISlotsProgress* _progress = nullptr;
    IRelationController* _relations = nullptr;
    const IMainCharacterWornItems* _hero = nullptr;
    const INonMainCharactersWornItems* _others = nullptr;
};

} // namespace Code
