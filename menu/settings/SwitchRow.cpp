/*
 * Awake shows the remembered state before it subscribes, so restoring it is neither saved nor
 * reported.
 */
#include "menu/settings/SwitchRow.h"

#include "server/AnalyticsEvent.h"

namespace Code {

void SwitchRow::Awake()
{
    ToggleButtonUI::Awake();
    SetState(_settings->IsOn(_name));
    _changes = ChangedState.Subscribe([this] {
        _settings->Switch(_name, State());
        AnalyticsEvent::ChangedSettings(_reportedAs, State() ? "On" : "Off");
    });
}

} // namespace Code
