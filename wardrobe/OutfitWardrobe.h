/*
 * Implements IOutfitWardrobe on top of services that it only borrows, for use both in the menu and
 * within a story.
 */
#pragma once

#include "story/IOutfitWardrobe.h"

namespace Code {

class IStoreService;
class IStoryWardrobe;
class StoriesModelsStorage;
class StoryLoadService;
class WardrobeController;
struct OpenStory;

class OutfitWardrobe : public IOutfitWardrobe
{
public:
    // Only addresses are kept, so everything passed must outlive this object. `store` may be null,
    // and PutOn then closes none; `menu` must be set where `story` is null.
    void Construct(WardrobeController& wardrobe, const OpenStory& open, const StoriesModelsStorage& stories,
        IStoreService* store, StoryLoadService* menu, IStoryWardrobe* story);

    bool IsFor(const CharacterOutfitModel& outfit) const override;
    Task<bool> PutOn(Shared<CharacterOutfitModel> outfit) override;

private:
    WardrobeController* _wardrobe = nullptr;
    const OpenStory* _open = nullptr;
    const StoriesModelsStorage* _stories = nullptr;
    IStoreService* _store = nullptr;
    StoryLoadService* _menu = nullptr; // used in the menu, where `_story` is null
    IStoryWardrobe* _story = nullptr;
};

} // namespace Code
