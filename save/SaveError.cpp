#include "save/SaveError.h"

namespace Code {

Task<QByteArray> ConfirmedAnswer(IRequestService& requests, RequestData request)
{
    const auto url = request.Url;
    const auto response = co_await requests.SendWebRequest(std::move(request));
    if (response.Status == RequestProcessStatus::Cancelled)
        throw Cancelled();
    if (!response.IsCompleted())
        throw SaveError((url + " failed with code " + QString::number(response.ResponseCode)).toStdString());
    co_return response.Response.toUtf8();
}

} // namespace Code
