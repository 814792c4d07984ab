#include "save/SaveLanes.h"

namespace Code {

Task<SaveLanes::Turn> SaveLanes::Enter(int storyId, int slotIndex)
{
    Turn turn;
    const auto [lane, isFree] = _last.try_emplace({storyId, slotIndex}, turn.GetTask());
    if (!isFree) {
        const auto before = std::exchange(lane->second, turn.GetTask());
        const int player = _player;
        co_await IsCancelled(before);
        if (player != _player)
            throw Cancelled();
    }
    co_return turn;
}

void SaveLanes::Clear()
{
    ++_player;
    _last.clear();
}

} // namespace Code
