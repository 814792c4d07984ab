#pragma once

#include "characters/ICharactersRelatedModelsStorage.h"

#include <map>

namespace Code {

class IGameplayService;

class CharactersRelatedModelsStorage : public ICharactersRelatedModelsStorage
{
public:
    void Construct(IGameplayService& gameplayService) { _gameplayService = &gameplayService; }

    const CompositeCharacterRelatedModels* GetCharacterRelatedModelsById(int characterId) const override;
    void Reset() override { _models.clear(); }
    void Fill() override;

private:
    CompositeCharacterRelatedModels Collect(const Shared<CharacterModel>& character) const;
    // Without the faces and bodies of others; those that nothing is left of are dropped.
    Models<AppearanceModel> GetAppearancesForBodiesAndEmotionsModels(
        const std::vector<Shared<BodyModel>>& bodies, const std::vector<Shared<EmotionModel>>& emotions) const;

    IGameplayService* _gameplayService = nullptr;
    std::map<int, CompositeCharacterRelatedModels> _models;
};

} // namespace Code
