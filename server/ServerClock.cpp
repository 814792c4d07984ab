#include "server/ServerClock.h"

#include "platform/MachineSleep.h"

namespace Code {

namespace {

constexpr Seconds Inexact = 5s;

} // namespace

QDateTime ServerClock::Now() const
{
    return _ahead ? QDateTime::fromMSecsSinceEpoch(qint64((*_ahead + WorldTime()) / 1ms), Qt::UTC)
                  : FrameLoop::Current().Now();
}

// An answer is dated to the second, and then it was on its way.
void ServerClock::Hear(const HttpAnswer& answer)
{
    if (!answer.Date.isValid())
        return;
    const auto earliest = Seconds(double(answer.Date.toSecsSinceEpoch())) - WorldTime();
    const auto latest = earliest + 1s + (FrameLoop::Current().RealTime() - answer.AskedAt);
    if (_ahead && *_ahead >= earliest && *_ahead <= latest)
        return;
    const auto before = std::exchange(_ahead, earliest);
    if (!before || std::abs((*before - earliest).count()) > Inexact.count())
        Corrected();
}

} // namespace Code
