#pragma once

#include "platform/Task.h"

#include <map>

namespace Code {

// Saves of one slot leave one after another: the next one when the server has answered the last, however often that had
// to be repeated. Otherwise an older save could land over a newer one.
class SaveLanes
{
public:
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
    void PlayerLeaves();

private:
    std::map<std::pair<int, int>, Task<>> _last;
    std::stop_source _player;
};

} // namespace Code
