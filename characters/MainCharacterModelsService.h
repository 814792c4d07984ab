#pragma once

#include "characters/IDefaultLooks.h"
#include "characters/LookLists.h"
#include "characters/StoryPeople.h"

namespace Code {

// The looks of the running story's hero: all that there are, what she wears by default, and what she wears now, as
// saved in the active slot. Everything is looked up at the moment of the question. Lists are empty and items null where
// there is nothing.
class MainCharacterModelsService : public IMainCharacterModelsService, public IMainCharacterWornItems
{
public:
    void Construct(StoryPeople& people, const OpenStory& open, WardrobeSaves& slotsService);

    std::vector<Shared<CompositeCostumeModel>> GetCompositeCostumesModels() const { return Hero().Looks.Costumes; }
    std::vector<Shared<CompositeCostumeModel>> GetHairStylesModels() const { return Hero().Looks.HairStyles; }
    std::vector<Shared<AccessoryModel>> GetAccessoriesModels() const { return ListOf(Hero().Looks.Accessories); }
    std::vector<Shared<MakeupModel>> GetMakeupModels() const { return ListOf(Hero().Looks.MakeupModels); }
    std::vector<Shared<AppearanceModel>> GetWardrobeAppearanceModels() const
    {
        return ListOf(Hero().Looks.WardrobeAppearances);
    }

    Shared<CompositeCostumeModel> GetDefaultCompositeCostume() const override
    {
        return FindMain(GetCompositeCostumesModels());
    }
    Shared<CompositeCostumeModel> GetDefaultHairStyle() const override { return FindMain(GetHairStylesModels()); }
    Shared<AccessoryModel> GetDefaultAccessoryOrNull() const override { return FindMain(GetAccessoriesModels()); }
    Shared<MakeupModel> GetDefaultMakeup() const override { return FindMain(GetMakeupModels()); }
    Shared<AppearanceModel> GetDefaultAppearance() const override { return Hero().GetDefaultAppearance(); }

    Shared<CompositeCostumeModel> GetHairStyleFromSaveOrDefault() const { return Hero().GetHairStyle(); }
    Shared<AccessoryModel> GetAccessoryFromSaveOrDefault() const { return Hero().GetAccessory(); }
    Shared<MakeupModel> GetMakeupFromSaveOrDefault() const { return Hero().GetMakeup(); }
    Shared<AppearanceModel> GetCurrentAppearance() const { return Hero().GetCurrentAppearance(); }
    std::optional<int> GetFromSaveOrDefault(WornItemKind kind, bool isCompositeWardrobe) const override;

    // Where people are whole pictures.
    std::vector<Shared<CostumesModel>> GetOldCostumeModels() const;
    Shared<CostumesModel> GetDefaultCostume() const override;
    Shared<CostumesModel> GetCostumeFromSaveOrDefault() const;

private:
    Person Hero() const { return _people->FindHero(); }

    StoryPeople* _people = nullptr;
    const OpenStory* _open = nullptr;
    WardrobeSaves* _slotsService = nullptr;
};

} // namespace Code
