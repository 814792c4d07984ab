#pragma once

#include "platform/Task.h"

#include <QtGlobal>
#include <boost/describe.hpp>

#include <optional>

namespace Code {

enum class TimerType
{
    Adds = 1,
    FortuneWheel = 2,
    Daily = 3,
    Coffee = 4,
    NewbiePackage = 5
};

struct TimerData
{
    bool available = false;
    std::optional<qint64> nextAction; // in milliseconds
    std::optional<int> timerData;     // advertisements left in this period
    std::optional<int> maxAds;
    std::optional<int> amountDonut; // for one advertisement
};
BOOST_DESCRIBE_STRUCT(TimerData, (), (available, nextAction, timerData, maxAds, amountDonut))

// The timers that the server keeps for the player. Each call asks it.
class ITimersService
{
public:
    virtual ~ITimersService() = default;
    // Nothing when no answer came; fails when the answer can't be read.
    virtual Task<std::optional<TimerData>> GetTimerStatus(TimerType type) = 0;
};

} // namespace Code
