#include "server/TransferringProgressService.h"

#include "server/AuthUserPrefs.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

#include <QUrl>

namespace Code {

namespace {

RequestData Once(const QString& url)
{
    auto request = RequestData::Get(url);
    request.IsResendAfterError = false;
    return request;
}

} // namespace

void TransferringProgressService::Construct(
    IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs)
{
    _appServerService = &server;
    _requestService = &requests;
    _authUserPrefs = &userPrefs;
}

Task<std::optional<UIdData>> TransferringProgressService::CheckUidModifiability(QString uid)
{
    const auto answer = co_await _requestService->SendRequest(Once(Address("user/check_moved/", uid)));
    co_return Json::Read<UIdData>(answer);
}

// The call marks the account, so it is never repeated. When its answer was lost, the server is asked what it did.
Task<bool> TransferringProgressService::ChangeUid(QString uid)
{
    auto request = Once(Address("user/set_moved/", uid));
    request.MaxAttempts = 1;
    const auto response = co_await _requestService->SendWebRequest(request);
    if (response.IsCompleted())
        co_return Json::Read<bool>(response.Response).value_or(false);
    if (response.ResponseCode != 0)
        co_return false;
    const auto account = co_await CheckUidModifiability(uid);
    co_return account && account->moved.value_or(false);
}

void TransferringProgressService::RewriteDeviceId(const QString& id)
{
    _authUserPrefs->SaveDeviceIdInPrefs(id);
}
void TransferringProgressService::DeleteDeviceAndUserId()
{
    _authUserPrefs->DeleteId();
}

QString TransferringProgressService::Address(const QString& path, const QString& uid) const
{
    return _appServerService->GetBackendURL() + path + QUrl::toPercentEncoding(uid);
}

} // namespace Code
