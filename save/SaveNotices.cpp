#include "save/SaveNotices.h"

#include "ui/popups/IPopupBuilderService.h"

#include <utility>

namespace Code {

void SaveNotices::Tell(bool& isTold, const char* what)
{
    if (!_popups || std::exchange(isTold, true))
        return;
    const QString name = what;
    const auto popup =
        NewSimpleErrorOkPopup(*_popups, name + ".Header", name + ".Description", "GameUpdateWidget.Ok", name);
    Forget(popup.CreateAndShow());
}

} // namespace Code
