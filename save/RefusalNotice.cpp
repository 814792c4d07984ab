/*
 * Shows the popup at most once, without waiting for it to be closed.
 */
#include "save/RefusalNotice.h"

#include "ui/popups/IPopupBuilderService.h"

#include <utility>

namespace Code {

void RefusalNotice::Tell()
{
    // Without popups the exchange isn't reached, and the flag stays unset.
    if (!_popups || std::exchange(_isTold, true))
        return;
    const auto popup = NewSimpleErrorOkPopup(
        *_popups, "SaveRefused.Header", "SaveRefused.Description", "GameUpdateWidget.Ok", "SaveRefused");
    Forget(popup.CreateAndShow());
}

} // namespace Code
