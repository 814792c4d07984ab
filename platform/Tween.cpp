/*
 * Runs a timeline: a list of parts sorted by their start, each a function that is given its
 * progress from 0 to 1. Building only fills the list; Start subscribes to the frame loop, and each
 * tick applies the parts that are due and not yet done. Handles and subscription share one state,
 * which ends by Finish or by Kill and then lets go of its parts and ticks.
 */
#include "platform/Tween.h"

namespace Code {

namespace {
constexpr Seconds Slack = 1us; // for rounding: eighteen frames must make 300 ms
}

struct Tween::State : std::enable_shared_from_this<State>
{
    struct Part
    {
        Seconds start, duration;
        std::function<void(double)> apply;
        bool done = false;
    };
    using Parts = std::vector<Part>;

    // Sorted by their start. Shared, because a part may end the tween that it belongs to.
    std::shared_ptr<Parts> parts = std::make_shared<Parts>();
    Seconds duration{}, lastStart{}, startedAt{};
    bool endless = false;
    bool running = false;
    TaskSource<> end;
    Subscription ticks;
    std::optional<std::stop_callback<std::function<void()>>> onLifeStop, onSkip;

    void Tick()
    {
        // A part may end the tween, and with the subscription the last owner of this state could
        // go while it is still at work.
        const auto keep = shared_from_this();
        const Seconds passed = FrameLoop::Current().Time() - startedAt;
        Advance(passed);
        if (!running || passed + Slack < duration)
            return;
        if (!endless)
            return Finish();
        // Moves on by whole rounds, so that the rest isn't lost: with 300 ms a round and 710 ms
        // passed, the start moves by 600 ms and the new round is 110 ms old. Without a duration
        // there is nothing to divide by.
        startedAt += duration > 0s ? Seconds(duration * std::floor((passed + Slack) / duration)) : Seconds(passed);
        for (auto& part : *parts)
            part.done = false;
    }
    void Advance(Seconds passed)
    {
        const auto all = parts;
        for (auto& part : *all) {
            if (!running || part.start > passed + Slack)
                return;
            if (part.done)
                continue;
            // Set before the call, so that a part that calls Complete isn't applied a second time
            // from within.
            part.done = passed + Slack - part.start >= part.duration;
            // Slack can let a part begin a little before its start, which would make its progress
            // negative.
            part.apply(part.done ? 1 : std::max(0., (passed - part.start) / part.duration));
        }
    }
    void Complete()
    {
        const auto keep = shared_from_this();
        if (!running)
            return;
        Advance(duration);
        if (running)
            Finish();
    }
    void Kill()
    {
        const auto keep = shared_from_this();
        if (!running)
            return;
        LetGo();
        end.Cancel();
    }
    void Finish()
    {
        LetGo();
        end.Finish();
    }
    void LetGo()
    {
        running = false;
        ticks.End();
        // A new list rather than an emptied one, because Advance may still be walking through the
        // old one.
        parts = std::make_shared<Parts>();
    }
};

QColor Between(const QColor& from, const QColor& to, double part)
{
    // Easing curves such as OutBack go beyond 1, and colours must not.
    const auto mix = [part](float a, float b) { return std::clamp(float(a + (b - a) * part), 0.f, 1.f); };
    return QColor::fromRgbF(mix(from.redF(), to.redF()), mix(from.greenF(), to.greenF()), mix(from.blueF(), to.blueF()),
        mix(from.alphaF(), to.alphaF()));
}

Tween::Tween() : _state(std::make_shared<State>()) {}

Tween::Tween(std::function<void()> call) : Tween()
{
    AddPart(0s, [call = std::move(call)](double) { call(); });
}

Tween& Tween::Wait(Seconds duration)
{
    _state->lastStart = _state->duration;
    _state->duration += duration;
    return *this;
}

Tween& Tween::Forever()
{
    _state->endless = true;
    return *this;
}

Tween& Tween::Start(std::stop_token life, std::stop_token skip)
{
    const auto state = _state;
    state->startedAt = FrameLoop::Current().Time();
    state->running = true;
    state->ticks = FrameLoop::Current().Tweening.Subscribe([state] { state->Tick(); });
    // A token that has already stopped calls back right here, so the state must be running by now,
    // and may not be afterwards. The pointer is raw because the state owns the callback and would
    // otherwise keep itself alive.
    state->onLifeStop.emplace(std::move(life), [raw = state.get()] { raw->Kill(); });
    state->onSkip.emplace(std::move(skip), [raw = state.get()] { raw->Complete(); });
    if (state->running)
        state->Tick();
    return *this;
}

bool Tween::IsRunning() const
{
    return _state->running;
}
void Tween::Complete()
{
    _state->Complete();
}
void Tween::Kill()
{
    _state->Kill();
}
Task<> Tween::Ended() const
{
    return _state->end.GetTask();
}

void Tween::AddPart(Seconds duration, std::function<void(double)> apply)
{
    _state->parts->push_back({_state->duration, duration, std::move(apply)});
    _state->lastStart = _state->duration;
    _state->duration += duration;
}

Tween& Tween::Add(const Tween& other, Seconds start)
{
    // Copied first, since a tween may be added to itself, and inserting would upset the list being
    // read.
    const auto added = *other._state->parts;
    for (auto part : added) {
        part.start += start;
        // Behind those with the same start, so that they are applied in the order in which they
        // were said.
        const auto next = std::ranges::upper_bound(*_state->parts, part.start, {}, &State::Part::start);
        _state->parts->insert(next, std::move(part));
    }
    _state->lastStart = start;
    _state->duration = std::max(_state->duration, start + other._state->duration);
    return *this;
}

Seconds Tween::Duration() const
{
    return _state->duration;
}
Seconds Tween::LastStart() const
{
    return _state->lastStart;
}

} // namespace Code
