#pragma once

#include "platform/Container.h"
#include "platform/Ref.h"
#include "platform/Task.h"
#include "story/screen/IStoryPanels.h"

namespace Code {

class ChapterSteps;
class ChoicesHintsService;
class IAsyncSpriteCreateService;
class IChaptersEquippedItemsService;
class IGameplayService;
class IMainAudioSource;
struct OpenStory;
class ISubscriptionsService;
class LostPlace;
class SlideBackgrounds;
class StoryScreenViewModelBinding;

// What comes before a chapter's first slide: its people are dressed, its steps count, and its title card is shown.
class ChapterOpening
{
public:
    void Construct(IGameplayService& gameplay, const OpenStory& open, IChaptersEquippedItemsService& equippedItems,
        LostPlace& lostPlace, ChapterSteps& steps, IMainAudioSource& menuMusic, SlideBackgrounds& backgrounds,
        IAsyncSpriteCreateService& sprites, IPreviousInfoWidget::Factory* cards, ChoicesHintsService& hints,
        ISubscriptionsService* subscriptions);

    // Also needed when the reader comes back to the middle of the chapter.
    Task<> Prepare();
    // Shows the title card. Ends when the player has tapped it away; the screen is still black then.
    Task<> Show(StoryScreenViewModelBinding& screen, Shared<SlideModel> firstSlide);

private:
    Task<QImage> LoadBackground(Shared<SlideModel> firstSlide);
    Task<> TellOfHints(Ref<StoryScreenViewModelBinding> screen);

    IGameplayService* _gameplay = nullptr;
    const OpenStory* _open = nullptr;
    IChaptersEquippedItemsService* _equippedItems = nullptr;
    LostPlace* _lostPlace = nullptr;
    ChapterSteps* _steps = nullptr;
    IMainAudioSource* _menuMusic = nullptr;
    SlideBackgrounds* _backgrounds = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    IPreviousInfoWidget::Factory* _cards = nullptr;
    ChoicesHintsService* _hints = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
};

} // namespace Code
