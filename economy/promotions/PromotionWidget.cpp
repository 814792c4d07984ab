#include "economy/promotions/PromotionWidget.h"

#include "platform/Scenes.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

void PromotionWidget::Construct(QString promotionId, IMainMenuScreensManager& mainMenuScreensManager, Scenes& scenes)
{
    _promotionId = std::move(promotionId);
    _mainMenuScreensManager = &mainMenuScreensManager;
    if (auto* story = scenes.Current() ? scenes.Current()->Find<IStoryScreen>() : nullptr)
        _hold = story->Cover();
}

void PromotionWidget::OpenStore()
{
    _mainMenuScreensManager->OpenStoreScreen(StoreButtonType::Donuts, "MainMenu");
    Close();
}

} // namespace Code
