/*
 * Answers questions about one supporting character by id. The getters have StoryPeople make a
 * Person for that id at each call and read the answer from it, so no answer is kept here. Plain
 * defaults are mostly sought among the character's own items by the main mark, while what is worn
 * goes through Person, which knows the saved ids. Construct has to run before the first question,
 * since both pointers start as null and are used unchecked.
 */
#pragma once

#include "characters/IDefaultLooks.h"
#include "characters/LookLists.h"
#include "characters/StoryPeople.h"

namespace Code {

// The looks of the running story's other people, as MainCharacterModelsService tells the hero's. They are always drawn
// in layers: where people are whole pictures, only the hero can be dressed.
class NonMainCharactersModelsService : public INonMainCharactersModelsService, public INonMainCharactersWornItems
{
public:
    void Construct(StoryPeople& people, const OpenStory& open);

    // Whom the wardrobe can dress, besides the hero.
    std::vector<Shared<CharacterModel>> GetAllWardrobeSupportingCharacters() const override;

    std::vector<Shared<CompositeCostumeModel>> GetCostumesModels(int id) const { return Find(id).Looks.Costumes; }
    std::vector<Shared<CompositeCostumeModel>> GetHairStylesModels(int id) const { return Find(id).Looks.HairStyles; }
    std::vector<Shared<AccessoryModel>> GetAccessoriesModels(int id) const
    {
        return ListOf(Find(id).Looks.Accessories);
    }
    std::vector<Shared<MakeupModel>> GetMakeupModels(int id) const { return ListOf(Find(id).Looks.MakeupModels); }
    std::vector<Shared<AppearanceModel>> GetWardrobeAppearanceModels(int id) const
    {
        return ListOf(Find(id).Looks.WardrobeAppearances);
    }

    Shared<CompositeCostumeModel> GetDefaultCostume(int id) const override { return FindMain(GetCostumesModels(id)); }
    Shared<CompositeCostumeModel> GetDefaultHairStyle(int id) const override
    {
        return FindMain(GetHairStylesModels(id));
    }
    Shared<AccessoryModel> GetDefaultAccessoryOrNull(int id) const override
    {
        return FindMain(GetAccessoriesModels(id));
    }
    Shared<MakeupModel> GetDefaultMakeupOrNull(int id) const override { return FindMain(GetMakeupModels(id)); }
    // Goes by the id that the character names as its default, not by the main mark, and gives null
    // when that id isn't among the appearances.
    Shared<AppearanceModel> GetDefaultAppearance(int id) const override { return Find(id).GetDefaultAppearance(); }

    Shared<CompositeCostumeModel> GetCostumeFromSaveOrDefault(int id) const { return Find(id).GetCostume(); }
    Shared<CompositeCostumeModel> GetHairStyleFromSaveOrDefault(int id) const { return Find(id).GetHairStyle(); }
    Shared<AccessoryModel> GetAccessoryFromSaveOrDefault(int id) const { return Find(id).GetAccessory(); }
    Shared<MakeupModel> GetMakeupFromSaveOrDefault(int id) const { return Find(id).GetMakeup(); }
    Shared<AppearanceModel> GetCurrentAppearance(int id) const { return Find(id).GetCurrentAppearance(); }
    // The id of what the matching getter above returns, and no value where that is null.
    std::optional<int> GetFromSaveOrDefault(int id, WornItemKind kind) const override
    {
        return Find(id).GetWornId(kind);
    }

private:
    // The Person is a temporary that merely refers to the looks. The list getters return by value,
    // so nothing they hand out depends on it.
    Person Find(int characterId) const { return _people->Find(characterId); }

    StoryPeople* _people = nullptr;
    const OpenStory* _open = nullptr;
};

} // namespace Code
