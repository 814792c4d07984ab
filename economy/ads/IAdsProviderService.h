#pragma once

#include "platform/Observable.h"
#include "platform/services/AdRevenue.h"
#include "platform/services/IAdMediation.h"

#include <variant>

namespace Code {

// Nothing, the mediation's own record, or a network's text (JSON).
using AdImpressionData = std::variant<std::monostate, AdImpression, QString>;

// The only way to show an advertisement. Who may see one is up to the caller. The first argument of each event is the
// provider's name.
class IAdsProviderService
{
public:
    virtual ~IAdsProviderService() = default;

    Event<const QString&, const AdImpressionData&> InterstitialAdImpression;
    Event<const QString&, const QString&> InterstitialAdFailedToShow;
    Event<const QString&> InterstitialAdClosed;
    Event<const QString&, const AdImpressionData&> RewardedAdImpression;
    Event<const QString&, const QString&> RewardedAdFailedToShow;
    Event<const QString&> RewardedAdClosed;
    Event<const QString&> RewardedAdCompleted; // watched to its end; it closes later

    // Whether this build has advertisements at all; they may begin to come a while after the start.
    virtual const Observable<bool>& IsInitialized() const = 0;
    // False when none is ready. What comes of one that is shown, the events tell.
    virtual bool TryToShowAds(AdType adType) = 0;
};

} // namespace Code
