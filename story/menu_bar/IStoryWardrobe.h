#pragma once

#include "platform/Task.h"
#include "story/model/Models.h"

namespace Code {

class StoryScreenViewModelBinding;
struct CharacterOutfitModel;
struct SlideModel;

// The wardrobe over the running story: from its menu at any time, and wherever a slide asks what to wear.
class IStoryWardrobe
{
public:
    virtual ~IStoryWardrobe() = default;
    virtual void Begin(StoryScreenViewModelBinding& screen) = 0;
    // Whoever speaks there can be dressed from now on.
    virtual void Meet(const SlideModel& slide) = 0;

    // Whether something that it offers to wear costs donuts, and isn't theirs yet.
    virtual bool AsksForDonuts(const SlideModel& slide) const = 0;

    // Whether the menu may open it now: some slides forbid it, and those that ask for clothes open their own.
    virtual bool CanOpen() const = 0;
    // Opens it for the hero, or for whoever wears that outfit, with it on. The story rests until the task has ended.
    virtual Task<> Open(Shared<CharacterOutfitModel> outfit = nullptr) = 0;
    // Asks what to wear. True when the player has chosen: the screen is black then. False where there is nothing to
    // choose. It is called off when they leave the story instead.
    virtual Task<bool> Choose(Shared<SlideModel> slide) = 0;
};

} // namespace Code
