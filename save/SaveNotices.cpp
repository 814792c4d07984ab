#include "save/SaveNotices.h"

#include "ui/popups/Interruptions.h"

#include <utility>

namespace Code {

void SaveNotices::Tell(bool& isTold, const char* what)
{
    if (!_popups || std::exchange(isTold, true))
        return;
    const QString name = what;
    Forget(_interruptions->CreateAndShow(
        NewSimpleErrorOkPopup(*_popups, name + ".Header", name + ".Description", "GameUpdateWidget.Ok", name)));
}

} // namespace Code
