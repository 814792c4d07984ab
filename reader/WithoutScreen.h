#pragma once

#include "core/AppSettingsConfig.h"
#include "core/ServerAddresses.h"

namespace Code {

class Container;

// The game's services for programs that show nothing; what players would be told goes to the log. `preferences` is
// their file; empty: they last for this run only.
void ComposeWithoutScreen(Container& app, const AppSettingsConfig& settings, const ServerAddresses& addresses,
    const QString& preferences = {});

} // namespace Code
