#pragma once

#include "economy/ads/PracticeAdWidget.h"
#include "platform/services/IAdMediation.h"

namespace Code {

struct ServerAddresses;

// Stands in where no advertisements exist. Each pays, so it works only while the game's server is this machine.
class PracticeAds : public IAdMediation
{
public:
    void Construct(const ServerAddresses& addresses, PracticeAdWidget::Factory& widgets);
    void Start() override;
    Ad& Interstitial() override { return _interstitial; }
    Ad& Rewarded() override { return _rewarded; }

private:
    struct PracticeAd : Ad
    {
        explicit PracticeAd(bool isRewarded) : isRewarded(isRewarded) {}
        bool IsReady() const override { return widgets && !widget; }
        void Present() override;

        const bool isRewarded;
        PracticeAdWidget::Factory* widgets = nullptr; // none: there are no advertisements
        Ref<PracticeAdWidget> widget;
        Subscriptions callbacks;
    };

    bool _isServerHere = false;
    PracticeAdWidget::Factory* _widgets = nullptr;
    PracticeAd _interstitial{false}, _rewarded{true};
};

} // namespace Code
