/*
 * Checks slides against the lists of the open story and records what they name in vain. The model
 * lists are first reduced to maps from id to owner, FindLostParts compares the slides with these,
 * and its mistakes are gathered in one LoggedGaps with chapter and slide number.
 */
#include "story/gameplay/LostParts.h"

#include "characters/CharacterModel.h"
#include "platform/LoggedGaps.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/ItemModel.h"
#include "story/model/SlideMistakes.h"

namespace Code {

// A missing list stays nullopt, which differs from the empty map of a list without entries. Models
// that have no Character field get owner 0.
template <class T>
static StoryParts::Owners OwnersOf(const Models<T>& models)
{
    if (!models)
        return std::nullopt;
    std::map<int, int> owners;
    for (const auto& model : *models)
        if constexpr (requires { model->Character; })
            owners[model->Id] = model->Character;
        else
            owners[model->Id] = 0;
    return owners;
}

void LogLostParts(const OpenStory& open, const Slides& slides)
{
    StoryParts parts{.People = OwnersOf(open.CharactersModels),
        .Items = OwnersOf(open.ItemsModels),
        .Costumes = OwnersOf(open.AllCostumesModels),
        .HairStyles = OwnersOf(open.AllHairStylesModels),
        .Appearances = OwnersOf(open.AllAppearancesModels),
        .Accessories = OwnersOf(open.AllAccessoriesModels),
        .Makeup = OwnersOf(open.AllMakeupModels)};
    // The composite list replaces the plain costumes instead of adding to them, so ids from the
    // plain list alone no longer count.
    if (open.AllCompositeCostumesModels)
        parts.Costumes = OwnersOf(open.AllCompositeCostumesModels);
    for (const auto& character : open.CharactersModels.value_or(std::vector<Shared<CharacterModel>>()))
        if (character->Main)
            parts.Hero = character->Id;
    parts.Stats = StatsOf(*open.currentStoryModel);
    LoggedGaps lost;
    for (const auto& slide : slides)
        for (const auto& mistake : slide ? FindLostParts(*slide, parts) : SlideMistakes())
            lost.Add(
                QString("Chapter %1, slide %2, %3").arg(open.currentChapterId).arg(slide->id).arg(Describe(mistake)),
                int(mistake.What));
}

} // namespace Code
