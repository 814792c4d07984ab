#include "economy/subscriptions/SubscriptionsWidget.h"

#include "economy/subscriptions/SubscriptionsSettings.h"
#include "platform/Files.h"
#include "platform/Images.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

void SubscriptionsWidget::Construct(
    IMainMenuScreensManager& mainMenuScreensManager, const SubscriptionsSettings& settings)
{
    _mainMenuScreensManager = &mainMenuScreensManager;
    _settings = &settings;
}

void SubscriptionsWidget::Start()
{
    Forget(ShowArt());
}

Task<> SubscriptionsWidget::ShowArt()
{
    _art = co_await DecodeImageAsync(ReadFile(":/Game/offer_subscription.webp"), Life());
    emit artChanged();
}

QStringList SubscriptionsWidget::Advantages() const
{
    return {_settings->AdvantagesStrings.begin(), _settings->AdvantagesStrings.end()};
}

void SubscriptionsWidget::OnClickTryItButton()
{
    _mainMenuScreensManager->OpenScreen(ScreenName::Store, StoreButtonType::Subscriptions);
    Close();
}

} // namespace Code
