#include "economy/SendQuietly.h"

#include "platform/FrameLoop.h"
#include "server/IRequestService.h"

namespace Code {

Task<QString> SendQuietly(IRequestService& requests, RequestData request)
{
    constexpr int soonTries = 4;
    request.IsResendAfterError = false;
    request.MaxAttempts = 2; // at a time: others may be waiting for their turn
    for (int tries = 1;; ++tries) {
        const auto response = co_await requests.SendWebRequest(request);
        ThrowIfStopped(request.Source);
        if (response.IsCompleted())
            co_return response.Response;
        if (response.IsRefused() || response.Status == RequestProcessStatus::Cancelled) // its player has left
            co_return QString();
        co_await DelayRealtime(tries < soonTries ? 1s : 8s, request.Source);
    }
}

} // namespace Code
