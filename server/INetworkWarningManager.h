#pragma once

#include "platform/Task.h"
#include "server/RequestData.h"

namespace Code {

// Tells the player what is wrong with the network or the server, and takes it back when it is well again.
class INetworkWarningManager
{
public:
    static constexpr int MaxRequestsCount = 5;

    virtual ~INetworkWarningManager() = default;
    // The offline warning: shows or closes it. Pass !IsOnlineMode().
    virtual void ToggleState(bool isVisible) = 0;
    // A request has failed so often in a row, the last time with this code (0: no answer). From the fifth time on it
    // shows the popup, once for an outage and once for an address; true for the call that did.
    virtual bool ShowRequestErrorWidget(const QString& address, int count, int code) = 0;
    // To be called when a request has ended, whether or not it was told of.
    virtual void HideWarning(const QString& /*address*/, RequestProcessStatus /*outcome*/) {}
    // The server no longer takes the player's login, and offers the way to the login screen.
    virtual void ToggleLoginRefused(bool /*isVisible*/) {}
    // These end when the popup stands.
    virtual Task<> CreateErrorPopup() = 0;
    virtual Task<> CreateUserBannedPopup() = 0;
    // Takes the first of them away, if it still stands or waits: what it says has become wrong.
    virtual void CloseErrorPopup() {}
};

} // namespace Code
