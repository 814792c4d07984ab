/*
 * Copies the collected logs for the player's id and then opens the report widget.
 */
#include "features/custom_logs/CustomLogScreen.h"

#include "core/LogCollector.h"
#include "server/AuthUserPrefs.h"
#include "server/IAccountService.h"

namespace Code {

void CustomLogScreen::Construct(IAccountService& accountService, AuthUserPrefs& authUserPrefs,
    LogCollector& logCollector, ReportWidget::Factory& reportWidgetFactory)
{
    _accountService = &accountService;
    _authUserPrefs = &authUserPrefs;
    _logCollector = &logCollector;
    _reportWidgetFactory = &reportWidgetFactory;
}

void CustomLogScreen::report()
{
    const auto uid = _accountService->GetUId();
    // If the account service gives an empty id, the one from the preferences is used, so the
    // report can still carry one.
    _logCollector->CopyLogsToClipboard(uid.isEmpty() ? _authUserPrefs->GetUserIdFromPrefs() : uid);
    _reportWidgetFactory->Create();
}

} // namespace Code
