/*
 * Decides when a failed request may be sent again, from its own failures and from state shared by
 * all who wait. Next queues the caller until its turn, while Answered and NetworkReturned reset
 * the shared pause and can release many at once.
 */
#include "server/RetryTurns.h"

#include <QRandomGenerator>
#include <QScopeGuard>

namespace Code {

namespace {

constexpr Seconds ShortPause = 1s; // for who has failed only because nobody was answered

Seconds Now()
{
    return FrameLoop::Current().RealTime();
}

} // namespace

Seconds RetryTurns::PauseAfter(int failures)
{
    constexpr Seconds pauses[] = {0s, 0.25s, 1s, 3s, 10s};
    // The random factor takes off up to a quarter: three failures give between 2.25 and 3 seconds,
    // four or more between 7.5 and 10.
    return pauses[std::min<size_t>(failures, std::size(pauses) - 1)] *
           (1 - 0.25 * QRandomGenerator::global()->generateDouble());
}

Task<> RetryTurns::Next(Seconds askedAt, int failures, std::stop_token stop)
{
    const auto isServerWell = [&] { return _answeredAt >= askedAt; };
    const auto begun = Now(), pause = PauseAfter(failures);
    const auto rested = begun + (isServerWell() ? pause : std::min(pause, ShortPause));
    if (_waiting.empty())
        _next = std::max(_next, begun + pause);
    const auto place = _waiting.insert(_waiting.end(), 0);
    const auto leave = qScopeGuard([&] { _waiting.erase(place); });
    const auto mayGo = [&] {
        // Checked anew while waiting, so an answer to anybody moves a caller from the queue's rule
        // to its own pause.
        return _returnedAt > begun || (isServerWell() ? Now() >= rested : place == _waiting.begin() && Now() >= _next);
    };
    const std::stop_source waiting; // ends before the variables above, which mayGo uses
    const auto end = [waiting] { std::stop_source(waiting).request_stop(); };
    const std::stop_callback calledOff(stop, end);
    const auto atTheEnd = qScopeGuard(end);
    co_await WaitUntil(mayGo, waiting.get_token());
    // Whoever goes unanswered pushes the shared time back for the next in line, longer with each
    // one.
    if (!isServerWell())
        _next = Now() + PauseAfter(++_inVain);
}

void RetryTurns::Answered()
{
    _answeredAt = Now();
    _next = {};
    _inVain = 0;
}

void RetryTurns::NetworkReturned()
{
    _returnedAt = Now();
    _next = {};
    _inVain = 0;
}

} // namespace Code
