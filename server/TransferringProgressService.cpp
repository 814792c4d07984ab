#include "server/TransferringProgressService.h"

#include "platform/SettledWithin.h"
#include "save/ISettingsSaverService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

#include <QScopeGuard>
#include <QUrl>

namespace Code {

namespace {

constexpr Seconds PatienceAtLogin = 15s;

RequestData Once(const QString& url)
{
    auto request = RequestData::Get(url);
    request.IsResendAfterError = false;
    return request;
}

} // namespace

void TransferringProgressService::Construct(
    IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs, ISettingsSaverService& settings)
{
    _appServerService = &server;
    _requestService = &requests;
    _authUserPrefs = &userPrefs;
    _settingsSaverService = &settings;
}

Task<std::optional<UIdData>> TransferringProgressService::CheckUidModifiability(QString uid)
{
    if (const auto left = _authUserPrefs->FindLeftGuest(uid); !left.isEmpty())
        co_return UIdData{false, left};
    const auto answer = co_await _requestService->Ask<UIdData>(Once(Address("user/check_moved/", uid)));
    auto account = answer.IsRefused() ? UIdData() : answer.Record;
    if (account && account->moved == true && (IsBegun(uid) || IsHere(account->deviceId)))
        account->moved = false;
    if (account)
        _found = {uid, account->deviceId};
    co_return account;
}

// One at a time: the device can note only one account that may be on its way, and without the note nobody finds it
// again.
Task<bool> TransferringProgressService::ChangeUid(QString uid)
{
    const bool isOtherOnItsWay = !_authUserPrefs->GetTransfer().DeviceId.isEmpty() && !IsBegun(uid);
    if (isOtherOnItsWay)
        throw std::runtime_error("nobody knows yet whether another account has moved");
    if (!_authUserPrefs->FindLeftGuest(uid).isEmpty() || (_found.UserId == uid && IsHere(_found.DeviceId)))
        co_return true;
    if (!_change || _change->IsDone())
        _change = Change(uid);
    const auto change = *_change;
    co_return co_await change;
}

// An account that is marked but not taken over is out of everybody's reach. So a transfer that this device has begun
// stays its own until it knows the outcome, also when the game was closed in the middle.
Task<bool> TransferringProgressService::Change(QString uid)
{
    const bool isBegun = IsBegun(uid);
    if (!co_await _authUserPrefs->BeginTransfer({uid, _found.UserId == uid ? _found.DeviceId : QString()}))
        throw NoRoomForTransfer();
    const auto answer = co_await Mark(uid);
    // Without an answer nobody knows whether the account has moved. Nor does a "no" tell it when this isn't the first
    // attempt: an earlier one may have moved it, and only its answer was lost.
    const bool isClear = answer && (*answer || !isBegun);
    const bool isMoved = isClear ? *answer : co_await IsMoved(uid);
    if (!isMoved)
        isClear ? _authUserPrefs->EndTransfer() : _authUserPrefs->LeaveTransferToPlayer();
    co_return isMoved;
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

// With a server that is silent to this alone the player comes in all the same, and the next login asks again.
Task<bool> TransferringProgressService::TakeOverIfArrived()
{
    const auto transfer = _authUserPrefs->GetTransfer();
    if (transfer.DeviceId.isEmpty())
        co_return false;
    std::stop_source asking;
    const auto end = qScopeGuard([&] { asking.request_stop(); });
    auto question = RequestData::Get(Address("user/check_moved/", transfer.UserId));
    question.IsOutOfTurn = true;
    question.IsEndedByRefusal = true;
    question.Source = asking.get_token();
    const auto answer = _requestService->Ask<UIdData>(std::move(question));
    co_await SettledWithin(PatienceAtLogin, answer);
    if (!answer.IsDone() || answer.IsFailed() || !answer.Result().Record)
        co_return false; // whatever came of it, the login goes on
    const bool isMoved = answer.Result().Record->moved.value_or(false);
    isMoved ? RewriteDeviceId(transfer.DeviceId) : _authUserPrefs->LeaveTransferToPlayer();
    co_return isMoved;
}

bool TransferringProgressService::IsBegun(const QString& uid) const
{
    return _authUserPrefs->GetTransfer().UserId == uid;
}
// Whoever has logged in elsewhere and types the number of this device's guest only comes back: nobody has moved, and
// the number still takes them to another device.
bool TransferringProgressService::IsHere(const QString& deviceId) const
{
    return deviceId == _authUserPrefs->GetDeviceId();
}

void TransferringProgressService::RewriteDeviceId(const QString& id)
{
    if (IsHere(id))
        return;
    _authUserPrefs->TakeOver(id);
    _settingsSaverService->SaveProgressButtonState(false); // a device can take over one profile only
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
