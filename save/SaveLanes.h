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
    using Turn = TaskSource<>;

    Task<Turn> Enter(int storyId, int slotIndex);
    // For what belongs to no slot.
    Task<Turn> EnterGlobal() { return Enter(0, 0); }
    // Another player is coming: calls off all who still wait, or their saves would go to the wrong account.
    void Clear();

private:
    std::map<std::pair<int, int>, Task<>> _last;
    int _player = 0;
};

} // namespace Code
