#pragma once

#include "platform/Event.h"
#include "platform/HttpRequest.h"

#include <QDateTime>

namespace Code {

// What time it is at the game's server, whose days count. The device's clock may be wrong, and be put right or wrong at
// any moment: it counts only until the first answer tells better.
class ServerClock
{
public:
    // At most some seconds late, never early.
    QDateTime Now() const;
    // Takes in when the server has answered.
    void Hear(const HttpAnswer& answer);
    // The server has said it for the first time, or it was wrong by more than some seconds.
    Event<> Corrected;

private:
    std::optional<Seconds> _ahead; // of WorldTime
};

} // namespace Code
