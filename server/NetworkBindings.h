#pragma once

namespace Code {

class Container;

// The link to the game's server. Needs AppSettingsConfig and ServerAddresses.
void BindNetwork(Container& app);

} // namespace Code
