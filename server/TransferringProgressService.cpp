#include "server/TransferringProgressService.h"

#include "platform/Preferences.h"
#include "server/AuthUserPrefs.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

#include <QUrl>

namespace Code {

namespace {

const QString BEGUN_TRANSFER_KEY = "begun_progress_transfer";

RequestData Once(const QString& url)
{
    auto request = RequestData::Get(url);
    request.IsResendAfterError = false;
    return request;
}

} // namespace

void TransferringProgressService::Construct(
    IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs, Preferences& preferences)
{
    _appServerService = &server;
    _requestService = &requests;
    _authUserPrefs = &userPrefs;
    _preferences = &preferences;
}

Task<std::optional<UIdData>> TransferringProgressService::CheckUidModifiability(QString uid)
{
    const auto answer = co_await _requestService->Ask<UIdData>(Once(Address("user/check_moved/", uid)));
    auto account = answer.IsRefused() ? UIdData() : answer.Record;
    if (account && account->moved == true && IsBegun(uid))
        account->moved = false;
    co_return account;
}

// An account that is marked but not taken over is out of everybody's reach. So a transfer that this device has begun
// stays its own until it knows the outcome, also when the game was closed in the middle.
Task<bool> TransferringProgressService::ChangeUid(QString uid)
{
    const bool isBegun = IsBegun(uid);
    _preferences->SetString(BEGUN_TRANSFER_KEY, uid);
    _preferences->Save();
    auto isMoved = co_await Mark(uid);
    if (!isMoved || (isBegun && !*isMoved)) // the answer was lost, now or the last time
        isMoved = co_await IsMoved(uid);
    if (!*isMoved)
        EndTransfer();
    co_return *isMoved;
}

// The call is never repeated. Nothing when its answer was lost: then the server may have acted all the same.
Task<std::optional<bool>> TransferringProgressService::Mark(QString uid)
{
    auto request = Once(Address("user/set_moved/", uid));
    request.IsChange = true;
    const auto answer = co_await _requestService->Ask<bool>(std::move(request));
    const bool isClear = answer.IsCompleted() || MeaningOf(answer.ResponseCode) != AnswerMeaning::Unclear;
    co_return isClear ? std::optional(answer.Record.value_or(false)) : std::nullopt;
}

// Asks until the server answers.
Task<bool> TransferringProgressService::IsMoved(QString uid)
{
    const auto answer = co_await _requestService->Ask<UIdData>(RequestData::Get(Address("user/check_moved/", uid)));
    if (!answer.Record)
        throw std::runtime_error("nobody knows whether the account has moved");
    co_return answer.Record->moved.value_or(false);
}

bool TransferringProgressService::IsBegun(const QString& uid) const
{
    return _preferences->GetString(BEGUN_TRANSFER_KEY) == uid;
}

void TransferringProgressService::EndTransfer()
{
    _preferences->DeleteKey(BEGUN_TRANSFER_KEY);
    _preferences->Save();
}

void TransferringProgressService::RewriteDeviceId(const QString& id)
{
    _authUserPrefs->SayGoodbye();
    _authUserPrefs->SaveDeviceIdInPrefs(id);
    EndTransfer();
}
void TransferringProgressService::DeleteDeviceAndUserId()
{
    _authUserPrefs->SayGoodbye();
    _authUserPrefs->DeleteId();
}

QString TransferringProgressService::Address(const QString& path, const QString& uid) const
{
    return _appServerService->GetBackendURL() + path + QUrl::toPercentEncoding(uid);
}

} // namespace Code
