#pragma once

#include "platform/FrameLoop.h"

#include <deque>

namespace Code {

// When a request may leave.
enum class RequestTurn
{
    AtOnce,
    Next,    // after those who came before
    Ahead,   // for a reader who will need it in a moment: when there is a place for which nobody waits, or beside three
    Patient, // when there is a place for which nobody waits
    Last,    // when all others have been answered and nobody has asked for anything for a moment: one at a time
};

// Who may send: three requests at once, and beside these one that is asked ahead, and at any time those that are out of
// turn. Whoever is next goes past what is ahead or patient. A table and its translation share a place. Whoever has
// heard nothing for three seconds makes room for the next, so that silence holds up nobody else.
//
//     co_await _places.WaitForTurn(turn, table, stop); // null for anything else
//     RequestPlaces::Place place(_places, turn, table); // at once, or another takes it
class RequestPlaces
{
public:
    class Place
    {
    public:
        Place(RequestPlaces& places, RequestTurn turn, QString table);
        Place(const Place&) = delete;
        Place& operator=(const Place&) = delete;
        ~Place();
        RequestTurn Turn() const { return _turn; }
        const QString& Table() const { return _table; }
        void HearSomething() { _heard = FrameLoop::Current().RealTime(); }
        bool IsBusy() const;
        bool IsAwaited() const;
        bool IsHurried() const { return _turn != RequestTurn::Last && IsAwaited(); }

    private:
        RequestPlaces& _places;
        const RequestTurn _turn;
        const QString _table;
        Seconds _heard = FrameLoop::Current().RealTime();
    };

    Task<> WaitForTurn(RequestTurn turn, QString table, std::stop_token stop);
    int Taken() const { return int(_taken.size()); }

private:
    struct Waiter
    {
        QString Table;
        TaskSource<> Call{};
    };
    using Line = std::deque<Waiter>;
    void CallNext();
    bool HasPlace(RequestTurn turn, const QString& table) const;
    void CallFrom(Line& line, RequestTurn turn);
    void CallFirst(Line& line);

    std::vector<const Place*> _taken;
    Line _waiting, _ahead, _patient, _unhurried;
    Seconds _lastLeft{-1}, _hurriedUntil{};
    Subscription _eachFrame = FrameLoop::Current().Updating.Subscribe([this] { CallNext(); });
};

} // namespace Code
