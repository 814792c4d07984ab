#pragma once

#include "platform/Task.h"

#include <QtGlobal>
#include <boost/describe.hpp>

#include <array>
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
    static constexpr std::array Needed{"available"};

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
    // Nothing when the server refuses, or when the player has logged out.
    virtual Task<std::optional<TimerData>> GetTimerStatus(TimerType type) = 0;
};

} // namespace Code
