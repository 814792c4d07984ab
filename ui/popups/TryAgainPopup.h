#pragma once

#include "platform/Task.h"

namespace Code {

class IPopupBuilderService;

// Tells that the game didn't get on, and waits until the player wants to try again.
Task<> AskToTryAgain(IPopupBuilderService& popups, std::stop_token stop = {});

} // namespace Code
