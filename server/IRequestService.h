#pragma once

#include "platform/Event.h"
#include "platform/Task.h"
#include "server/RequestData.h"

namespace Code {

// The one way to the game's server, for its own API and for content read as JSON. Three requests run at once, the
// others wait; while the device is offline all do. Token, time-outs, repeats, re-login and the change to another mirror
// are done here. No call throws.
class IRequestService
{
public:
    virtual ~IRequestService() = default;

    virtual Task<RequestResponse> SendWebRequest(RequestData request) = 0;
    // Only the text; empty when the request failed or was called off.
    virtual Task<QString> SendRequest(RequestData request) = 0;
    // Only the bytes; null when the request failed or was called off.
    virtual Task<QByteArray> SendDataRequest(RequestData request) = 0;

    virtual int GetWaitingRequestOnQueue() const = 0;
    virtual int GetRunningRequestOnQueue() const = 0;

    // Both with the address that the caller gave.
    Event<QString> RequestAddedEvent;
    Event<QString> RequestCompletedEvent;
};

} // namespace Code
