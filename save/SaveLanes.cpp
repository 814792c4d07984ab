#include "save/SaveLanes.h"

#include "platform/AppLife.h"
#include "platform/Log.h"
#include "save/SaveLoad.h"
#include "save/SaveNotices.h"

#include <ranges>

namespace Code {

namespace {

constexpr auto SAVED_AT_KEY = "saved_at";
constexpr Seconds LongestAge = 3s;          // of an answer on which a write builds
constexpr Seconds LongestAgeWhereLate = 5s; // the same while some answers come later than others
// An answer is as old as its question: one that took long is asked for again, unless the server is always that slow.
constexpr int MostQuestions = 3;
// So much longer a slow server may take the next time, and so much older is what was asked just before its slowest
// answer.
constexpr double Variation = 1.25;
constexpr Seconds PauseAfterFailure = 1s;
constexpr Seconds FirstPatience = 6s; // with a write
constexpr Seconds LongestPatience = 2min;
// Other saves wait behind this one, and the menu waits for them. So after this much silence it stays on the device and
// lets them pass.
constexpr int MostSilences = 3;
constexpr Seconds LongestTurn = 40s;
constexpr Seconds LongestTurnInAHurry = 10s, LongestAtASlowServer = 30s;
constexpr Seconds LongestSilence = 14s; // with what the player has asked for: they are told after 15
constexpr int AnswersPerLoad = 3;       // it takes so many when nothing seems to be saved any more
constexpr Seconds PauseAfterRefusal = 30s;
constexpr Seconds PauseAfterGivingUp = 10s; // the saves behind it in the lane needn't find out again

// Nothing was sent, as the server hasn't told what it has.
struct NotLoaded : SaveRefused
{
    using SaveRefused::SaveRefused;
};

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
        _restUntil.clear();
        _gaveUpAt.clear();
        std::exchange(_visit, std::stop_source()).request_stop();
    });
}

void SaveLanes::BeginPlayer()
{
    _savedAt.clear();
    _restUntil.clear();
    _gaveUpAt.clear();
    _isOfferDue = false;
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
    const Turn turn{{}, Player()};
    const auto [lane, isFree] = _last.try_emplace(slot, turn.Place.GetTask());
    const auto before = isFree ? Finished() : std::exchange(lane->second, turn.Place.GetTask());
    if (auto unhurried = _unhurried.extract(slot)) // who comes again is behind this one
        unhurried.mapped().request_stop();
    co_await IsCancelled(before);
    ThrowIfStopped(turn.Player);
    co_return turn;
}

Task<SaveLanes::Turn> SaveLanes::EnterSoon(StorySlot slot)
{
    const TaskSource<> wait; // ends HurryUp, however this is left
    if (const auto last = _last.find(slot); last != _last.end() && !last->second.IsDone())
        Forget(HurryUp(slot, wait.GetTask()));
    co_return co_await Enter(slot);
}

Task<SaveLanes::Turn> SaveLanes::EnterLast(StorySlot slot)
{
    const auto player = Player();
    for (auto last = _last.find(slot); last != _last.end() && !last->second.IsDone(); last = _last.find(slot)) {
        co_await IsCancelled(Task<>(last->second));
        ThrowIfStopped(player);
    }
    auto turn = co_await Enter(slot);
    turn.Player = _unhurried[slot].get_token();
    co_return turn;
}

// Somebody waits for a turn. If the server has been silent for too long to the save whose turn it is, that is given up,
// unless it was only just sent again: this attempt may still be answered.
Task<> SaveLanes::HurryUp(StorySlot slot, Task<> wait)
{
    for (; !wait.IsDone(); co_await DelayRealtime(500ms, Player())) {
        const auto attempt = _attempts.find(slot);
        const auto longest = std::clamp(AnswersPerLoad * Slowness(), LongestTurnInAHurry, LongestAtASlowServer);
        if (attempt != _attempts.end() && TimeHereSince(attempt->second.SilentSince) > longest &&
            TimeHereSince(attempt->second.AskedAt) > Slowness())
            std::stop_source(attempt->second.Stop).request_stop(); // a copy, as what is told may end the attempt itself
    }
}

// How long the player has been waiting since then: not while the game was in the background.
Seconds SaveLanes::TimeHereSince(Seconds moment) const
{
    return FrameLoop::Current().RealTime() - std::max(moment, _cameBackAt);
}

void SaveLanes::PlayerLeaves()
{
    std::exchange(_player, std::stop_source()).request_stop();
    MakeWay();
}

void SaveLanes::MakeWay()
{
    for (auto& [_, unhurried] : std::exchange(_unhurried, {}))
        unhurried.request_stop();
}

bool SaveLanes::AreFree() const
{
    return std::ranges::all_of(_last | std::views::values, &Task<>::IsDone);
}

bool SaveLanes::MayBuildOn(std::optional<Seconds> askedAt) const
{
    const auto whereLate = std::min(LongestAgeWhereLate, std::ranges::max(_allTook) * Variation);
    return askedAt && *askedAt > _cameBackAt &&
           FrameLoop::Current().RealTime() - *askedAt < std::max({LongestAge, whereLate, Slowness()});
}

void SaveLanes::NoteAnswer(Seconds askedAt)
{
    const auto note = [took = FrameLoop::Current().RealTime() - askedAt](auto& last) {
        std::ranges::rotate(last, last.begin() + 1);
        last.back() = took;
    };
    note(_allTook);
    if (askedAt < _lastAnswerCame) // held up by the same as the first of those that were on their way together
        return;
    _lastAnswerCame = FrameLoop::Current().RealTime();
    note(_lastTook);
}

