#pragma once

#include "platform/Task.h"
#include "server/RequestData.h"

namespace Code {

class IRequestService;

// For what the player can do without: asked again until the server answers, soon at first, then seldom, and nobody has
// to hear of its troubles. Empty when the server refuses, or when the player has logged out.
Task<QString> SendQuietly(IRequestService& requests, RequestData request);

} // namespace Code
