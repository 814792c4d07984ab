/*
 * If the settings allow it, Initialize creates the console and both status panels and ties the
 * console's two events to them. Otherwise nothing is created.
 */
#include "server/DebugPanels.h"

namespace Code {

namespace {

template <class Panel>
auto Opener(Panel& panel)
{
    // The panel may be gone by the time of a click; the Ref then turns empty and the click does
    // nothing.
    return [panel = Ref(&panel)] {
        if (panel)
            panel->OnOpenPanel();
    };
}

} // namespace

void DebugPanels::Construct(const AppSettingsConfig& settings, DebugConsole::Factory& consoles,
    RequestStatusPanel::Factory& requestPanels, BundlesStatusPanel::Factory& bundlesPanels)
{
    _isEnabled = settings.EnableDebugConsole;
    _consoles = &consoles;
    _requestPanels = &requestPanels;
    _bundlesPanels = &bundlesPanels;
}

void DebugPanels::Initialize()
{
    if (!_isEnabled)
        return;
    _console = &_consoles->Create();
    _clicks += _console->OpenRequestStatusPanelEvent.Subscribe(Opener(_requestPanels->Create()));
    _clicks += _console->OpenBundlesStatusPanelEvent.Subscribe(Opener(_bundlesPanels->Create()));
}

} // namespace Code
