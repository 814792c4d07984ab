/*
 * Tells whether an outfit can be put on at the moment and hands it to whatever can do that. An
 * open wardrobe comes first, then the story's own, and without either the menu's loader. IsFor and
 * PutOn tell the menu case by the same test, but PutOn doesn't repeat the other checks of IsFor,
 * so a caller has to ask IsFor first.
 */
#include "wardrobe/OutfitWardrobe.h"

#include "economy/store/IStoreService.h"
#include "story/StoryLoadService.h"
#include "story/gameplay/OpenStory.h"
#include "story/menu_bar/IStoryWardrobe.h"
#include "story/model/CharacterOutfitModel.h"
#include "story/model/StoriesModelsStorage.h"
#include "wardrobe/panels/WardrobeController.h"

namespace Code {

void OutfitWardrobe::Construct(WardrobeController& wardrobe, const OpenStory& open, const StoriesModelsStorage& stories,
    IStoreService* store, StoryLoadService* menu, IStoryWardrobe* story)
{
    _wardrobe = &wardrobe;
    _open = &open;
    _stories = &stories;
    _store = store;
    _menu = menu;
    _story = story;
}

bool OutfitWardrobe::IsFor(const CharacterOutfitModel& outfit) const
{
    if (!_wardrobe->IsOpen() && !_story)
        return _stories->GetStoryModelById(outfit.StoryId) != nullptr;
    // While a slide asks what to wear, only what it offers can be put on.
    return outfit.StoryId == _open->currentStoryId() &&
           (_wardrobe->IsOpen() ? !_wardrobe->IsWardrobeChoice() : _story->CanOpen());
}

Task<bool> OutfitWardrobe::PutOn(Shared<CharacterOutfitModel> outfit)
{
    if (!_wardrobe->IsOpen() && !_story)
        co_return co_await _menu->LoadAndOpenWardrobeStoryScreen(outfit);
    // Opening over the story is started and not awaited, so the result true means that the outfit
    // was handed on, not that it is worn yet.
    if (_wardrobe->IsOpen())
        _wardrobe->OnOutfitWanted(outfit);
    else
        Forget(_story->Open(outfit));
    if (_store)
        _store->TryGetStoreScreen(true)->Close(); // from which the player comes
    co_return true;
}

} // namespace Code
