#include "server/NetworkWarningManager.h"

#include "core/Settings.h"
#include "server/AnalyticsEvent.h"
#include "server/AuthUserPrefs.h"

#include <QDesktopServices>

namespace Code {

namespace {

void GoToSupport(IInfoPopupWidget&)
{
    AnalyticsEvent::SupportOpen("RequestErrorWidget");
    QDesktopServices::openUrl(Settings::SupportUrl());
}

PopupBuilder& AddSupportButton(PopupBuilder& popup)
{
    return popup.AddPrimaryButton("CustomLogs.ReportWidget.Support", GoToSupport);
}

} // namespace

void NetworkWarningManager::Construct(IAccountService& account, IPopupBuilderService& popups, AuthUserPrefs& userPrefs)
{
    _accountService = &account;
    _popupBuilder = &popups;
    _authUserPrefs = &userPrefs;
}

void NetworkWarningManager::ToggleState(bool isVisible)
{
    if (std::exchange(_isWarningVisible, isVisible) == isVisible)
        return;
    if (isVisible) {
        _warning = std::stop_source();
        Forget(ShowWarning(_warning.get_token()), "NetworkWarningManager");
        return;
    }
    _warning.request_stop(); // it may still wait behind other popups
    if (const auto widget = std::exchange(_warningWidget, nullptr))
        widget->Close();
}

Task<> NetworkWarningManager::ShowWarning(std::stop_token wanted)
{
    auto popup = _popupBuilder->NewAnimatedPopup("ToggleState");
    popup.WithErrorTitle("NetworkFailed.Header").AddContent("NetworkErrorWidget.Description");
    constexpr bool once = false; // one that was called off may still stand in the queue
    _warningWidget = co_await AddCopyUidButton(popup, *_accountService).Create(wanted, once);
    if (_warningWidget)
        co_await _warningWidget->Show();
}

bool NetworkWarningManager::ShowRequestErrorWidget(int count)
{
    if (count < MaxRequestsCount || std::exchange(_isRequestErrorVisible, true))
        return false;
    auto popup = NewRequestErrorPopup("ShowRequestErrorWidget");
    Forget(AddSupportButton(AddCopyUidButton(popup, *_accountService)).CreateAndShow(), "NetworkWarningManager");
    return true;
}

Task<> NetworkWarningManager::CreateErrorPopup()
{
    if (_error.stop_requested())
        _error = std::stop_source();
    auto popup = NewRequestErrorPopup("CreateErrorPopup");
    if (const auto created = co_await AddSupportButton(popup).Create(_error.get_token())) {
        _errorPopup = created;
        co_await created->Show();
    }
}

void NetworkWarningManager::CloseErrorPopup()
{
    _error.request_stop();
    if (_errorPopup)
        _errorPopup->Close();
}

// Can be closed: one outage must not cover the game for good.
PopupBuilder NetworkWarningManager::NewRequestErrorPopup(const QString& uniqueSlag)
{
    return _popupBuilder->NewAnimatedPopup(uniqueSlag)
        .WithErrorTitle("RequestErrorWidget.Header")
        .AddContent("RequestErrorWidget.Description")
        .WithTopCloseButton();
}

Task<> NetworkWarningManager::CreateUserBannedPopup()
{
    if (std::exchange(_isUserBannedVisible, true))
        co_return;
    const auto userId = _authUserPrefs->GetUserIdFromPrefs();
    auto popup = _popupBuilder->NewAnimatedPopup("CreateUserBannedPopup");
    popup.WithErrorTitle("Resrart.Attention")
        .AddSmallContent("UserBanned.Description1")
        .AddSmallContent("UserBanned.Description2")
        .AddUidContent(userId);
    co_await AddSupportButton(AddCopyUidButton(popup, userId)).CreateAndShow();
}

} // namespace Code
