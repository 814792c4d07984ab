#pragma once

#include "content/bundles/BundlesStatusPanel.h"
#include "core/AppSettingsConfig.h"
#include "platform/Container.h"
#include "server/RequestStatusPanel.h"
#include "ui/debug/DebugConsole.h"

namespace Code {

// Opens the debug console and its panels at the start of a debug build.
class DebugPanels : public IInitializable
{
public:
    void Construct(const AppSettingsConfig& settings, DebugConsole::Factory& consoles,
        RequestStatusPanel::Factory& requestPanels, BundlesStatusPanel::Factory& bundlesPanels);
    void Initialize() override;
    // None in other builds.
    Ref<DebugConsole> Console() const { return _console; }

private:
    bool _isEnabled = false;
    DebugConsole::Factory* _consoles = nullptr;
    RequestStatusPanel::Factory* _requestPanels = nullptr;
    BundlesStatusPanel::Factory* _bundlesPanels = nullptr;
    Ref<DebugConsole> _console;
    Subscriptions _clicks;
};

} // namespace Code
