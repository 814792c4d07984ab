#include "server/RequestPlaces.h"

#include "server/WebRequest.h"

namespace Code {

namespace {

constexpr int MAX_REQUESTS_IN_QUEUE = 3;
constexpr int MostUnhurried = 2; // whoever asks next finds a place
constexpr Seconds BusyFor = 3s;
constexpr Seconds ShortRest = 50ms, Rest = 500ms; // an answer may lead to the next question

} // namespace

RequestPlaces::Place::Place(RequestPlaces& places, RequestTurn turn) : _places(places), _turn(turn)
{
    _places._taken.push_back(this);
}

RequestPlaces::Place::~Place()
{
    std::erase(_places._taken, this);
    _places._lastLeft = FrameLoop::Current().RealTime();
    _places.CallNext();
}

bool RequestPlaces::Place::IsBusy() const
{
    return FrameLoop::Current().RealTime() - _heard < BusyFor;
}

// Also while a lost question is asked again.
bool RequestPlaces::Place::IsHurried() const
{
    return _turn != RequestTurn::Last && FrameLoop::Current().RealTime() - _heard < LongSilence;
}

Task<> RequestPlaces::WaitForTurn(RequestTurn turn, std::stop_token stop)
{
    ThrowIfStopped(stop);
    if (turn == RequestTurn::AtOnce)
        co_return;
    const TaskSource<> call;
    const std::stop_callback leave(stop, [call] { call.Cancel(); });
    auto& line = turn == RequestTurn::Last ? _unhurried : turn == RequestTurn::Ahead ? _ahead : _waiting;
    line.push_back(call);
    CallNext();
    co_await call.GetTask();
}

void RequestPlaces::CallNext()
{
    const auto now = FrameLoop::Current().RealTime();
    if (!_waiting.empty() || !_ahead.empty() || std::ranges::any_of(_taken, &Place::IsHurried))
        _hurriedUntil = now;
    CallFrom(_waiting, MAX_REQUESTS_IN_QUEUE);
    if (now - _lastLeft >= ShortRest)
        CallFrom(_ahead, MAX_REQUESTS_IN_QUEUE);
    if (now - _hurriedUntil >= Rest)
        CallFrom(_unhurried, MostUnhurried);
}

void RequestPlaces::CallFrom(Line& line, int places)
{
    while (!line.empty() && std::ranges::count_if(_taken, &Place::IsBusy) < places) {
        const auto next = line.front();
        line.pop_front();
        next.Finish();
    }
}

} // namespace Code
