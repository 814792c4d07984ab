#pragma once

namespace Code {

// For a while, what costs something in a story is free: for everyone, or for subscribers.
class IGoldRushService
{
public:
    virtual ~IGoldRushService() = default;
    virtual bool IsBaseGoldRushAvailable() const = 0;
    virtual bool IsPremiumGoldRushAvailable() const = 0;
};

} // namespace Code
