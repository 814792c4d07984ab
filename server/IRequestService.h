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

    // For all that the game goes by: the record that the answer holds. One that can't be read, lacks what the record
    // can't be without (platform/Json.h) or is null says nothing: the attempt has failed. Should all attempts of a pass
    // end so, the request has failed without a code, as if no answer had come. A server that has forgotten everything
    // for a moment answers {}, [] or, where it may say so (Ask<std::optional<StoryDto>>), null: what only reads asks
    // once more before that counts.
    template <class T>
    Task<ServerAnswer<T>> Ask(RequestData request)
    {
        return Ask<T>(std::move(request), Json::ReadAnswer<T>);
    }
    // The same for an answer that isn't a plain record. `read` throws JsonError, and may be called on a worker.
    template <class T>
    Task<ServerAnswer<T>> Ask(RequestData request, std::function<T(const QByteArray&)> read)
    {
        struct Heard
        {
            std::optional<T> record;
            bool isBare = false;
        };
        const auto heard = std::make_shared<Heard>();
        request.Read = [heard, read](const QByteArray& answer) { *heard = {read(answer), Json::IsBare(answer)}; };
        ServerAnswer<T> answer{co_await SendWebRequest(request)};
        if (answer.IsCompleted() && heard->isBare && request.RequestType == RequestType::Get)
            answer = {co_await SendWebRequest(request)};
        if (answer.IsCompleted())
            answer.Record = std::move(heard->record);
        co_return answer;
    }

    virtual Task<RequestResponse> SendWebRequest(RequestData request) = 0;
    // Only the text; empty when the request failed or was called off.
    virtual Task<QString> SendRequest(RequestData request) = 0;
    // Only the bytes; null when the request failed or was called off.
    virtual Task<QByteArray> SendDataRequest(RequestData request) = 0;

    // For content that will be needed in a moment, while something else is on its way: whoever asks for this address
    // next, within a minute, gets this answer.
    virtual void AskAhead(RequestData) {}

    // In programs whose jobs can be started again: what fails has failed, and nothing takes its place.
    virtual bool GivesUp() const { return false; }

    virtual int GetWaitingRequestOnQueue() const = 0;
    virtual int GetRunningRequestOnQueue() const = 0;

    // All with the address that the caller gave.
    Event<QString> RequestAddedEvent;
    Event<QString> AnsweredEvent; // well
    Event<QString> RequestCompletedEvent;
};

} // namespace Code
