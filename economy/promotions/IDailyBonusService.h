#pragma once

#include "platform/Task.h"

namespace Code {

// The calendar of daily gifts.
class IDailyBonusService
{
public:
    virtual ~IDailyBonusService() = default;
    // To look at: today's free gift is handed out elsewhere.
    virtual Task<> CreateModelAndShowDailyBonusWidgetFromProfile() = 0;
};

} // namespace Code
