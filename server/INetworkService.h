#pragma once

#include "platform/Event.h"

namespace Code {

// Whether the device has a network at all. Whether the server answers only requests tell.
class INetworkService
{
public:
    virtual ~INetworkService() = default;
    virtual bool IsOnlineMode() const = 0;
    Event<> OnlineModeChanged;
};

} // namespace Code
