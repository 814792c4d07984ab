/*
 * Feeds the store's subscription tab from the settings and the two services. Nothing is cached:
 * each property is worked out when it is read. Awake turns the services' events into the two
 * change signals, which make the interface read the properties again.
 */
#include "economy/subscriptions/SubscriptionsStoreViews.h"

#include "economy/ISubscriptionsService.h"
#include "economy/purchases/IPurchasesService.h"
#include "economy/subscriptions/SubscriptionsSettings.h"

namespace Code {

void SubscriptionsStoreViews::Construct(const AppSettingsConfig& appSettings, const SubscriptionsSettings& settings,
    ISubscriptionsService& subscriptionsService, IPurchasesService& purchasesService)
{
    _purchasesService = &purchasesService;
    _appSettings = &appSettings;
    _settings = &settings;
    _subscriptionsService = &subscriptionsService;
}

void SubscriptionsStoreViews::Awake()
{
    _subscriptions += _purchasesService->InitializeEvent.Subscribe([this] { emit statusChanged(); });
    _subscriptions += _subscriptionsService->SubscriptionAvailable().Watch([this](bool) { emit plansChanged(); });
    _subscriptions += _subscriptionsService->SubscriptionStatus().Watch([this](bool) { emit statusChanged(); });
    // An answer can switch the renewal off while the subscription stays active. The status
    // wouldn't change then, and isEnding would go stale without this.
    _subscriptions += _subscriptionsService->LoadDataCompleted.Subscribe([this](bool) { emit statusChanged(); });
}

QList<int> SubscriptionsStoreViews::Plans() const
{
    if (!_subscriptionsService->SubscriptionAvailable()) // what is paid would bring nothing
        return {};
    return _settings->PlansIn(_appSettings->ReleaseStoreName);
}

QStringList SubscriptionsStoreViews::Advantages() const
{
    const auto& all = _settings->AdvantagesStrings;
    // Four at most: six keys give the first four, two give both. The minimum keeps the end of the
    // range inside the list.
    return {all.begin(), all.begin() + std::min<qsizetype>(4, std::ssize(all))};
}

bool SubscriptionsStoreViews::IsSubscribed() const
{
    return _subscriptionsService->IsSubscriptionActive();
}

bool SubscriptionsStoreViews::IsEnding() const
{
    return IsSubscribed() && _subscriptionsService->Info().IsRenewalOff();
}

bool SubscriptionsStoreViews::IsStoreAway() const
{
    return _purchasesService->PurchaseInitializationStatus().IsStoreAway();
}

} // namespace Code
