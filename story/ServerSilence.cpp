/*
 * Decides whether a server that leaves some work unanswered is really silent. It asks a question
 * of its own, for up to 5 seconds at a time, and asks again as long as anything was answered
 * meanwhile. True means silence, false that the work ended after all.
 */
#include "story/ServerSilence.h"

#include "platform/FrameLoop.h"
#include "server/IAppServerService.h"
#include "server/INetworkService.h"
#include "server/IRequestService.h"

namespace Code {

void ServerSilence::Construct(
    const INetworkService& network, IRequestService& requests, const IAppServerService& server)
{
    _network = &network;
    _requests = &requests;
    _server = &server;
}

Task<bool> ServerSilence::IsCertain(Task<> work, std::stop_token stop) const
{
    constexpr Seconds patience = 5s;
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    bool isAnswered = true;
    const auto answers = _requests->AnsweredEvent.Subscribe([&](const QString&) { isAnswered = true; });
    // Takes the flag and clears it for the new round; the first round runs because the flag began
    // as true.
    while (std::exchange(isAnswered, false)) {
        std::stop_source asking;
        // Calls off this round's question however the round ends, also by an exception.
        const auto end = qScopeGuard([&] { asking.request_stop(); });
        auto question = RequestData::Get(_server->GetBackendURL() + "account/get");
        question.IsOutOfTurn = true;
        question.IsResendAfterError = false;
        question.IsNeedPingServer = false;
        question.Source = asking.get_token();
        const auto answer = _requests->SendWebRequest(std::move(question));
        const auto hasFailed = [&] {
            // Result is read only when the task is done and hasn't failed; code 0 then still
            // counts as no answer.
            return answer.IsDone() && (answer.IsFailed() || answer.Result().ResponseCode == 0);
        };
        const auto isDecided = [&, end = now() + patience] {
            // If the question failed but another request was answered, the round waits on instead
            // of asking again at once.
            return work.IsDone() || !_network->IsOnlineMode() || (hasFailed() && !isAnswered) || now() >= end;
        };
        co_await WaitUntil(isDecided, stop);
        if (work.IsDone())
            co_return false;
        isAnswered |= answer.IsDone() && !hasFailed();
    }
    co_return true;
}

} // namespace Code
