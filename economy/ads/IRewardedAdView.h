#pragma once

#include "platform/Event.h"

namespace Code {

// The menu's advertisement, which pays whoever watches it.
class IRewardedAdView
{
public:
    virtual ~IRewardedAdView() = default;
    virtual void PlayAds() = 0;

    Event<> OnFailedShowAd;
};

} // namespace Code
