/*
 * Turns the outcome of a request into a return or an exception. Confirm accepts nothing but a
 * completed request, while SendChange returns false for a failure after which the same change may
 * be tried again.
 */
#include "save/SaveError.h"

namespace Code {

namespace {

// A server that answers each time, and never with a yes, won't take a save either, however long one waits.
constexpr int MostErrors = 5;

std::string Tell(const QString& url, int code)
{
    return (url + " failed with code " + QString::number(code)).toStdString();
}

} // namespace

void ThrowUnlessDone(const QString& url, const RequestResponse& response)
{
    if (response.Status == RequestProcessStatus::Cancelled)
        throw Cancelled();
    if (response.Status == RequestProcessStatus::Unsent)
        throw NeverSent(Tell(url, response.ResponseCode));
    if (response.IsRefused())
        throw SaveRefused(Tell(url, response.ResponseCode));
    if (!response.IsCompleted())
        throw SaveError(Tell(url, response.ResponseCode));
}

Task<> Confirm(IRequestService& requests, RequestData request)
{
    // Copied first, as the request is moved away before the url is needed for the message.
    const auto url = request.Url;
    request.IsEndedByRefusal = true;
    ThrowUnlessDone(url, co_await requests.SendWebRequest(std::move(request)));
}

Task<bool> SendChange(IRequestService& requests, RequestData change, SaveAttempt attempt)
{
    const auto url = change.Url;
    change.FailedBefore = attempt.FailedBefore;
    change.IsBuiltOnAnswer = true;
    change.Timeout = int(attempt.Patience.count());
    change.Source = attempt.Stop;
    const auto response = co_await requests.SendWebRequest(std::move(change));
    // Stopped through the attempt's own token, it doesn't throw here; any other cancellation does.
    if (response.Status == RequestProcessStatus::Cancelled && !attempt.Stop.stop_requested())
        throw Cancelled();
    // Code 0 isn't counted as an error, so a lack of any answer never turns into a refusal by
    // number.
    const bool isAnError = response.ResponseCode != 0 && MeaningOf(response.ResponseCode) == AnswerMeaning::Unclear;
    // An unclear answer with FailedBefore at 4 still gives false; at 5 it counts as a refusal.
    if (response.IsRefused() || (isAnError && attempt.FailedBefore >= MostErrors))
        throw SaveRefused(Tell(url, response.ResponseCode));
    co_return response.IsCompleted();
}

} // namespace Code
