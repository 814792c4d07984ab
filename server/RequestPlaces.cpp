/*
 * Shares a few places among the requests. WaitForTurn puts the caller in the line of its turn,
 * CallNext wakes the waiters for whom there is room, and the caller then holds a Place until it is
 * done. CallNext runs when one comes, when one leaves and at each frame, since silence and rests
 * pass without an event.
 */
#include "server/RequestPlaces.h"

#include "server/WebRequest.h"

#include <set>

namespace Code {

namespace {

constexpr int MAX_REQUESTS_IN_QUEUE = 3;
// A server may take only six at once, of which a table and its translation are two: a login finds room beside them.
constexpr int MostBeside = 5, MostBesideAhead = 4;
constexpr Seconds BusyFor = 3s;
constexpr Seconds ShortRest = 50ms, Rest = 500ms; // an answer may lead to the next question

} // namespace

RequestPlaces::Place::Place(RequestPlaces& places, RequestTurn turn, QString table)
    : _places(places), _turn(turn), _table(std::move(table))
{
    _places._taken.push_back(this);
}

RequestPlaces::Place::~Place()
{
    // Has to go before CallNext, or it would still count as taken.
    std::erase(_places._taken, this);
    _places._lastLeft = FrameLoop::Current().RealTime();
    _places.CallNext();
}

bool RequestPlaces::Place::IsBusy() const
{
    return FrameLoop::Current().RealTime() - _heard < BusyFor;
}

// Whether its answer may still come, also while a lost question is asked again.
bool RequestPlaces::Place::IsAwaited() const
{
    return FrameLoop::Current().RealTime() - _heard < LongSilence;
}

Task<> RequestPlaces::WaitForTurn(RequestTurn turn, QString table, std::stop_token stop)
{
    ThrowIfStopped(stop);
    if (turn == RequestTurn::AtOnce)
        co_return;
    const Waiter waiter{std::move(table)};
    // The copies of Call share one state, so either the stop or CallFirst ends the wait.
    const std::stop_callback leave(stop, [call = waiter.Call] { call.Cancel(); });
    auto& line = turn == RequestTurn::Last      ? _unhurried
                 : turn == RequestTurn::Patient ? _patient
                 : turn == RequestTurn::Ahead   ? _ahead
                                                : _waiting;
    line.push_back(waiter);
    CallNext();
    co_await waiter.Call.GetTask();
}

void RequestPlaces::CallNext()
{
    const auto now = FrameLoop::Current().RealTime();
    if (!_waiting.empty() || !_ahead.empty() || !_patient.empty() || std::ranges::any_of(_taken, &Place::IsHurried))
        _hurriedUntil = now;
    CallFrom(_waiting, RequestTurn::Next);
    if (now - _lastLeft >= ShortRest) {
        CallFrom(_ahead, RequestTurn::Ahead);
        CallFrom(_patient, RequestTurn::Patient);
    }
    // If the last hurried request ends at 10 s, unhurried ones may leave from about 10.5 s.
    // Awaited places of any turn hold them back, so the one just called stops the loop once it has
    // its Place.
    while (now - _hurriedUntil >= Rest && !_unhurried.empty() && std::ranges::none_of(_taken, &Place::IsAwaited))
        CallFirst(_unhurried);
}

bool RequestPlaces::HasPlace(RequestTurn turn, const QString& table) const
{
    const bool isAhead = turn != RequestTurn::Next;
    const int places = MAX_REQUESTS_IN_QUEUE + (turn == RequestTurn::Ahead);
    int busy = 0, open = 0;
    std::set<QString> tables;
    for (const auto* place : _taken) {
        if (place->Turn() == RequestTurn::AtOnce)
            continue;
        // For ahead and patient requests silent places count too, for Next only those heard from
        // lately.
        open += isAhead || place->IsBusy();
        if (place->Turn() <= turn && place->IsBusy())
            busy += place->Table().isEmpty() || tables.insert(place->Table()).second;
    }
    // With three busy Next places another Next stays (3 of 3), Ahead may leave (3 of 4) and
    // Patient may not. A request whose table is already busy passes both limits; an empty table
    // never matches.
    return tables.contains(table) || (busy < places && open < (isAhead ? MostBesideAhead : MostBeside));
}

void RequestPlaces::CallFrom(Line& line, RequestTurn turn)
{
    while (!line.empty() && HasPlace(turn, line.front().Table))
        CallFirst(line);
}

// Those who have been called off meanwhile take no place.
void RequestPlaces::CallFirst(Line& line)
{
    const auto next = line.front();
    // Out of the line before the call, since Finish may run the waiter and lead back to CallNext.
    line.pop_front();
    next.Call.Finish();
}

} // namespace Code
