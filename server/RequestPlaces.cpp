#include "server/RequestPlaces.h"

namespace Code {

namespace {

constexpr int MAX_REQUESTS_IN_QUEUE = 3;
constexpr Seconds LongSilence = 3s;

} // namespace

RequestPlaces::Place::Place(RequestPlaces& places) : _places(places)
{
    _places._taken.push_back(this);
}

RequestPlaces::Place::~Place()
{
    std::erase(_places._taken, this);
    _places.CallNext();
}

bool RequestPlaces::Place::IsBusy() const
{
    return FrameLoop::Current().RealTime() - _heard < LongSilence;
}

Task<> RequestPlaces::WaitForTurn(bool isOutOfTurn, std::stop_token stop)
{
    ThrowIfStopped(stop);
    if (isOutOfTurn)
        co_return;
    const TaskSource<> turn;
    const std::stop_callback leave(stop, [turn] { turn.Cancel(); });
    _waiting.push_back(turn);
    CallNext();
    co_await turn.GetTask();
}

void RequestPlaces::CallNext()
{
    while (!_waiting.empty() && std::ranges::count_if(_taken, &Place::IsBusy) < MAX_REQUESTS_IN_QUEUE) {
        const auto next = _waiting.front();
        _waiting.pop_front();
        next.Finish();
    }
}

} // namespace Code
