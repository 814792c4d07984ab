#include "save/SaveLanes.h"

#include "platform/AppLife.h"
#include "platform/Log.h"
#include "save/RefusalNotice.h"

#include <ranges>

namespace Code {

namespace {

constexpr Seconds LongestAge = 3s; // of a reading on which a write builds
// An answer is as old as its question: one that took long is asked for again, unless the server is always that slow.
constexpr int MostReadings = 3;
constexpr Seconds PauseAfterFailure = 1s;
constexpr Seconds FirstPatience = 6s; // with a write
constexpr Seconds LongestPatience = 2min;

Task<> WaitUntil(Seconds moment, std::stop_token player)
{
    const auto rest = moment - FrameLoop::Current().RealTime();
    return rest > 0s ? DelayRealtime(rest, player) : Finished();
}

} // namespace

void SaveLanes::Construct(AppLife& life, RefusalNotice& refusals)
{
    _refusals = &refusals;
    _pauses = life.PauseChanged.Subscribe([this](bool isPaused) {
        if (isPaused)
            return;
        _cameBackAt = FrameLoop::Current().RealTime();
        std::exchange(_visit, std::stop_source()).request_stop();
    });
}

Task<SaveLanes::Turn> SaveLanes::Enter(int storyId, int slotIndex)
{
    Turn turn{{}, Player()};
    const auto [lane, isFree] = _last.try_emplace({storyId, slotIndex}, turn.Place.GetTask());
    if (!isFree) {
        const auto before = std::exchange(lane->second, turn.Place.GetTask());
        co_await IsCancelled(before);
        ThrowIfStopped(turn.Player);
    }
    co_return turn;
}

void SaveLanes::PlayerLeaves()
{
    std::exchange(_player, std::stop_source()).request_stop();
}

bool SaveLanes::MayBuildOn(std::optional<Seconds> reading) const
{
    return reading && *reading > _cameBackAt && FrameLoop::Current().RealTime() - *reading < LongestAge;
}

Task<bool> SaveLanes::Send(Change change, std::stop_token player)
{
    for (int failures = 0;; ++failures) {
        for (int i = 0; i < MostReadings && !MayBuildOn(change.ReadAt); ++i) {
            const bool isDue = co_await change.Read();
            ThrowIfStopped(player);
            if (!isDue)
                co_return false;
        }
        const bool isTaken = co_await change.Send(NextAttempt(failures));
        ThrowIfStopped(player);
        if (isTaken)
            co_return true;
        change.ReadAt.reset();
        co_await DelayRealtime(PauseAfterFailure, player);
    }
}

Task<bool> SaveLanes::IsRefused(Task<bool> sending, std::stop_token player)
{
    try {
        co_await sending;
        co_return false;
    } catch (const SaveRefused& error) {
        ThrowIfStopped(player);
        Log::Error(QString("What the server refuses stays on the device: ") + error.what());
    }
    _refusals->Tell();
    co_return true;
}

SaveAttempt SaveLanes::NextAttempt(int failures) const
{
    const auto patience = std::min(LongestPatience, FirstPatience * (1 << std::min(failures, 10)));
    return {failures, patience, _visit.get_token()};
}

void SaveLanes::IsSaved(int storyId, int slotIndex)
{
    _savedAt[{storyId, slotIndex}] = FrameLoop::Current().RealTime();
}

Task<> SaveLanes::UntilTold(int storyId, int slotIndex)
{
    const auto saved = _savedAt.find({storyId, slotIndex});
    return saved == _savedAt.end() ? Finished() : WaitUntil(saved->second + TimeUntilTold, Player());
}

Task<> SaveLanes::UntilAllIsTold()
{
    if (_savedAt.empty())
        return Finished();
    return WaitUntil(std::ranges::max(_savedAt | std::views::values) + TimeUntilTold, Player());
}

} // namespace Code
