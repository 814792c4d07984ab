/*
 * Copies the player's id to the clipboard on a click and confirms it in a popup. Start wires the
 * button to OnClickAsync, which needs the services that Construct has set. RequestErrorWidget adds
 * a second button that opens the support page.
 */
#include "ui/notices/RequestFailedWidgets.h"

#include "core/ILocalizationManager.h"
#include "server/AnalyticsEvent.h"
#include "server/IAccountService.h"

#include <QClipboard>
#include <QDesktopServices>
#include <QGuiApplication>
#include <QUrl>

namespace Code {

void BaseRequestFailedWidget::Construct(IAccountService& accountService, ILocalizationManager& localizationManager,
    PopupWindowSystem::Factory& popupWindowFactory)
{
    _accountService = &accountService;
    _localizationManager = &localizationManager;
    _popupWindowFactory = &popupWindowFactory;
}

void BaseRequestFailedWidget::Start()
{
    _clicks = _button->Clicked.Subscribe([this] { Forget(OnClickAsync()); });
}

Task<> BaseRequestFailedWidget::OnClickAsync()
{
    const auto uid = _accountService->GetUId();
    // A click does nothing while an earlier one still fetches its text, while there is no id, or
    // while the last popup is still there, so popups don't pile up.
    if (_isBusy || uid.isEmpty() || _popup)
        co_return;
    _isBusy = true;
    // The guard also clears the flag when the lookup throws; otherwise the button would stay dead.
    const auto done = qScopeGuard([this] { _isBusy = false; });
    QGuiApplication::clipboard()->setText(uid);
    const auto text = co_await _localizationManager->GetLocalizedInterfaceValue(UIDCopiedKey);
    _popup = &_popupWindowFactory->Create(text);
    _popup->setParentItem(_popupContainer);
    _popup->SetTimer(2);
    _popup->Show(true);
}

// The base class subscribes in Start, so overriding Awake leaves its copy button working.
void RequestErrorWidget::Awake()
{
    _supportClicks = _supportButton->Clicked.Subscribe([] {
        AnalyticsEvent::SupportOpen("RequestErrorWidget");
        QDesktopServices::openUrl(QUrl(SupportPage));
    });
}

} // namespace Code
