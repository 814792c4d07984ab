/*
 * Ties the service to the open story and picks out those of its characters, besides the hero, who
 * can be dressed.
 */
#include "characters/NonMainCharactersModelsService.h"

#include "story/gameplay/OpenStory.h"

namespace Code {

void NonMainCharactersModelsService::Construct(StoryPeople& people, const OpenStory& open)
{
    // Only addresses are kept, so both objects must outlive the service.
    _people = &people;
    _open = &open;
}

std::vector<Shared<CharacterModel>> NonMainCharactersModelsService::GetAllWardrobeSupportingCharacters() const
{
    auto characters = ListOf(_open->CharactersModels);
    std::erase_if(characters, [](const auto& character) { return character->Main || !character->SupportsWardrobe; });
    return characters;
}

} // namespace Code
