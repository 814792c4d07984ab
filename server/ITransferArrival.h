#pragma once

#include "platform/Task.h"

#include <stdexcept>

namespace Code {

// Thrown when this device can't note whose progress is on its way here. Then the server wasn't asked.
struct NoRoomForTransfer : std::runtime_error
{
    NoRoomForTransfer() : std::runtime_error("no room to note the transfer") {}
};

// What became of a transfer whose end the game hasn't seen.
class ITransferArrival
{
public:
    virtual ~ITransferArrival() = default;
    // Whether an account that was asked for earlier has moved since: then the device has its id now.
    virtual Task<bool> HasArrived() = 0;
};

} // namespace Code
