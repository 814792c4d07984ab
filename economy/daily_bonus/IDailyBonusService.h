#pragma once

#include "platform/Task.h"

namespace Code {

// The calendar of daily gifts.
class IDailyBonusService
{
public:
    virtual ~IDailyBonusService() = default;
    // Opens the calendar for a player who only wants to look at it: today's gift was mostly taken before.
    virtual Task<> CreateModelAndShowDailyBonusWidgetFromProfile() = 0;
};

} // namespace Code
