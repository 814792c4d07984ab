#pragma once

namespace Code {

class Container;

// Who plays: account, login, the update check, and the services that are told of it.
void BindAccount(Container& app);

} // namespace Code
