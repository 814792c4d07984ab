#pragma once

#include "platform/Event.h"

namespace Code {

class IMailService
{
public:
    virtual ~IMailService() = default;
    virtual bool HasUnreadLetters() const = 0;

    Event<> LattersInitializedEvent; // letters have come
    Event<> LattersCheckedEvent;     // something was read or deleted, or the server knows of it now
};

} // namespace Code
