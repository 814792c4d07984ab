#pragma once

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "server/IRequestService.h"

namespace Code {

// For what the player can do without: sent again until the server answers, and nobody has to hear of its troubles.
template <class Answer>
Task<Answer> RepeatQuietly(RequestData request, std::function<Task<Answer>(const RequestData&)> send)
{
    constexpr int soonTries = 4;
    request.IsEndedByRefusal = true;
    request.IsNeedShowError = false;
    for (int tries = 1;; ++tries) {
        auto answer = co_await send(request);
        ThrowIfStopped(request.Source);
        const bool isCalledOff = answer.Status == RequestProcessStatus::Cancelled; // its player has left
        if (answer.IsCompleted() || answer.IsRefused() || isCalledOff)
            co_return answer;
        co_await DelayRealtime(tries < soonTries ? 1s : 8s, request.Source); // it can't be read
    }
}

// Nothing when the server refuses, or when the player has logged out.
template <class T>
Task<std::optional<T>> AskQuietly(IRequestService& requests, RequestData request)
{
    const auto url = request.Url;
    const auto ask = [&requests](const RequestData& one) { return requests.Ask<T>(one); };
    auto answer = co_await RepeatQuietly<ServerAnswer<T>>(std::move(request), ask);
    if (answer.IsRefused())
        Log::Warning("The server refuses " + url);
    co_return std::move(answer.Record);
}

inline Task<> SendQuietly(IRequestService& requests, RequestData request)
{
    const auto send = [&requests](const RequestData& one) { return requests.SendWebRequest(one); };
    co_await RepeatQuietly<RequestResponse>(std::move(request), send);
}

} // namespace Code
