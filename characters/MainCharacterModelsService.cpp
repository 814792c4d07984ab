/*
 * Finds what the main character wears in the open story. Layered wardrobes and kinds other than
 * costumes are answered by the hero's own record of worn items. A whole-picture costume is looked
 * up in the save slot, then by default: the marked one, a free one, and at last the first in the
 * list. The story is read anew on each call.
 */
#include "characters/MainCharacterModelsService.h"

#include "platform/Log.h"
#include "save/WardrobeSaves.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

void MainCharacterModelsService::Construct(StoryPeople& people, const OpenStory& open, WardrobeSaves& slotsService)
{
    _people = &people;
    _open = &open;
    _slotsService = &slotsService;
}

std::optional<int> MainCharacterModelsService::GetFromSaveOrDefault(WornItemKind kind, bool isCompositeWardrobe) const
{
    if (kind != WornItemKind::Costume || isCompositeWardrobe)
        return Hero().GetWornId(kind);
    const auto costume = GetCostumeFromSaveOrDefault();
    // No value when the story has no costume for the hero.
    return costume ? std::optional(costume->Id) : std::nullopt;
}

std::vector<Shared<CostumesModel>> MainCharacterModelsService::GetOldCostumeModels() const
{
    const auto& hero = _open->MainCharacterModel;
    // A copy, so that the story's own list stays whole.
    auto costumes = ListOf(_open->AllCostumesModels);
    // Character 0 means that the costume is nobody's in particular. For hero 7, costumes of 0 and
    // 7 stay and one of 3 goes; without a hero just those of 0 stay.
    std::erase_if(costumes,
        [&](const auto& costume) { return costume->Character != 0 && (!hero || costume->Character != hero->Id); });
    return costumes;
}

Shared<CostumesModel> MainCharacterModelsService::GetDefaultCostume() const
{
    const auto costumes = GetOldCostumeModels();
    if (auto main = FindMain(costumes))
        return main;
    if (auto free = FindFirst(costumes, [](const CostumesModel& costume) { return costume.Price < 1; }))
        return free;
    Log::Error(costumes.empty() ? "Can't find costumes" : "Failed to find free costume!");
    // The last resort may cost something, but it gives the hero something to wear.
    return costumes.empty() ? nullptr : costumes.front();
}

Shared<CostumesModel> MainCharacterModelsService::GetCostumeFromSaveOrDefault() const
{
    const auto saved = _slotsService->GetSaveCostumes(_open->Slot(), false);
    // Searched among the hero's costumes, so a saved id that isn't one of them leads to the
    // default.
    const auto costume = saved ? FindById(GetOldCostumeModels(), saved->CurrentCostumeId) : nullptr;
    return costume ? costume : GetDefaultCostume();
}

} // namespace Code
