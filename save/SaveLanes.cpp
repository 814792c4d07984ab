#include "save/SaveLanes.h"

#include "platform/AppLife.h"
#include "platform/FrameLoop.h"

namespace Code {

namespace {

constexpr Seconds LongestQuiet = 2min;

}

void SaveLanes::Construct(AppLife& life)
{
    _pauses = life.PauseChanged.Subscribe([this](bool isPaused) {
        if (!isPaused)
            std::exchange(_visit, std::stop_source()).request_stop();
    });
}

Task<SaveLanes::Turn> SaveLanes::Enter(int storyId, int slotIndex)
{
    std::exchange(_quiet, std::stop_source()).request_stop();
    Forget(EndVisitWhenQuiet(_quiet.get_token()), "SaveLanes");
    Turn turn{{}, Player()};
    const auto [lane, isFree] = _last.try_emplace({storyId, slotIndex}, turn.Place.GetTask());
    if (!isFree) {
        const auto before = std::exchange(lane->second, turn.Place.GetTask());
        co_await IsCancelled(before);
        ThrowIfStopped(turn.Player);
    }
    co_return turn;
}

Task<> SaveLanes::EndVisitWhenQuiet(std::stop_token stop)
{
    co_await DelayRealtime(LongestQuiet, stop);
    std::exchange(_visit, std::stop_source()).request_stop();
}

void SaveLanes::PlayerLeaves()
{
    std::exchange(_player, std::stop_source()).request_stop();
}

} // namespace Code
