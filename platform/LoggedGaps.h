#pragma once

#include "platform/Log.h"

#include <map>

namespace Code {

// Collects what is missing, such as records without an id, of which there may be thousands. At its end it writes one
// line for each kind: the first gap, and how many more there are.
class LoggedGaps
{
public:
    explicit LoggedGaps(LogLevel level = LogLevel::Error, Log::Where where = Log::Where::current())
        : _level(level), _where(where)
    {
    }
    LoggedGaps(const LoggedGaps&) = delete;
    ~LoggedGaps()
    {
        for (const auto& [kind, gap] : _kinds)
            Log::Write(_level, gap.first + (gap.more > 0 ? QString(", and %1 more").arg(gap.more) : QString()), _where);
    }

    void Add(const QString& gap, int kind = 0)
    {
        if (auto& known = _kinds[kind]; ++known.more == 0)
            known.first = gap;
    }

private:
    struct Gap
    {
        QString first{};
        int more = -1;
    };
    const LogLevel _level;
    const Log::Where _where;
    std::map<int, Gap> _kinds;
};

} // namespace Code
