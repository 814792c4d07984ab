/*
 * Shows one offer, with ways out to the store screen and to a story. Both end in Close.
 */
#include "economy/promotions/PromotionWidget.h"

#include "platform/Scenes.h"
#include "platform/SignalBus.h"
#include "story/gameplay/ChapterSignals.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

void PromotionWidget::Construct(
    QString promotionId, IMainMenuScreensManager& mainMenuScreensManager, SignalBus& signalBus, Scenes& scenes)
{
    _signalBus = &signalBus;
    _promotionId = std::move(promotionId);
    _mainMenuScreensManager = &mainMenuScreensManager;
    // Stays empty unless a story screen is open beneath. ReadOn goes by it: over a story it
    // neither closes the screens nor fires the signal.
    if (auto* story = scenes.Current() ? scenes.Current()->Find<IStoryScreen>() : nullptr)
        _hold = story->Cover();
}

void PromotionWidget::OpenStore()
{
    _mainMenuScreensManager->OpenStoreScreen(StoreButtonType::Donuts, "MainMenu");
    Close();
}

void PromotionWidget::ReadOn(int storyId)
{
    if (!_hold) {
        _mainMenuScreensManager->CloseAllScreens();
        _signalBus->Fire(ReadOnSignal{storyId});
    }
    Close();
}

} // namespace Code
