#pragma once

#include "platform/Task.h"

#include <QString>

namespace Code {

class ILocalizationSenderServer
{
public:
    virtual ~ILocalizationSenderServer() = default;
    // Waits until the player is logged in, then tells the server their language. A newer call ends an older wait.
    // `complete` is called once the server has accepted it.
    virtual Task<> SendLocalizationToServer(QString value, std::function<void()> complete) = 0;
};

} // namespace Code
