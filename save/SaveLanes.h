#pragma once

#include "platform/Event.h"
#include "platform/Task.h"

#include <map>

namespace Code {

class AppLife;

// Saves of one slot leave one after another: the next one when the server has answered the last, however often that had
// to be repeated. Otherwise an older save could land over a newer one.
class SaveLanes
{
public:
    void Construct(AppLife& life);
    ~SaveLanes() { _quiet.request_stop(); }

    // Whoever holds it may send; the next in the lane goes on when it is gone.
    struct [[nodiscard]] Turn
    {
        TaskSource<> Place;
        std::stop_token Player;
    };

    // Cancelled when the player leaves before it is their turn.
    Task<Turn> Enter(int storyId, int slotIndex);
    // For what belongs to no slot.
    Task<Turn> EnterGlobal() { return Enter(0, 0); }

    // Stops when the player leaves. After each wait somebody else's data may be in memory, and their token be in use.
    std::stop_token Player() const { return _player.get_token(); }
    // What is on its way in their name keeps its place: they may be back before it has arrived.
    void PlayerLeaves();

    // Stops when the game comes back from the background, and when nobody has entered a lane for two minutes. By then
    // the player may have read on elsewhere: what was known of the server has to be asked anew, and what was on its way
    // to it may be old.
    std::stop_token Visit() const { return _visit.get_token(); }
    static bool IsOver(const std::stop_token& visit) { return !visit.stop_possible() || visit.stop_requested(); }

private:
    Task<> EndVisitWhenQuiet(std::stop_token stop);

    std::map<std::pair<int, int>, Task<>> _last;
    std::stop_source _player, _visit, _quiet;
    Subscription _pauses;
};

// False when the visit ended before the server could answer: it has to be asked what it has.
template <class T>
Task<bool> IsSentIn(std::stop_token visit, Task<T> sending)
{
    try {
        co_await sending;
        co_return true;
    } catch (const Cancelled&) {
        if (!visit.stop_requested())
            throw;
        co_return false;
    }
}

} // namespace Code
