#include "characters/NonMainCharactersModelsService.h"

#include "story/gameplay/IGameplayService.h"

namespace Code {

void NonMainCharactersModelsService::Construct(StoryPeople& people, IGameplayService& gameplayService)
{
    _people = &people;
    _gameplayService = &gameplayService;
}

std::vector<Shared<CharacterModel>> NonMainCharactersModelsService::GetAllWardrobeSupportingCharacters() const
{
    auto characters = ListOf(_gameplayService->CharactersModels());
    std::erase_if(characters, [](const auto& character) { return character->Main || !character->SupportsWardrobe; });
    return characters;
}

} // namespace Code
