/*
 * Finds the web page on which a subscription can be managed, judged by where it was bought. App
 * Store needs a fixed page, Google Play one for the product and this application; other sources
 * get a log line and no page.
 */
#include "economy/subscriptions/SubscriptionPages.h"

#include "core/ServerAddresses.h"
#include "core/Settings.h"
#include "economy/ISubscriptionsService.h"
#include "platform/Log.h"
#include "server/IAppServerService.h"

#include <QUrlQuery>

namespace Code {

void SubscriptionPages::Construct(const ServerAddresses& addresses, IAppServerService& appServerService)
{
    _addresses = &addresses;
    _appServerService = &appServerService;
}

std::optional<QString> SubscriptionPages::Find(const SubscriptionInfo& subscription) const
{
    // On the local machine the backend takes the store's place with the same paths. These are
    // appended without a separator, so the domain has to end in a slash, as the store addresses
    // do.
    const auto host = [this](const char* store) {
        return _addresses->IsThisMachine() ? _appServerService->GetBackendDomain() : QString(store);
    };
    if (subscription.PurchaseSource == StorePpurchase::AppStore)
        return host("https://apps.apple.com/") + "account/subscriptions";
    if (subscription.PurchaseSource != StorePpurchase::GooglePlay) {
        Log::Error("The renewal function is not supported for this store.");
        return std::nullopt;
    }
    // Checked only here, since the App Store page names no product.
    const auto& last = subscription.LastActiveSubscription;
    if (!last || last->product_id.isEmpty()) {
        Log::Error(last ? "Subscription sku is empty!" : "Last active subscription data is null.");
        return std::nullopt;
    }
    const QUrlQuery query{{"sku", last->product_id}, {"package", Settings::ApplicationId()}};
    return host("https://play.google.com/") + "store/account/subscriptions?" + query.toString(QUrl::FullyEncoded);
}

} // namespace Code
