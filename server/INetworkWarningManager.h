#pragma once

#include "platform/Task.h"

namespace Code {

// Tells the player what is wrong with the network or the server.
class INetworkWarningManager
{
public:
    static constexpr int MaxRequestsCount = 5;

    virtual ~INetworkWarningManager() = default;
    // The offline warning: shows or closes it. Pass !IsOnlineMode().
    virtual void ToggleState(bool isVisible) = 0;
    // `count` is how often the caller has tried. From the fifth time on it shows the popup, once in a run; true for the
    // call that did.
    virtual bool ShowRequestErrorWidget(int count) = 0;
    // These end when the popup stands.
    virtual Task<> CreateErrorPopup() = 0;
    virtual Task<> CreateUserBannedPopup() = 0;
    // Takes the first of them away, if it still stands or waits: what it says has become wrong.
    virtual void CloseErrorPopup() {}
};

} // namespace Code
