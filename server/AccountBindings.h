#pragma once

namespace Code {

class Container;

// Who plays: account, login, the update check, and the services that are told of it.
// Comes before whoever has something to tell it.
void BindAnalytics(Container& app);
void BindAccount(Container& app);

} // namespace Code
