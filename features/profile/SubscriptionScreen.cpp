/*
 * Answers the properties of the subscription screen straight from the subscriptions service, the
 * settings and the screens manager, with no copies kept here. Construct has to come first, since
 * Awake and the getters use the pointers unchecked. Awake then ties three sources of the service
 * to one signal, and each change makes QML read the notifying properties again. The way out to the
 * store opens that screen and closes this one.
 */
#include "features/profile/SubscriptionScreen.h"

#include "economy/ISubscriptionsService.h"
#include "economy/subscriptions/SubscriptionsSettings.h"
#include "server/AnalyticsEvent.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

namespace {

// The day as the player's own clock has it.
QString Shown(const QDateTime& date)
{
    // Turning to local time first can move the day: 23:30 UTC on 31 January 2030 becomes
    // 01.02.2030 for a player at UTC+3.
    return date.toLocalTime().toString("dd.MM.yyyy");
}

} // namespace

void SubscriptionScreen::Construct(ISubscriptionsService& subscriptionsService,
    const SubscriptionsSettings& subscriptionsSettings, IMainMenuScreensManager& mainMenuScreensManager)
{
    _subscriptionsService = &subscriptionsService;
    _subscriptionsSettings = &subscriptionsSettings;
    _mainMenuScreensManager = &mainMenuScreensManager;
}

void SubscriptionScreen::Awake()
{
    AnalyticsEvent::OpenProfile();
    const auto follow = [this](const Observable<bool>& what) {
        _subscriptions += what.Watch([this](bool) { emit changed(); });
    };
    follow(_subscriptionsService->SubscriptionStatus());
    follow(_subscriptionsService->SubscriptionAvailable());
    // The dates can change with a load while both flags above stay as they are.
    _subscriptions += _subscriptionsService->LoadDataCompleted.Subscribe([this](bool) { emit changed(); });
}

void SubscriptionScreen::openStore()
{
    _mainMenuScreensManager->OpenStoreScreen(StoreButtonType::Subscriptions, "SubscriptionScreen");
    Close();
}

bool SubscriptionScreen::IsActive() const
{
    return _subscriptionsService->IsSubscriptionActive();
}
bool SubscriptionScreen::IsEnding() const
{
    return _subscriptionsService->Info().IsRenewalOff();
}
QString SubscriptionScreen::StartDate() const
{
    const auto& last = _subscriptionsService->Info().LastActiveSubscription;
    // Without a last subscription the date is an empty string.
    return last ? Shown(last->purchase_date) : QString();
}
QString SubscriptionScreen::DebitDate() const
{
    const auto& last = _subscriptionsService->Info().LastActiveSubscription;
    return last ? Shown(last->expire_date) : QString();
}
QStringList SubscriptionScreen::Advantages() const
{
    const auto& keys = _subscriptionsSettings->AdvantagesStrings;
    return QStringList(keys.begin(), keys.end());
}
bool SubscriptionScreen::HasPlans() const
{
    return _subscriptionsService->IsOnSale();
}

bool SubscriptionScreen::HasStore() const
{
    return _mainMenuScreensManager->CanOpen(ScreenName::Store);
}

} // namespace Code