Task<> SaveLanes::WhileAnswered(Task<> questions) const
{
    const auto isOver = [=, this, begun = FrameLoop::Current().RealTime()] {
        const auto heardAt = std::max(begun, _lastAnswerCame);
        return questions.IsDone() || FrameLoop::Current().RealTime() - heardAt >= LongestSilence;
    };
    return WaitUntil(isOver, Player());
}

// How long this server takes to answer, going by the quickest of the last three answers.
Seconds SaveLanes::Slowness() const
{
    return std::ranges::min(_lastTook) * Variation;
}

bool SaveLanes::MayGoBy(std::optional<Seconds> askedAt) const
{
    return MayBuildOn(askedAt) && std::ranges::all_of(_savedAt | std::views::values,
                                      [&](Seconds saved) { return saved + TimeUntilTold <= *askedAt; });
}

// Asks what the server has. Throws NotLoaded when somebody in a hurry calls that off, and for some seconds afterwards.
Task<bool> SaveLanes::Load(const Change& change, std::stop_token player)
{
    const auto now = FrameLoop::Current().RealTime();
    if (const auto givenUp = _gaveUpAt.find(change.Slot);
        change.IsKept && givenUp != _gaveUpAt.end() && now - givenUp->second < PauseAfterGivingUp)
        throw NotLoaded("what the server has couldn't be read a moment ago");
    const std::stop_source end;
    const auto stop = [end] { std::stop_source(end).request_stop(); };
    const std::stop_callback withPlayer(player, stop);
    if (change.IsKept)
        _attempts.insert_or_assign(change.Slot, Attempt{now, now, end});
    const auto loading = change.Load(end.get_token());
    co_await Settled(loading);
    ThrowIfStopped(player);
    if (end.stop_requested()) {
        _gaveUpAt[change.Slot] = FrameLoop::Current().RealTime();
        throw NotLoaded("what the server has can't be read");
    }
    co_return loading.Result();
}

Task<bool> SaveLanes::Send(Change change, std::stop_token player)
{
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    const auto begun = now();
    auto silentSince = begun;
    for (int failures = 0;; ++failures) {
        const auto loadingSince = now();
        for (int i = 0; i < MostQuestions && !MayBuildOn(change.AskedAt); ++i) {
            if (i > 0 && !change.AskedAt)
                co_await DelayRealtime(PauseAfterFailure, player);
            if (!co_await Load(change, player))
                co_return false;
        }
        if (!change.AskedAt)
            throw NotLoaded("the server can't tell what it has");
        if (change.IsKept && _restUntil[change.Slot] > now())
            throw SaveRefused("no answer a moment ago");
        if (now() - loadingSince > LongestAge) // the loading had to wait, so this silence begins only now
            silentSince = now();

        std::stop_source stop;
        const auto visit = _visit.get_token();
        const std::stop_callback afterBreak(visit, [stop] { std::stop_source(stop).request_stop(); });
        if (change.IsKept)
            _attempts.insert_or_assign(change.Slot, Attempt{silentSince, now(), stop});
        const auto patience =
            std::min(LongestPatience, std::max(FirstPatience, Slowness()) * (1 << std::min(failures, 10)));
        const auto sending = change.Send({failures, patience, stop.get_token()});
        co_await Settled(sending);
        ThrowIfStopped(player);
        if (sending.IsFailed() && failures > 0)
            _restUntil[change.Slot] = now() + PauseAfterGivingUp;
        if (sending.Result()) {
            _restUntil.erase(change.Slot);
            if (change.IsAwaited)
                KeepTime();
            co_return true;
        }
        co_await DelayRealtime(PauseAfterFailure, player);
        const bool isHurried = stop.stop_requested() && !visit.stop_requested(); // perhaps only in the pause
        if (isHurried || (failures + 1 >= MostSilences && TimeHereSince(begun) > LongestTurn)) {
            _restUntil[change.Slot] = now() + PauseAfterRefusal;
            throw SaveRefused("no answer");
        }
        change.AskedAt.reset();
    }
}

Task<bool> SaveLanes::OfferLaterIfRefused(Task<bool> sending, std::stop_token player)
{
    bool isRefusal = false; // and not only a question that failed, of which the player isn't told
    try {
        co_await sending;
        co_return false;
    } catch (const SaveError& error) {
        ThrowIfStopped(player);
        Log::Error(QString("What the server doesn't take stays on the device: ") + error.what());
        isRefusal = dynamic_cast<const SaveRefused*>(&error) && !dynamic_cast<const NotLoaded*>(&error);
    }
    OfferLater();
    if (isRefusal)
        _notices->TellRefused(*_device);
    co_return true;
}

void SaveLanes::OfferLater()
{
    if (!std::exchange(_isOfferDue, true))
        Forget(WaitAndOffer(Player()));
}

Task<> SaveLanes::WaitAndOffer(std::stop_token player)
{
    co_await DelayRealtime(PauseAfterRefusal, player);
    // What has been refused since then would only be refused again: it gets its own pause first.
    if (!_restUntil.empty())
        co_await WaitUntil(std::ranges::max(_restUntil | std::views::values), player);
    _isOfferDue = false;
    OfferAgain();
}

void SaveLanes::NoteSave(StorySlot slot)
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
