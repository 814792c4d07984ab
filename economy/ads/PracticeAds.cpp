/*
 * Plays the part of a mediation SDK with a widget: its countdown earns the reward and its closing
 * ends the advertisement.
 */
#include "economy/ads/PracticeAds.h"

#include "core/ServerAddresses.h"

namespace Code {

void PracticeAds::Construct(const ServerAddresses& addresses, PracticeAdWidget::Factory& widgets)
{
    _isServerHere = addresses.IsThisMachine();
    _widgets = &widgets;
}

void PracticeAds::Start()
{
    if (!_isServerHere)
        return InitializationFailed("there are no advertisements in this build");
    // Set before Initialized is raised, because without the factory IsReady stays false.
    _interstitial.widgets = _rewarded.widgets = _widgets;
    Initialized();
}

void PracticeAds::PracticeAd::Present()
{
    widget = &widgets->Create(isRewarded);
    callbacks.EndAll();
    callbacks += widget->Watched.Subscribe([this] {
        if (isRewarded)
            RewardEarned();
    });
    callbacks += widget->OnCloseEvent.Subscribe([this] {
        // Cleared first, so that whoever hears Closed already finds the next advertisement ready.
        widget = nullptr;
        Closed();
    });
    Impression(
        {.revenue = 0.002, .network = "Practice", .creativeIdentifier = "practice", .priceAccuracy = "Estimated"});
}

} // namespace Code
