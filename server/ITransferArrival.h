#pragma once

#include "platform/Task.h"

#include <stdexcept>

namespace Code {

// Thrown when this device can't note whose progress is on its way here. Then the server wasn't asked.
struct NoRoomForTransfer : std::runtime_error
{
    NoRoomForTransfer() : std::runtime_error("no room to note the transfer") {}
};

// Ends a transfer whose outcome the game hasn't heard, perhaps because it was closed.
class ITransferArrival
{
public:
    virtual ~ITransferArrival() = default;
    // Asks the server. True if the profile that was asked for earlier has moved: from now on the device has its id, and
    // the next guest login finds it.
    virtual Task<bool> TakeOverIfArrived() = 0;
};

} // namespace Code
