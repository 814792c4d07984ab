#include "save/SaveLanes.h"

#include "platform/AppLife.h"
#include "platform/Log.h"
#include "save/SaveLoad.h"
#include "save/SaveNotices.h"

#include <ranges>

namespace Code {

namespace {

constexpr auto SAVED_AT_KEY = "saved_at";
constexpr Seconds LongestAge = 3s; // of a reading on which a write builds
// An answer is as old as its question: one that took long is asked for again, unless the server is always that slow.
constexpr int MostReadings = 3;
constexpr Seconds PauseAfterFailure = 1s;
constexpr Seconds FirstPatience = 6s; // with a write
constexpr Seconds LongestPatience = 2min;
// Others wait for their turn, and the menu for them: after so much silence a save waits on the device.
constexpr int MostSilences = 3;
constexpr Seconds LongestTurn = 40s;

Task<> WaitUntil(Seconds moment, std::stop_token player)
{
    const auto rest = moment - FrameLoop::Current().RealTime();
    return rest > 0s ? DelayRealtime(rest, player) : Finished();
}

} // namespace

void SaveLanes::Construct(AppLife& life, ILocalSaveLoad& device, SaveNotices& notices)
{
    _device = &device;
    _notices = &notices;
    _pauses = life.PauseChanged.Subscribe([this](bool isPaused) {
        if (isPaused)
            return;
        _cameBackAt = FrameLoop::Current().RealTime();
        std::exchange(_visit, std::stop_source()).request_stop();
    });
}

void SaveLanes::BeginPlayer()
{
    _savedAt.clear();
    const auto savedAt = QDateTime::fromString(_device->LoadData({SAVED_AT_KEY}), Qt::ISODateWithMs);
    const Seconds since = std::chrono::milliseconds(savedAt.msecsTo(FrameLoop::Current().Now()));
    if (savedAt.isValid() && since < TimeUntilTold)
        _savedAt[{}] = FrameLoop::Current().RealTime() - std::max(since, Seconds()); // a clock may have been put back
}

void SaveLanes::KeepTime()
{
    _device->KeepData(
        SAVED_AT_KEY, [now = FrameLoop::Current().Now()] { return now.toUTC().toString(Qt::ISODateWithMs).toUtf8(); });
}

Task<SaveLanes::Turn> SaveLanes::Enter(StorySlot slot)
{
    Turn turn{{}, Player()};
    const auto [lane, isFree] = _last.try_emplace(slot, turn.Place.GetTask());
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
    const auto begun = FrameLoop::Current().RealTime();
    for (int failures = 0;; ++failures) {
        for (int i = 0; i < MostReadings && !MayBuildOn(change.ReadAt); ++i) {
            const bool isDue = co_await change.Read();
            ThrowIfStopped(player);
            if (!isDue)
                co_return false;
        }
        const bool isTaken = co_await change.Send(NextAttempt(failures));
        ThrowIfStopped(player);
        if (isTaken) {
            KeepTime();
            co_return true;
        }
        if (failures + 1 >= MostSilences && FrameLoop::Current().RealTime() - begun > LongestTurn)
            throw SaveRefused("no answer");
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
    _notices->TellRefused();
    co_return true;
}

SaveAttempt SaveLanes::NextAttempt(int failures) const
{
    const auto patience = std::min(LongestPatience, FirstPatience * (1 << std::min(failures, 10)));
    return {failures, patience, _visit.get_token()};
}

void SaveLanes::IsSaved(StorySlot slot)
{
    _savedAt[slot] = FrameLoop::Current().RealTime();
}

Task<> SaveLanes::UntilTold(StorySlot slot)
{
    const auto saved = _savedAt.find(slot);
    return saved == _savedAt.end() ? Finished() : WaitUntil(saved->second + TimeUntilTold, Player());
}

Task<> SaveLanes::UntilAllIsTold()
{
    if (_savedAt.empty())
        return Finished();
    return WaitUntil(std::ranges::max(_savedAt | std::views::values) + TimeUntilTold, Player());
}

} // namespace Code
