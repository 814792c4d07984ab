#include "server/AccountService.h"

#include "core/AppActivityController.h"
#include "economy/ICurrencyService.h"
#include "platform/Log.h"
#include "server/AccountDto.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

void AccountService::Construct(IRequestService& requests, IAppServerService& server, ICurrencyService& currency,
    ITransferringProgress& transferring, AppActivityController& activity)
{
    _requestService = &requests;
    _appServerService = &server;
    _currencyService = &currency;
    _transferringProgress = &transferring;
    _activity = &activity;
}

void AccountService::Initialize()
{
    _pauses = _activity->PauseEvent.Subscribe([this](bool isPaused) {
        if (!isPaused)
            Forget(UpdateAccount());
    });
}

void AccountService::UpdateJwtToken(const QString& jwt)
{
    _isHasJwtProperty = !jwt.isEmpty();
    _jwtTokenProperty = jwt;
}

Task<> AccountService::UpdateAccount()
{
    std::exchange(_refresh, std::stop_source()).request_stop();
    if (!_isHasJwtProperty)
        co_return SetIds({}, {});

    const auto stop = _refresh.get_token();
    const auto account = co_await LoadAccountDto(stop);
    if (stop.stop_requested())
        co_return Log::Info("The account update process was interrupted.");
    if (!account)
        co_return Log::Error("Failed to retrieve user account information.");
    SetIds(account->id, account->userID);
    _currencyService->UpdateCurrencyFromUserDto(*account);
}

Task<std::optional<AccountDto>> AccountService::LoadAccountDto(std::stop_token stop)
{
    auto request = RequestData::Get(_appServerService->GetBackendURL() + "account/get");
    request.Source = stop;
    co_return Json::Read<AccountDto>(co_await _requestService->SendRequest(request));
}

void AccountService::SetIds(const QString& accountId, const QString& userId)
{
    _accountIdProperty = accountId;
    _userIdProperty = userId;
}

Task<std::optional<UIdData>> AccountService::CheckUidModifiability(QString uid)
{
    return _transferringProgress->CheckUidModifiability(uid);
}
Task<bool> AccountService::ChangeUid(QString uid)
{
    return _transferringProgress->ChangeUid(uid);
}
void AccountService::RewriteDeviceId(const QString& id)
{
    _transferringProgress->RewriteDeviceId(id);
}

} // namespace Code
