#pragma once

#include "characters/CharacterModel.h"
#include "story/model/LayerSelection.h"
#include "story/model/SlideCharacter.h"

namespace Code {

// One person of the running story, as far as the rules of looks go: what there is of them, what they wear in the active
// slot, and what conditions read. Where something is missing, an item is null and a list empty.
struct Person
{
    using Images = std::vector<OrderedImagePath>;

    // Ids; 0 where nothing was ever saved, or was taken off.
    struct SavedLook
    {
        int Costume = 0, HairStyle = 0, Accessory = 0, Makeup = 0, Appearance = 0;
    };

    const CompositeCharacterRelatedModels& Looks;
    SavedLook Saved;
    LayerConditionsContext Story;

    bool IsHero() const { return Looks.Character->Main; }

    // Drawn unless something else is called for.
    Shared<BodyModel> GetDefaultBody() const;
    Shared<EmotionModel> GetDefaultEmotion() const;
    Shared<AppearanceModel> GetDefaultAppearance() const;

    // What the player has chosen, else the default.
    Shared<CompositeCostumeModel> GetCostume() const;
    Shared<CompositeCostumeModel> GetHairStyle() const;
    Shared<AccessoryModel> GetAccessory() const;
    Shared<MakeupModel> GetMakeup() const;
    std::optional<int> GetWornId(WornItemKind kind) const;
    // Chosen by the story where it has conditions for them, else by the player. Null for whoever has only one.
    Shared<AppearanceModel> GetCurrentAppearance() const;
    int GetBodyVariantFromCharacterConditionsOrDefault() const;

    // The body of that variant and the face of that expression that belong to the appearance. Null, and logged, when
    // there is none. A makeup without a face of its own isn't seen.
    Shared<BodyModel> FindBody(const AppearanceModel& appearance, int variant) const;
    Shared<EmotionModel> FindFace(
        const Shared<AppearanceModel>& appearance, const EmotionModel& expression, const MakeupModel* makeup) const;

    // An item's own pictures, unless the story hides them now, and those that it lays over them.
    Images GetImages(CharacterLayerEnum layer, int itemId, const Images& own) const;

private:
    bool HasAppearanceConditions() const;
    bool IsPassed(const std::vector<ConditionModel>& conditions) const;
};

} // namespace Code
