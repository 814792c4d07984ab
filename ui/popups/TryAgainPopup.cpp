/*
 * Shows an error popup with one button that closes it, and ends when the popup has closed or the
 * stop token cuts the wait short.
 */
#include "ui/popups/TryAgainPopup.h"

#include "ui/popups/IPopupBuilderService.h"

#include <QScopeGuard>

namespace Code {

Task<> AskToTryAgain(IPopupBuilderService& popups, std::stop_token stop)
{
    const auto close = [](IInfoPopupWidget& popup) { popup.Close(); };
    const auto popup = co_await popups.NewAnimatedPopup("TryAgain")
                           .WithErrorTitle("Settings.Error.Exclamation")
                           .AddContent("StartUp.Failed")
                           .AddPrimaryButton("StartUp.TryAgain", close)
                           .CreateAndShow(stop);
    if (!popup)
        co_return;
    // Runs however the wait ends, so that a stop doesn't leave the popup standing.
    const auto end = qScopeGuard([&] {
        if (popup)
            popup->Close();
    });
    co_await Within(popup->WaitForClose(), stop);
}

} // namespace Code
