#include "server/DebugPanels.h"

namespace Code {

void DebugPanels::Construct(
    const AppSettingsConfig& settings, DebugConsole::Factory& consoles, RequestStatusPanel::Factory& requestPanels)
{
    _isEnabled = settings.EnableDebugConsole;
    _consoles = &consoles;
    _requestPanels = &requestPanels;
}

void DebugPanels::Initialize()
{
    if (!_isEnabled)
        return;
    _console = &_consoles->Create();
    const Ref<RequestStatusPanel> requestPanel = &_requestPanels->Create();
    _requests = _console->OpenRequestStatusPanelEvent.Subscribe([requestPanel] {
        if (requestPanel)
            requestPanel->OnOpenPanel();
    });
}

} // namespace Code
