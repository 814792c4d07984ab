#pragma once

#include "platform/Event.h"
#include "platform/Task.h"

#include <QString>

namespace Code {

// The service that brings notifications to the device, as far as the game uses it.
class IPushMessaging
{
public:
    virtual ~IPushMessaging() = default;
    // From now on tokens and messages come.
    virtual void Start() = 0;
    virtual Task<QString> GetToken() = 0;
    Event<QString> TokenReceived;
    Event<QString> MessageReceived; // its sender
};

} // namespace Code
