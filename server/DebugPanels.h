#pragma once

#include "core/AppSettingsConfig.h"
#include "ui/debug/DebugConsole.h"
#include "platform/Container.h"
#include "server/RequestStatusPanel.h"

namespace Code {

// Opens the debug console and its panels at the start of a debug build.
class DebugPanels : public IInitializable
{
public:
    void Construct(
        const AppSettingsConfig& settings, DebugConsole::Factory& consoles, RequestStatusPanel::Factory& requestPanels);
    void Initialize() override;
    // None in other builds.
    Ref<DebugConsole> Console() const { return _console; }

private:
    bool _isEnabled = false;
    DebugConsole::Factory* _consoles = nullptr;
    RequestStatusPanel::Factory* _requestPanels = nullptr;
    Ref<DebugConsole> _console;
    Subscription _requests;
};

} // namespace Code
