#pragma once

#include "characters/CharacterModel.h"

namespace Code {

// The current story's look items, sorted by character.
class ICharactersRelatedModelsStorage
{
public:
    virtual ~ICharactersRelatedModelsStorage() = default;
    // Null, and logged, when there is no such character.
    virtual const CompositeCharacterRelatedModels* GetCharacterRelatedModelsById(int characterId) const = 0;
    virtual void Reset() = 0;
    // From what the gameplay service has loaded.
    virtual void Fill() = 0;
};

} // namespace Code
