#pragma once

#include "platform/FrameLoop.h"

#include <deque>

namespace Code {

// Who may send: three requests at once, and at any time one that is out of turn. Whoever has heard nothing for three
// seconds makes room for the next, so that silence holds up nobody else.
//
//     co_await _places.WaitForTurn(isOutOfTurn, stop);
//     RequestPlaces::Place place(_places); // at once, or another takes it
class RequestPlaces
{
public:
    class Place
    {
    public:
        explicit Place(RequestPlaces& places);
        Place(const Place&) = delete;
        Place& operator=(const Place&) = delete;
        ~Place();
        void HearSomething() { _heard = FrameLoop::Current().RealTime(); }
        bool IsBusy() const;

    private:
        RequestPlaces& _places;
        Seconds _heard = FrameLoop::Current().RealTime();
    };

    Task<> WaitForTurn(bool isOutOfTurn, std::stop_token stop);
    int Taken() const { return int(_taken.size()); }

private:
    void CallNext();

    std::vector<const Place*> _taken;
    std::deque<TaskSource<>> _waiting;
    Subscription _eachFrame = FrameLoop::Current().Updating.Subscribe([this] { CallNext(); });
};

} // namespace Code
