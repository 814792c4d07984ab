#pragma once

#include "platform/Container.h"
#include "platform/Ref.h"
#include "platform/Task.h"
#include "story/screen/IStoryPanels.h"

namespace Code {

class ChoicesHintsService;
class IAsyncSpriteCreateService;
class IGameplayService;
struct OpenStory;
class ISubscriptionsService;
class SlideBackgrounds;
class StoryScreenViewModelBinding;

// What comes before a chapter's first slide: its title card.
class ChapterOpening
{
public:
    void Construct(IGameplayService& gameplay, const OpenStory& open, SlideBackgrounds& backgrounds,
        IAsyncSpriteCreateService& sprites, IPreviousInfoWidget::Factory* cards, ChoicesHintsService& hints,
        ISubscriptionsService* subscriptions);

    // Ends in the dark, when the player has tapped it away.
    Task<> Show(StoryScreenViewModelBinding& screen, Shared<SlideModel> firstSlide);

private:
    Task<QImage> LoadBackground(Shared<SlideModel> firstSlide);
    Task<> TellOfHints(Ref<StoryScreenViewModelBinding> screen);

    IGameplayService* _gameplay = nullptr;
    const OpenStory* _open = nullptr;
    SlideBackgrounds* _backgrounds = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    IPreviousInfoWidget::Factory* _cards = nullptr;
    ChoicesHintsService* _hints = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
};

} // namespace Code
