#pragma once

#include "platform/Event.h"
#include "platform/Task.h"

namespace Code {

struct OpenStory;
class IPopupBuilderService;
class ISaverService;
class IStoryScreen;
class ISubscriptionsService;
class StoryCheatsService;
class StoryStore;

// Hints tell what a choice touches. Everybody has them in a story's first chapter, subscribers always; the player can
// switch them off for each story.
class ChoicesHintsService
{
public:
    void Construct(const OpenStory& open, ISubscriptionsService* subscriptionsService, ISaverService& saverService,
        IPopupBuilderService& popupBuilder, IStoryScreen& screen, StoryStore& store, StoryCheatsService* cheats);

    Event<bool> OnChangedValue; // the switch

    bool GetChoosesHintsFlagValue() const;
    Task<> SaveChoosesHintsFlagValue(bool value);
    bool IsFirstChapterOrSubscriptionActive() const;
    bool AreShown() const { return GetChoosesHintsFlagValue() && IsFirstChapterOrSubscriptionActive(); }
    // Offers the subscription.
    Task<> ShowNoSubscriptionPopup();

private:
    const OpenStory* _open = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    ISaverService* _saverService = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    IStoryScreen* _screen = nullptr;
    StoryStore* _store = nullptr;
    StoryCheatsService* _cheats = nullptr;
};

} // namespace Code
