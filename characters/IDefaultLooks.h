#pragma once

#include "story/model/Models.h"

namespace Code {

struct AccessoryModel;
struct AppearanceModel;
struct CharacterModel;
struct CompositeCostumeModel;
struct CostumesModel;
struct MakeupModel;

// What the hero of the running story wears unless the player has chosen something. Empty where there is no such item.
class IMainCharacterModelsService
{
public:
    virtual ~IMainCharacterModelsService() = default;
    virtual Shared<CompositeCostumeModel>
    GetDefaultCompositeCostume() const = 0;                      // in stories with a composite wardrobe
    virtual Shared<CostumesModel> GetDefaultCostume() const = 0; // in the others
    virtual Shared<CompositeCostumeModel> GetDefaultHairStyle() const = 0;
    virtual Shared<AccessoryModel> GetDefaultAccessoryOrNull() const = 0;
    virtual Shared<AppearanceModel> GetDefaultAppearance() const = 0;
    virtual Shared<MakeupModel> GetDefaultMakeup() const = 0;
};

// The same for its other characters.
class INonMainCharactersModelsService
{
public:
    virtual ~INonMainCharactersModelsService() = default;
    virtual std::vector<Shared<CharacterModel>> GetAllWardrobeSupportingCharacters() const = 0;
    virtual Shared<CompositeCostumeModel> GetDefaultCostume(int characterId) const = 0;
    virtual Shared<CompositeCostumeModel> GetDefaultHairStyle(int characterId) const = 0;
    virtual Shared<AccessoryModel> GetDefaultAccessoryOrNull(int characterId) const = 0;
    virtual Shared<AppearanceModel> GetDefaultAppearance(int characterId) const = 0;
    virtual Shared<MakeupModel> GetDefaultMakeupOrNull(int characterId) const = 0;
};

} // namespace Code
