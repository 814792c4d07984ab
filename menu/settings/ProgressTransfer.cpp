/*
 * Checks an account number typed by the player, asks the server to move that account to this
 * device, and turns the ending into a popup and an analytics report. confirm lets one transfer run
 * at a time. Transfer does the talking and is static, so it works with its arguments alone; Show
 * and SetBusy publish the state to QML.
 */
#include "menu/settings/ProgressTransfer.h"

#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "server/AnalyticsEvent.h"
#include "server/IAccountService.h"
#include "server/ITransferArrival.h"
#include "ui/popups/Interruptions.h"

namespace Code {

namespace {
constexpr Seconds Patience = 9s; // with each of the two answers
}

void ProgressTransfer::Construct(IAccountService& accountService, Interruptions& interruptions)
{
    _accountService = &accountService;
    _interruptions = &interruptions;
}

void ProgressTransfer::confirm(const QString& uid)
{
    if (!_isBusy)
        Forget(OnConfirmProgressTransfer(uid.trimmed()));
}

Task<> ProgressTransfer::OnConfirmProgressTransfer(QString uid)
{
    SetBusy(true);
    const auto outcome = co_await Transfer(*_accountService, uid);
    SetBusy(false);
    Show(outcome.popup);
    AnalyticsEvent::ChangedSettings("ReturnProgress", outcome.report);
    // Raised last, after the popup and the report, since the listener may leave the profile at
    // once.
    if (outcome.popup == ProgressEnum::Success)
        Transferred();
}

Task<ProgressTransfer::Outcome> ProgressTransfer::Transfer(IAccountService& account, QString uid)
{
    const Outcome unknown{ProgressEnum::ErrorNotExist, "Failed"}, failed{ProgressEnum::Error, "Failed"};
    if (uid.isEmpty())
        co_return unknown;
    if (uid == account.GetUId())
        co_return {ProgressEnum::ErrorOwn, "Failed"};
    const auto check = account.CheckUidModifiability(uid);
    co_await SettledWithin(Patience, check);
    // A late answer and a failed one both become nullopt and end as the plain Error: nothing has
    // been changed yet.
    const auto other = check.IsDone() && !check.IsFailed() ? check.Result() : std::nullopt;
    if (!other)
        co_return failed;
    // moved has three states: without a value the number counts as not existing, true means
    // ErrorPassed, and false lets the transfer go on.
    if (!other->moved)
        co_return unknown;
    if (*other->moved)
        co_return {ProgressEnum::ErrorPassed, "WasRecovering"};
    if (other->deviceId.isEmpty())
        co_return failed;
    const auto change = account.ChangeUid(uid);
    co_await SettledWithin(Patience, change);
    try {
        if (change.IsDone() && !change.Result())
            co_return failed;
    } catch (const NoRoomForTransfer&) {
        co_return {ProgressEnum::ErrorNoRoom, "Failed"};
    } catch (const std::exception& error) {
        Log::Error(QString("The progress of %1: %2").arg(uid, error.what()));
    }
    // A failure logged above arrives here too. The server may have moved the account by then, so
    // the ending is Late and not Error, and the device id stays as it was.
    if (!change.IsDone() || change.IsFailed())
        co_return {ProgressEnum::Late, "Failed"};
    account.RewriteDeviceId(other->deviceId);
    co_return {ProgressEnum::Success, "Success"};
}

void ProgressTransfer::Show(ProgressEnum popup)
{
    _shown = popup;
    _keepsAway = popup == ProgressEnum::All ? nullptr : _interruptions->KeepAway();
    emit shownChanged();
}

void ProgressTransfer::SetBusy(bool isBusy)
{
    _isBusy = isBusy;
    emit isBusyChanged();
}

} // namespace Code
