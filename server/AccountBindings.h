#pragma once

namespace Code {

class Container;

// Comes before everybody who has events or errors to report.
void BindAnalytics(Container& app);
// Who plays: account, login, the update check, and the services that are told of the player.
void BindAccount(Container& app);

} // namespace Code
