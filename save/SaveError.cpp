#include "save/SaveError.h"

namespace Code {

namespace {

// 401 and 403 want a login, 423 is a ban, 408 and 429 pass.
bool IsFinal(int code)
{
    return code >= 400 && code < 500 && code != 401 && code != 403 && code != 408 && code != 423 && code != 429;
}

std::string Tell(const QString& url, int code)
{
    return (url + " failed with code " + QString::number(code)).toStdString();
}

} // namespace

Task<QByteArray> ConfirmedAnswer(IRequestService& requests, RequestData request)
{
    const auto url = request.Url;
    request.IsEndedBy = IsFinal;
    const auto response = co_await requests.SendWebRequest(std::move(request));
    if (response.Status == RequestProcessStatus::Cancelled)
        throw Cancelled();
    if (IsFinal(response.ResponseCode))
        throw SaveRefused(Tell(url, response.ResponseCode));
    if (!response.IsCompleted())
        throw SaveError(Tell(url, response.ResponseCode));
    co_return response.Response.toUtf8();
}

Task<bool> IsTaken(IRequestService& requests, RequestData change, std::stop_token attempt)
{
    const auto url = change.Url;
    change.IsEndedBy = [](int) { return true; };
    change.Source = attempt;
    const auto response = co_await requests.SendWebRequest(std::move(change));
    if (response.Status == RequestProcessStatus::Cancelled && !attempt.stop_requested())
        throw Cancelled();
    if (IsFinal(response.ResponseCode))
        throw SaveRefused(Tell(url, response.ResponseCode));
    co_return response.IsCompleted() && !response.Response.startsWith('<'); // a page of some provider
}

} // namespace Code
