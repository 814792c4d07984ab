#pragma once

#include "characters/ICharactersRelatedModelsStorage.h"

#include <map>

namespace Code {

struct OpenStory;

class CharactersRelatedModelsStorage : public ICharactersRelatedModelsStorage
{
public:
    void Construct(const OpenStory& open) { _open = &open; }

    const CompositeCharacterRelatedModels* GetCharacterRelatedModelsById(int characterId) const override;
    void Reset() override { _models.clear(); }
    void Fill() override;

private:
    CompositeCharacterRelatedModels Collect(const Shared<CharacterModel>& character) const;
    // Without the faces and bodies of others; those that nothing is left of are dropped.
    Models<AppearanceModel> GetAppearancesForBodiesAndEmotionsModels(
        const std::vector<Shared<BodyModel>>& bodies, const std::vector<Shared<EmotionModel>>& emotions) const;

    const OpenStory* _open = nullptr;
    std::map<int, CompositeCharacterRelatedModels> _models;
};

} // namespace Code
