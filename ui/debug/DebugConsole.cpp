/*
 * Passes the clicks of the two buttons on as the console's own events.
 */
#include "ui/debug/DebugConsole.h"

namespace Code {

void DebugConsole::Awake()
{
    _clicks += _requestStatusPanelButton->Clicked.Subscribe([this] { OpenRequestStatusPanelEvent(); });
    _clicks += _bundlesStatusPanelButton->Clicked.Subscribe([this] { OpenBundlesStatusPanelEvent(); });
}

} // namespace Code
