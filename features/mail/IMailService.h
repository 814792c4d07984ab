#pragma once

#include "platform/Event.h"

namespace Code {

class IMailService
{
public:
    virtual ~IMailService() = default;
    virtual bool HasUnreadLetters() const = 0;

    Event<> LattersInitializedEvent; // letters have come
    Event<> LattersCheckedEvent;     // the server knows what was read and deleted
};

} // namespace Code
