#pragma once

#include "platform/Task.h"

namespace Code {

// The calendar of daily gifts.
class IDailyBonusService
{
public:
    virtual ~IDailyBonusService() = default;
    // To look at; today's gift was mostly handed out before.
    virtual Task<> CreateModelAndShowDailyBonusWidgetFromProfile() = 0;
};

} // namespace Code
